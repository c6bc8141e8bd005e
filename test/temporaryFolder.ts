import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Puts all temporary files of a test run into one folder, also those of browsers. At the end, kills the programs that
 * failed tests have left running, and deletes the folder.
 */
export default function setUp() {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-tests-'))
  process.env['TMPDIR'] = folder
  return () => {
    killProgramsOf(folder)
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

/** Kills all processes that have this temporary folder, but not the workers of Vitest, which are children of this one. */
function killProgramsOf(folder: string) {
  for (const id of readdirSync('/proc').filter(Number)) {
    try {
      const isWorker = readFileSync(`/proc/${id}/status`, 'utf8').includes(`PPid:\t${process.pid}\n`)
      if (!isWorker && readFileSync(`/proc/${id}/environ`, 'utf8').includes(`TMPDIR=${folder}\0`))
        process.kill(Number(id), 'SIGKILL')
    } catch {
      // The process has just ended, or belongs to another user.
    }
  }
}
