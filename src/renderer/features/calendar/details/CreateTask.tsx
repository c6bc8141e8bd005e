import { ListPlus } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { ActionsMenu } from '@/components/ui/layers/menu'
import { tasks } from '@/features/tasks/data'
import { emptyTask } from '@/features/tasks/model'
import { dayOf } from '@/lib/dates'
import { pagesOfType, targetItems } from '@/workspace/placedPages'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'
import { events } from '../data'
import { notesOf, titleOf, type CalendarEvent } from '../model'
import type { EventLink } from './EventLinkField'

interface CreateTaskProps {
  event: CalendarEvent
  /** The page of the event. */
  pageId: string
  /**
   * Call `onApply` when the event has the link. Before that, the user may have to answer the question about example
   * data.
   */
  onLinked: (link: EventLink, onApply: () => void) => void
}

/** Creates a task from an event that has no link yet. */
export function CreateTask({ event, pageId: calendarId, onLinked }: CreateTaskProps) {
  const { spaces } = useSpaces()
  const [creating, setCreating] = useState(false)
  const targets = pagesOfType(spaces, 'tasks')
  const [only, ...others] = targets
  if (event.taskId || event.goalId || !only) return null

  /** Links the task to the event, as if the task had been put on the calendar. */
  const linkToEvent = (pageId: string, id: string) =>
    events
      .page(calendarId)
      .whenStored(event.id)
      .then(
        (eventId) =>
          tasks.page(pageId).update.mutate({ id, patch: { calendar: { pageId: calendarId, eventId } } }),
        () => undefined,
      )
  const create = ({ id: pageId }: Page) => {
    setCreating(true)
    const task = emptyTask({
      title: titleOf(event),
      notes: notesOf(event),
      dueDate: dayOf(event.start),
    })
    tasks.createOn.mutate(
      { pageId, row: task },
      {
        onSuccess: ({ id }) =>
          onLinked({ taskId: id, goalId: null, linkPageId: pageId }, () => void linkToEvent(pageId, id)),
        onSettled: () => setCreating(false),
      },
    )
  }
  const button = (
    <Button
      variant="secondary"
      size="sm"
      disabled={creating || (others.length === 0 && only.locked)}
      onClick={others.length === 0 ? () => create(only) : undefined}
    >
      <ListPlus />
      {creating ? 'Creating…' : 'Create a task from this event'}
    </Button>
  )
  if (others.length === 0) return button
  return <ActionsMenu items={targetItems(targets, create)}>{button}</ActionsMenu>
}
