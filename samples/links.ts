import { addDays } from '../src/shared/days.ts'

/** An example row, with its fields named as in the API. */
export type SampleRow = Record<string, unknown> & { id: string; created_at: string; is_sample: true }

export interface SampleLink {
  pageId: string
  /** Null for a link to the whole page. */
  rowId: string | null
  label: string
}

/** Returns the link to an example row or, without an `id`, to the page of this type. Null if it does not exist. */
export type Links = (type: string, id?: string) => SampleLink | null

/** For example rows without links to other rows. */
export const noLinks: Links = () => null

/** Returns a time that is some days ago. `index` sets its minute, so that rows of the same day get different times. */
export function daysAgo(today: string, days: number, index = 0): string {
  return `${addDays(today, -days)}T07:${String(index).padStart(2, '0')}:00.000Z`
}
