// Starts Nuvra: sets up what is missing, then runs the host in this process. Options: --browser, --hidden.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { SetupError, ensureReady, root } from './setup.js'

try {
  await ensureReady({ system: process.argv.includes('--browser') ? undefined : 'window' })
  await import(pathToFileURL(join(root, 'dist', 'main', 'index.js')).href)
} catch (error) {
  if (!(error instanceof SetupError)) throw error
  console.error(error.message)
  process.exitCode = 1
}
