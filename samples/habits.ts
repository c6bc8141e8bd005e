import type { SampleRow } from './links.ts'

export function sampleHabits(_today: string): SampleRow[] {
  return []
}
