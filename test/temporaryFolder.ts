import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Puts all temporary files of a test run into one folder, also those of browsers, and deletes it at the end. */
export default function setUp() {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-tests-'))
  process.env['TMPDIR'] = folder
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
}
