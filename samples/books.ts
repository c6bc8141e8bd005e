/*
 * Returns an empty list of sample books for any day.
 */
import type { SampleRow } from './links.ts'

export function sampleBooks(_today: string): SampleRow[] {
  return []
}
