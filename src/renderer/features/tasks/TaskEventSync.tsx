import { useEffect, useEffectEvent, useRef } from 'react'
import { events } from '@/features/calendar/data'
import type { CalendarEvent } from '@/features/calendar/model'
import { useLinkedEvent } from '@/features/links/calendarLink'
import { useToday } from '@/lib/today'
import type { CalendarLink } from '@/workspace/records/types'
import { catchUp } from './calendarMirror'
import type { Task } from './model'

const ignore = () => undefined
/** An event that is as before so soon after the server agreed was never changed; later somebody has turned it back. */
const IGNORED_MS = 5000

/** Tells the event which task it belongs to, or that it belongs to none. */
export function pointEvent(link: CalendarLink, task: { id: string; pageId: string } | null): void {
  events.page(link.pageId).update.mutate(
    { id: link.eventId, patch: { taskId: task?.id ?? null, linkPageId: task?.pageId ?? null } },
    // The event then names a task that does not name it, which does no harm.
    { onError: ignore },
  )
}

interface TaskEventSyncProps {
  task: Task & { calendar: CalendarLink }
  /** The event is gone from its calendar. */
  onUnlink: () => void
}

/** Keeps one linked task's event in step with it for as long as the task's page is open. */
export function TaskEventSync({ task, onUnlink }: TaskEventSyncProps) {
  const today = useToday()
  const { pageId, eventId } = task.calendar
  const { state, event } = useLinkedEvent(task.calendar)
  const gone = useRef<string | null>(null)
  /** What was last asked of which event, and when the server agreed. It is not asked again until one of them changes. */
  const asked = useRef({ change: '', agreed: Infinity })

  const patch = event && catchUp(event, task, today)
  const wanted = JSON.stringify([task.title, task.dueDate ?? today])
  const send = useEffectEvent(() => {
    const change = JSON.stringify([wanted, event?.title, event?.start, event?.end])
    const last = asked.current
    if (!patch || (last.change === change && Date.now() - last.agreed < IGNORED_MS)) return
    const asking = (asked.current = { change, agreed: Infinity })
    const onSuccess = (stored: CalendarEvent | null) => {
      if (stored && !catchUp(stored, task, today)) asking.agreed = Date.now()
    }
    events.page(pageId).update.mutate({ id: eventId, patch }, { onSuccess, onError: ignore })
  })
  const unlink = useEffectEvent(onUnlink)

  useEffect(() => {
    asked.current = { change: '', agreed: Infinity }
  }, [wanted])
  useEffect(() => {
    send()
  }, [wanted, event])
  useEffect(() => {
    if (state !== 'gone' || gone.current === eventId) return
    gone.current = eventId
    unlink()
  }, [state, eventId])
  return null
}
