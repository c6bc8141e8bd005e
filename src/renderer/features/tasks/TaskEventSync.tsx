import { useEffect, useEffectEvent, useRef } from 'react'
import { useCalendarLink } from '@/features/links/calendarLink'
import { useToday } from '@/lib/today'
import type { RowIds } from '@/workspace/records/ids'
import { followTask, type LinkedTask } from './followTask'

interface TaskEventSyncProps {
  task: LinkedTask
  /** Of the task's page. */
  ids: RowIds
  /** The event is gone from its calendar. */
  onUnlink: () => void
}

/**
 * Keeps one linked task's event in step with it for as long as the task's page is open: also when somebody else has
 * changed the event, and when the day turns. Whatever changes the task brings the event along by itself.
 */
export function TaskEventSync({ task, ids, onUnlink }: TaskEventSyncProps) {
  const today = useToday()
  const { eventId } = task.calendar
  const { state, row: event } = useCalendarLink(task.calendar)
  const gone = useRef<string | null>(null)
  const follow = useEffectEvent(() => void followTask(task, ids, today))
  const unlink = useEffectEvent(onUnlink)

  useEffect(() => {
    if (event) follow()
  }, [event, today])
  useEffect(() => {
    if (state !== 'gone' || gone.current === eventId) return
    gone.current = eventId
    unlink()
  }, [state, eventId])
  return null
}
