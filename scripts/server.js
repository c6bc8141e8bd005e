// Runs the server alone. NUVRA_SERVER_PORT and NUVRA_DATA_DIR choose its port and its data.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { ensureReady, root, runScript } from './setup.js'

await runScript(async () => {
  await ensureReady()
  await import(pathToFileURL(join(root, 'dist', 'server', 'main.js')).href)
})
