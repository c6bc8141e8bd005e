import type { SampleRow } from './links.ts'

export function sampleSessions(_today: string): SampleRow[] {
  return []
}
