import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** All that a run puts into the system's temporary folder, its browsers too, is in one folder there, and goes with it. */
export default function setUp() {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-tests-'))
  process.env['TMPDIR'] = folder
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
}
