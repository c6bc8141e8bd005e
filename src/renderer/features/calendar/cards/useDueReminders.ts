import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { asRecord } from '@/lib/asRecord'
import { addDays, dayOf, epochOf } from '@/lib/dates'
import { readJson, writeJson } from '@/lib/storage'
import { isStoredId } from '@/workspace/records/ids'
import { reminderAt, type CalendarEvent } from '../model'

const CHECK_MS = 30_000
/** How late a reminder is still shown. */
const LATE_MS = 12 * 60 * 60 * 1000
const MAX_CARDS = 4

export interface DueReminder {
  key: string
  /** The event as it was when the reminder was due. */
  event: CalendarEvent
  minutes: number
}

/** When each reminder was shown, by its key. */
type Shown = Readonly<Record<string, number>>

const storageKey = (pageId: string) => `nuvra:calendar-fired:${pageId}`

const readShown = (pageId: string) => asRecord(readJson(storageKey(pageId))) as Shown

const isOver = ({ allDay, end }: CalendarEvent, now: number) =>
  (epochOf(allDay ? addDays(end, 1) : end) ?? 0) <= now

function dueReminders(events: readonly CalendarEvent[], shown: Shown, now: number): DueReminder[] {
  return events
    .filter((event) => isStoredId(event.id) && !(event.isSample && isOver(event, now)))
    .flatMap((event) =>
      event.reminders.map((minutes) => ({
        key: `${event.id}:${minutes}@${dayOf(event.start)}`,
        event,
        minutes,
      })),
    )
    .filter(({ key, event, minutes }) => {
      const late = now - reminderAt(event, minutes).getTime()
      return !(key in shown) && late >= 0 && late <= LATE_MS
    })
}

/**
 * Returns the reminders that are due while the page is open. Each one is shown only once, even if several windows are
 * open.
 */
export function useDueReminders(pageId: string, events: readonly CalendarEvent[]) {
  const [due, setDue] = useState<readonly DueReminder[]>([])
  /** The reminders that this window has shown, in case local storage is full. */
  const shownHere = useRef<Shown>({})
  const check = useEffectEvent(() => {
    const now = Date.now()
    const shown = { ...shownHere.current, ...readShown(pageId) }
    const found = dueReminders(events, shown, now)
    if (found.length === 0) return
    const recent = Object.entries(shown).filter(([, at]) => now - at < 2 * LATE_MS)
    shownHere.current = Object.fromEntries([...recent, ...found.map(({ key }) => [key, now] as const)])
    writeJson(storageKey(pageId), shownHere.current)
    setDue((cards) => [...cards, ...found].slice(-MAX_CARDS))
  })
  const hasEvents = events.length > 0
  useEffect(() => {
    const first = setTimeout(check)
    const timer = setInterval(check, CHECK_MS)
    return () => {
      clearTimeout(first)
      clearInterval(timer)
    }
  }, [pageId, hasEvents])
  return {
    due,
    dismiss: (key: string) => setDue((cards) => cards.filter((card) => card.key !== key)),
    dismissAll: () => setDue([]),
    /** Forgets the reminders of deleted events, so that they are shown again if the events are restored. */
    forget(deleted: readonly CalendarEvent[]) {
      const ids = new Set(deleted.map(({ id }) => id))
      setDue((cards) => cards.filter(({ event }) => !ids.has(event.id)))
      const shown = Object.entries({ ...shownHere.current, ...readShown(pageId) })
      shownHere.current = Object.fromEntries(shown.filter(([key]) => !ids.has(key.split(':')[0] ?? '')))
      writeJson(storageKey(pageId), shownHere.current)
    },
  }
}
