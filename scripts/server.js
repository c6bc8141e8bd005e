// Runs only the server. NUVRA_SERVER_PORT sets its port, and NUVRA_DATA_DIR its data folder.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { ensureReady, root, runScript } from './setup.js'

await runScript(async () => {
  await ensureReady()
  await import(pathToFileURL(join(root, 'dist', 'server', 'main.js')).href)
})
