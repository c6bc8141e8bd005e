import type { SampleRow } from './links.ts'

export function sampleTransactions(_today: string): SampleRow[] {
  return []
}
