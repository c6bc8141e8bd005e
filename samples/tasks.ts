import type { SampleRow } from './links.ts'

export function sampleTasks(_today: string): SampleRow[] {
  return []
}
