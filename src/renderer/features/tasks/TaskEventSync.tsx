import { useEffect, useEffectEvent } from 'react'
import { useCalendarLink } from '@/features/links/calendarLink'
import { useToday } from '@/lib/useToday'
import type { RowIds } from '@/workspace/records/ids'
import { syncEvent, type LinkedTask } from './syncEvents'

interface TaskEventSyncProps {
  task: LinkedTask
  ids: RowIds
}

/**
 * Keeps the event of a linked task up to date while the page of the task is open: when somebody else has changed the
 * event, and when a new day begins. A change to the task updates the event even without this component (see
 * `onConfirmed` in `data.ts`).
 */
export function TaskEventSync({ task, ids }: TaskEventSyncProps) {
  const today = useToday()
  const { row: event } = useCalendarLink(task.calendar)
  const sync = useEffectEvent(() => void syncEvent(task, ids, today))

  useEffect(() => {
    if (event) sync()
  }, [event, today])
  return null
}
