import { useEffect, useEffectEvent } from 'react'
import { useCalendarLink } from '@/features/links/calendarLink'
import { useToday } from '@/lib/today'
import type { RowIds } from '@/workspace/records/ids'
import { followTask, type LinkedTask } from './followTask'

interface TaskEventSyncProps {
  task: LinkedTask
  /** Of the task's page. */
  ids: RowIds
}

/**
 * Keeps one linked task's event in step with it for as long as the task's page is open: also when somebody else has
 * changed the event, and when the day turns. Whatever changes the task brings the event along by itself.
 */
export function TaskEventSync({ task, ids }: TaskEventSyncProps) {
  const today = useToday()
  const { row: event } = useCalendarLink(task.calendar)
  const follow = useEffectEvent(() => void followTask(task, ids, today))

  useEffect(() => {
    if (event) follow()
  }, [event, today])
  return null
}
