import { asRecord } from '@/lib/asRecord'
import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:reminders-read'

/** When the rows of each page, whose reminders have been looked through, came from the server. */
type Reads = Readonly<Record<string, number>>

function load(): Reads {
  const reads = Object.entries(asRecord(readJson(KEY)) as Reads)
  // A clock that was ahead says nothing.
  return Object.fromEntries(reads.filter(([, at]) => at <= Date.now()))
}

export interface PageLook {
  pageId: string
  /** When its rows came from the server. */
  readAt: number
  /** This window has changed rows since the last look. */
  changedHere: boolean
}

export interface Looks {
  /** A reminder that is new among these rows has come since, or was past already when somebody set it. */
  since: (page: PageLook) => number
  note: (pages: readonly PageLook[], now: number) => void
}

/** Remembers across restarts up to when reminders have been looked through. */
export function openLooks(): Looks {
  const earlier = load()
  /** Counts for a page that is new: its rows were copied, moved or imported there. */
  let latest = Math.max(...Object.values(earlier))
  const looks = new Map<string, { readAt: number; now: number }>()
  return {
    since({ pageId, readAt, changedHere }) {
      const last = looks.get(pageId)
      if (!last) return earlier[pageId] ?? latest
      // What is new was set in this window, or elsewhere after the rows had last been read.
      return changedHere || last.readAt === readAt ? last.now : last.readAt
    },
    note(pages, now) {
      latest = now
      for (const { pageId, readAt } of pages) looks.set(pageId, { readAt, now })
      writeJson(KEY, {
        ...load(),
        ...Object.fromEntries(pages.map(({ pageId, readAt }) => [pageId, readAt])),
      })
    },
  }
}
