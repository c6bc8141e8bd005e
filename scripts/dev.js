// Runs Nuvra in the browser with live reload. Changes to the interface show at once. The host and the server are
// restarted.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { ensureReady, root, runScript } from './setup.js'

const PORT = 27_300

/** @type {import('node:child_process').ChildProcess | undefined} */
let host
/** @type {NodeJS.Timeout | undefined} */
let soon
let ending = false

/** @param {string} devServer */
function startHost(devServer) {
  const args = [join(root, 'dist', 'main', 'index.js'), '--browser', ...process.argv.slice(2)]
  host = spawn(process.execPath, args, {
    stdio: 'inherit',
    env: { ...process.env, NUVRA_DEV_SERVER: devServer },
  })
}

async function stopHost() {
  const running = host
  if (!running || running.exitCode !== null || running.signalCode !== null) return
  const ended = new Promise((resolve) => running.once('exit', resolve))
  running.kill()
  await ended
}

async function develop() {
  await ensureReady({ build: false })
  const { build, createServer } = await import('vite')
  const { programs } = await import('./build.js')

  const page = await createServer({
    configFile: join(root, 'vite.config.ts'),
    clearScreen: false,
    // The interface is loaded from the host's address. Only its live updates come from this server.
    server: { host: '127.0.0.1', port: PORT, strictPort: true, hmr: { host: '127.0.0.1', clientPort: PORT } },
  })
  await page.listen()

  const restart = async () => {
    await stopHost()
    if (!ending) startHost(`http://127.0.0.1:${PORT}`)
  }
  const built = new Set()
  for (const program of programs) {
    const watcher = await build({ ...program, build: { ...program.build, watch: {} } })
    if (!('on' in watcher)) throw new Error('The build does not watch.')
    watcher.on('event', (/** @type {{ code: string }} */ { code }) => {
      if (code === 'END') built.add(program)
      if (code !== 'END' || built.size < programs.length) return
      // The programs share files, so a change often builds both. This restarts them only once.
      clearTimeout(soon)
      soon = setTimeout(() => void restart(), 200)
    })
  }

  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.once(signal, async () => {
      ending = true
      await stopHost()
      process.exit(0)
    })
  }
}

await runScript(develop)
