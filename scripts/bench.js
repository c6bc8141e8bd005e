// Builds and runs the benchmarks of `bench/`, or only those that are named: `npm run bench -- server`.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { ensureReady, root, runScript } from './setup.js'

const folder = join(root, 'bench')
const outDir = join(root, 'node_modules', '.cache', 'bench')

const benchmarks = readdirSync(folder)
  .filter((file) => file.endsWith('.ts'))
  .map((file) => file.slice(0, -3))
/**
 * The first two arguments are Node and this script. Names are given without ".ts".
 */
const named = process.argv.slice(2)

await runScript(async () => {
  await ensureReady()
  // Vite is loaded only after `ensureReady` has finished, unlike a static import, which would run
  // first.
  const { build } = await import('vite')
  for (const name of named.length ? named : benchmarks) {
    await build({
      configFile: false,
      root,
      logLevel: 'warn',
      ssr: { noExternal: true, external: ['better-sqlite3', 'playwright-core'] },
      build: {
        ssr: true,
        target: 'node20',
        outDir: join(outDir, name),
        rolldownOptions: { input: { [name]: join(folder, `${name}.ts`) } },
      },
    })
    // Runs in its own process, and the loop waits for it, so benchmarks do not compete with each
    // other.
    const child = spawn(process.execPath, [join(outDir, name, `${name}.js`)], { stdio: 'inherit' })
    const [code] = await once(child, 'exit')
    // A child ended by a signal has the code null, which also counts as failure. The remaining
    // benchmarks still run.
    if (code !== 0) process.exitCode = 1
  }
})
