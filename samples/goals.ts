import type { SampleRow } from './links.ts'

export function sampleGoals(_today: string): SampleRow[] {
  return []
}
