import type { SampleRow } from './links.ts'

export function sampleEvents(_today: string): SampleRow[] {
  return []
}
