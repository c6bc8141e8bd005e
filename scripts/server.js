// Runs the server alone. NUVRA_SERVER_PORT and NUVRA_DATA_DIR choose its port and its data.
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { SetupError, ensureReady, root } from './setup.js'

try {
  await ensureReady()
  await import(pathToFileURL(join(root, 'dist', 'server', 'main.js')).href)
} catch (error) {
  if (!(error instanceof SetupError)) throw error
  console.error(error.message)
  process.exitCode = 1
}
