import { asRecord } from '@/lib/asRecord'
import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:reminders-read'

/** For each page, when the rows of its last check were read from the server. */
type Reads = Readonly<Record<string, number>>

function load(): Reads {
  const reads = Object.entries(asRecord(readJson(KEY)) as Reads)
  // A time in the future comes from a wrong clock.
  return Object.fromEntries(reads.filter(([, at]) => at <= Date.now()))
}

export interface PageCheck {
  pageId: string
  /** When the rows of the page were read from the server. */
  readAt: number
  /** Whether this window has changed rows of the page since the last check. */
  changedHere: boolean
}

export interface CheckTimes {
  /**
   * Returns up to which time the page has been checked. A new reminder from before that time was already overdue when
   * it was set.
   */
  checkedUntil: (page: PageCheck) => number
  save: (pages: readonly PageCheck[], now: number) => void
}

/** Stores up to which time the reminders of each page have been checked. */
export function openCheckTimes(): CheckTimes {
  const previous = load()
  /** Used for new pages, since their rows were copied, moved or imported. */
  let latest = Math.max(...Object.values(previous))
  const checks = new Map<string, { readAt: number; now: number }>()
  return {
    checkedUntil({ pageId, readAt, changedHere }) {
      const last = checks.get(pageId)
      if (!last) return previous[pageId] ?? latest
      // New reminders were set in this window since the last check, or elsewhere since the rows were last read.
      return changedHere || last.readAt === readAt ? last.now : last.readAt
    },
    save(pages, now) {
      latest = now
      for (const { pageId, readAt } of pages) checks.set(pageId, { readAt, now })
      writeJson(KEY, {
        ...load(),
        ...Object.fromEntries(pages.map(({ pageId, readAt }) => [pageId, readAt])),
      })
    },
  }
}
