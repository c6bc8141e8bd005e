import { randomId } from '@/lib/ids'

/** A thought written down to be sent on to a page later. Captures belong to the user, not to a page. */
export interface Capture {
  id: string
  /** Empty is the normal case. */
  title: string
  body: string
  /** Held at the top of the inbox. */
  pinned: boolean
  /** A full moment in UTC, "2026-03-09T08:30:00.000Z". */
  createdAt: string
  /** The page that the capture was sent to as a whole. */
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
