/*
 * Starts Nuvra from the command line. The module body first works out the folders, the packaged
 * copy if there is one, and the script path, then hands them to `start` with the launch command
 * and the settings from the environment. `start` also receives `startShell`, which tries a native
 * window first and falls back to a page in the browser. The constants must stand above the call of
 * `start`, because `startShell` reads `args` and `folders` when it runs.
 */
import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import type { Shell, ShellHandlers } from '../shell/port.ts'
import { nativeShellAvailable } from '../shell/native/available.ts'
import { startNativeShell } from '../shell/native/index.ts'
import { userFolders, type Folders } from '../shared/folders.ts'
import { serverVariables } from './desktopEntry.ts'
import { readOrCreateKey } from './files.ts'
import { openSamePort } from './ports.ts'
import { findInstall, root } from './release.ts'
import { start } from './start.ts'

const args = process.argv.slice(2)
const env = process.env
const folders = readFolders()
const install = findInstall()
const script = process.argv[1] ?? join(root, 'scripts', 'start.js')

/**
 * Without folders nothing else can run, so a failure ends the process with code 1 and one readable
 * line instead of a stack trace.
 */
function readFolders(): Folders {
  try {
    return userFolders()
  } catch (error) {
    console.error(`Nuvra cannot start: ${error instanceof Error ? error.message : String(error)}`)
    process.exit(1)
  }
}

async function startShell(handlers: ShellHandlers): Promise<Shell> {
  // Set only when the window check names packages, so with `--browser`, or when the window itself
  // fails to start, the browser shell gets undefined.
  let missingPackages: string[] | undefined
  if (!args.includes('--browser')) {
    try {
      const window = await nativeShellAvailable()
      if (!window.ok) {
        missingPackages = window.missingPackages
        // Thrown so that an unavailable window and one that fails to start share the fallback
        // below.
        throw new Error(window.reason)
      }
      const windowScript = join(root, 'dist', 'shell', 'shell.js')
      // The `await` matters: without it, a rejected start would leave this function directly and
      // skip the `catch`.
      return await startNativeShell(handlers, { dataFolder: folders.data, script: windowScript })
    } catch (error) {
      console.log(
        `${error instanceof Error ? error.message : String(error)} Nuvra runs in your browser instead.`,
      )
    }
  }
  const { startBrowserShell } = await import('../shell/browser/index.ts')
  // If the stored key is null, a random one serves for this run only.
  return startBrowserShell(handlers, {
    secret: readOrCreateKey(join(folders.data, 'browser-key')) ?? randomBytes(32),
    openPort: (open) => openSamePort(folders.data, 'page', open),
    missingPackages,
  })
}

// From the sources, the command has two parts, the Node.js executable and the script; a packaged
// copy needs only its launcher.
await start({
  root,
  folders,
  install,
  launch: {
    command: install ? [install.launcher] : [process.execPath, script],
    program: install?.launcher ?? script,
    icon: join(install ? join(install.folder, 'current') : root, 'resources', 'icon.png'),
    variables: serverVariables(env),
  },
  address: args.find((argument) => argument.startsWith('nuvra:')) ?? null,
  hidden: args.includes('--hidden'),
  apiUrl: env['NUVRA_API_URL'],
  webAuthUrl: env['NUVRA_AUTH_URL'],
  devServer: env['NUVRA_DEV_SERVER'],
  startShell,
})
