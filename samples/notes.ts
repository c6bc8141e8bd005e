import type { SampleRow } from './links.ts'

export function sampleNotes(_today: string): SampleRow[] {
  return []
}
