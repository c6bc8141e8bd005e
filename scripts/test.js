// Every check of the project, on a fresh clone too: types, lint, format, tests. The last line has the totals.
import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { SetupError, ensureReady, root } from './setup.js'

const tally = { passed: 0, failed: 0, skipped: 0 }

/** @param {string} script @param {string[]} args @returns {Promise<{ ok: boolean, output: string }>} */
function node(script, args, live = false) {
  const child = spawn(process.execPath, [join(root, 'node_modules', script), ...args], {
    cwd: root,
    stdio: ['ignore', live ? 'inherit' : 'pipe', live ? 'inherit' : 'pipe'],
  })
  let output = ''
  child.stdout?.on('data', (chunk) => (output += String(chunk)))
  child.stderr?.on('data', (chunk) => (output += String(chunk)))
  return new Promise((resolve) => child.on('close', (code) => resolve({ ok: code === 0, output })))
}

/** @param {string} name @param {string} script @param {string[]} args */
async function check(name, script, args) {
  const { ok, output } = await node(script, args)
  tally[ok ? 'passed' : 'failed']++
  console.log(ok ? `${name}: fine` : `${name}: failed\n${output}`)
}

async function tests() {
  const report = join(root, 'node_modules', '.cache', 'tests.json')
  mkdirSync(join(root, 'node_modules', '.cache'), { recursive: true })
  rmSync(report, { force: true })
  const options = ['run', '--reporter=dot', '--reporter=json', `--outputFile.json=${report}`]
  const { ok } = await node('vitest/vitest.mjs', [...options, ...process.argv.slice(2)], true)
  let failed
  try {
    const result = JSON.parse(readFileSync(report, 'utf8'))
    tally.passed += result.numPassedTests
    tally.skipped += result.numPendingTests + result.numTodoTests
    failed = result.numFailedTests
    // A file that does not even load has no tests to count.
    for (const file of result.testResults) {
      if (
        file.status === 'failed' &&
        !file.assertionResults.some((/** @type {any} */ t) => t.status === 'failed')
      )
        failed++
    }
  } catch {
    failed = 1
  }
  tally.failed += ok ? failed : Math.max(1, failed)
}

try {
  await ensureReady({ system: 'tests' })
  await Promise.all([
    check('Types', 'typescript7/bin/tsc', ['-b', 'src/renderer', '.', 'e2e', 'src/shell/native/gjs']),
    check('Lint', 'eslint/bin/eslint.js', [
      '--max-warnings',
      '0',
      '--cache',
      '--cache-location',
      'node_modules/.cache/eslint/',
      '.',
    ]),
    check('Format', 'prettier/bin/prettier.cjs', ['--check', '--log-level', 'warn', '--cache', '.']),
  ])
  await tests()
} catch (error) {
  if (!(error instanceof SetupError)) throw error
  console.error(error.message)
  tally.failed++
}
if (tally.skipped) console.log(`${tally.skipped} skipped, since this machine lacks what they need`)
console.log(`${tally.passed} passed, ${tally.failed} failed`)
process.exitCode = tally.failed ? 1 : 0
