import { useEffect, useEffectEvent, useRef } from 'react'
import { events } from '@/features/calendar/data'
import type { CalendarEvent } from '@/features/calendar/model'
import { useCalendarLink } from '@/features/links/calendarLink'
import { useToday } from '@/lib/today'
import type { CalendarLink } from '@/workspace/records/types'
import { catchUp } from './calendarMirror'
import { isDone, type Task } from './model'

const ignore = () => undefined

interface TaskEventSyncProps {
  task: Task & { calendar: CalendarLink }
  /** The event is gone from its calendar. */
  onUnlink: () => void
}

/** Keeps one linked task's event in step with it for as long as the task's page is open. */
export function TaskEventSync({ task, onUnlink }: TaskEventSyncProps) {
  const today = useToday()
  const { pageId, eventId } = task.calendar
  const { state, row: event } = useCalendarLink(task.calendar)
  const gone = useRef<string | null>(null)
  /** What was asked of which event, unless it did so. It is not asked again until one of the two changes. */
  const asked = useRef<string | null>(null)

  const patch = event && catchUp(event, task, today)
  const wanted = JSON.stringify([task.title, task.dueDate ?? today, isDone(task)])
  const send = useEffectEvent(() => {
    const change = JSON.stringify([wanted, event?.title, event?.start, event?.end])
    if (!patch || asked.current === change) return
    asked.current = change
    const onSuccess = (stored: CalendarEvent | null) => {
      if (asked.current === change && stored && !catchUp(stored, task, today)) asked.current = null
    }
    events.page(pageId).update.mutate({ id: eventId, patch }, { onSuccess, onError: ignore })
  })
  const unlink = useEffectEvent(onUnlink)

  useEffect(() => {
    asked.current = null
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
