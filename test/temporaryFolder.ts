import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * Puts all temporary files of a test run into one folder, also those of browsers. At the end, kills the programs that
 * failed tests have left running, and deletes the folder.
 */
export default function setUp() {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-tests-'))
  process.env['TMPDIR'] = folder
  // After Ctrl+C, Vitest neither calls the returned function nor stops its workers.
  process.once('exit', () => killProgramsOf(folder, { workers: true }))
  return async () => {
    killProgramsOf(folder, { workers: false })
    // Unlike `rmSync`, this also deletes what a killed browser writes until it has ended.
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

/** Kills all processes that have this temporary folder. The workers of Vitest are children of this process. */
function killProgramsOf(folder: string, { workers }: { workers: boolean }) {
  for (const id of readdirSync('/proc').filter(Number)) {
    try {
      const isWorker = readFileSync(`/proc/${id}/status`, 'utf8').includes(`PPid:\t${process.pid}\n`)
      if (isWorker && !workers) continue
      if (readFileSync(`/proc/${id}/environ`, 'utf8').includes(`TMPDIR=${folder}\0`))
        process.kill(Number(id), 'SIGKILL')
    } catch {
      // The process has just ended, or belongs to another user.
    }
  }
}
