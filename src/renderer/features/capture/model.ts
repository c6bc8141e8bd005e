import { addDays, asDateOnly, formatDayDate, formatShortDay, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { clockOf } from '@/lib/wallClock'

/** A quick note that the user may later send to a page. Captures belong to the user, not to a page. */
export interface Capture {
  id: string
  /** Usually empty. */
  title: string
  body: string
  /** Shown at the top of the inbox. */
  pinned: boolean
  /** A timestamp in UTC, such as "2026-03-09T08:30:00.000Z". */
  createdAt: string
  /** The page that the whole capture was sent to. */
  triagedTo: { pageId: string; pageName: string } | null
  isSample: boolean
}

export function emptyCapture(fields: Partial<Capture> = {}): Capture {
  return {
    id: randomId('tmp-'),
    title: '',
    body: '',
    pinned: false,
    createdAt: new Date().toISOString(),
    triagedTo: null,
    isSample: false,
    ...fields,
  }
}

export const isBlankCapture = ({ title, body }: Capture) => !`${title}${body}`.trim()

/** The text to send when the whole capture is sent to a page. */
export const textOf = ({ title, body }: Capture) => `${title}\n${body}`

/** Pinned captures come first, then the newest. */
export const inInboxOrder = (captures: readonly Capture[]) =>
  captures.toSorted(
    (a, b) =>
      Number(b.pinned) - Number(a.pinned) ||
      Number(b.createdAt > a.createdAt) - Number(b.createdAt < a.createdAt),
  )

const MAX_HEADING = 80

/** The heading of a capture without a title. */
export function firstLine(body: string): string {
  const [line = ''] = body.trim().split('\n', 1)
  const letters = Array.from(line.trimEnd())
  return letters.length > MAX_HEADING ? `${letters.slice(0, MAX_HEADING).join('')}…` : letters.join('')
}

/** The time of a capture from today, "Yesterday", or the day of an older one. */
export function formatCaptured(iso: string, today = todayISO()): string {
  const day = asDateOnly(iso) ?? ''
  if (day === today) return clockOf(new Date(iso))
  if (day === addDays(today, -1)) return 'Yesterday'
  return day.slice(0, 4) === today.slice(0, 4) ? formatShortDay(day) : formatDayDate(day)
}
