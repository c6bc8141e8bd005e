// Runs all checks of the project, also on a fresh clone: types, lint, format and tests. The last line has the totals.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { SetupError, ensureReady, root } from './setup.js'

const total = { passed: 0, failed: 0, skipped: 0 }
const color = process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' }

/**
 * Runs a check, and prints its result and its output. The check may send totals of its own.
 *
 * @param {string} name @param {string} command @param {string[]} args
 */
async function check(name, command, args) {
  const child = spawn(command, args, {
    cwd: root,
    env: { ...process.env, ...color },
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  })
  let output = ''
  child.stdout?.on('data', (chunk) => (output += String(chunk)))
  child.stderr?.on('data', (chunk) => (output += String(chunk)))
  /** @type {typeof total | undefined} */
  let counted
  child.on('message', (message) => (counted = /** @type {typeof total} */ (message)))
  const ok = await new Promise((resolve) => child.on('close', (code) => resolve(code === 0)))
  total.passed += counted?.passed ?? Number(ok)
  total.failed += ok ? 0 : counted?.failed || 1
  total.skipped += counted?.skipped ?? 0
  console.log([`${name}: ${ok ? 'fine' : 'failed'}`, output.trim()].filter(Boolean).join('\n'))
}

try {
  await ensureReady({ system: 'tests' })
  await Promise.all([
    check('Types', 'npm', ['run', '--silent', 'types']),
    check('Lint', 'npm', ['run', '--silent', 'lint']),
    check('Format', 'npx', ['--silent', 'prettier', '--check', '--log-level', 'warn', '--cache', '.']),
  ])
  await check('Tests', process.execPath, [
    join(root, 'node_modules', 'vitest', 'vitest.mjs'),
    'run',
    '--reporter=./scripts/quietReporter.js',
    ...process.argv.slice(2),
  ])
} catch (error) {
  if (!(error instanceof SetupError)) throw error
  console.error(error.message)
  total.failed++
}
if (total.skipped) console.log(`${total.skipped} skipped: some need a display, others a user who is not root`)
console.log(`${total.passed} passed, ${total.failed} failed`)
process.exitCode = total.failed ? 1 : 0
