// Starts Nuvra: sets up what is missing, then runs the host in this process. Options: --browser, --hidden.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { ensureReady, root, runScript } from './setup.js'

await runScript(async () => {
  await ensureReady({ system: process.argv.includes('--browser') ? undefined : 'window' })
  await import(pathToFileURL(join(root, 'dist', 'main', 'index.js')).href)
})
