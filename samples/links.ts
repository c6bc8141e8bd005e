import { addDays } from '../src/shared/days.ts'

/** An example row in the server's form. */
export type SampleRow = Record<string, unknown> & { id: string; created_at: string; is_sample: true }

export interface SampleLink {
  pageId: string
  /** The row's id, or null for the page as a whole. */
  rowId: string | null
  label: string
}

/** Where the example rows that others name are kept: by page type, and by the row's example id. */
export type Links = (type: string, id?: string) => SampleLink | null

/** For rows that stand alone: they name nothing. */
export const noLinks: Links = () => null

/** A moment some days ago; `place` keeps the moments of one day apart. */
export function daysAgo(today: string, days: number, place = 0): string {
  return `${addDays(today, -days)}T07:${String(place).padStart(2, '0')}:00.000Z`
}
