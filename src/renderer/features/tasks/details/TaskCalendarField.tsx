/*
 * Connects a task to an event on a calendar page, or shows the connection it has. Without a usable
 * link, a popover first asks for a calendar and then lets `EventCreator` make the event there. The
 * resulting pair of page and event ids goes to `onChange`, and the caller is expected to store it
 * on the task. With a link, the field opens the event in a new tab and can disconnect it.
 */
import { ArrowUpRight, CalendarPlus, Unlink } from 'lucide-react'
import { useState } from 'react'
import { buttonVariants } from '@/components/ui/Button'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { useCalendarLink, useOpenCalendar } from '@/features/links/calendarLink'
import { EventCreator } from '@/features/links/EventCreator'
import { CALENDAR_KINDS } from '@/features/links/kinds'
import { TargetPicker } from '@/features/links/TargetPicker'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { useToday } from '@/lib/useToday'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import type { CalendarLink } from '@/workspace/records/types'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { eventFor, isMirror } from '../calendarMirror'
import { tasks } from '../data'
import { type Task } from '../model'

interface TaskCalendarFieldProps {
  task: Task
  /** The page that the task belongs to. */
  pageId: string
  /**
   * Disables adding to a calendar and hides the disconnect button. Opening a linked event still
   * works.
   */
  locked: boolean
  /**
   * Gets the new link once its event has been created, or null to disconnect. Disconnecting
   * changes the link here, and the event itself stays on its calendar.
   */
  onChange: (link: CalendarLink | null) => void
}

export function TaskCalendarField({ task, pageId, locked, onChange }: TaskCalendarFieldProps) {
  const link = task.calendar
  // These hooks have to run before the early return below, as React needs the same hooks in each
  // render. Until the event has been found, `event` is undefined and the tooltip of the disconnect
  // button assumes that it still follows the task.
  const { state, row: event } = useCalendarLink(link)
  const { resolvePage } = useSpaces()
  const openCalendar = useOpenCalendar()
  // A link to a deleted event is treated like no link, so the user can pick a calendar again. The
  // old link stays on the task until the new one replaces it.
  if (!link || state === 'deleted')
    return <AddToCalendar task={task} pageId={pageId} locked={locked} onChange={onChange} />

  // Undefined if the page can't be resolved, in which case the texts below use a general wording.
  const name = resolvePage(link.pageId)?.page.name
  return (
    <div className="flex h-8 min-w-0 items-center rounded-control border border-active-edge bg-active-fill pl-2 text-small font-medium text-primary-strong">
      <PAGE_ICONS.calendar className="size-4 shrink-0" />
      <button
        type="button"
        title={`Open this task's event in ${name ?? 'the calendar'} — in a new tab`}
        onClick={() => openCalendar(link)}
        className="flex h-full min-w-0 flex-1 items-center gap-1 rounded-control px-1.5 text-left focus-ring"
      >
        <span className="truncate">{`On ${name ?? 'a calendar'}`}</span>
        <ArrowUpRight className="size-3.5 shrink-0" />
      </button>
      {!locked && (
        <button
          type="button"
          aria-label="Disconnect from the calendar"
          title={`${event && !isMirror(event, task) ? '' : 'Stop following this task. '}The event stays on the calendar.`}
          onClick={() => onChange(null)}
          className="fingertip mr-0.5 grid size-6.5 shrink-0 place-items-center rounded-menu focus-ring transition-colors hover:bg-fill-2"
        >
          <Unlink className="size-3.5" />
        </button>
      )}
    </div>
  )
}

/** Waits until the server has stored the task, since the event needs its final id. */
async function whenStored(task: Task, pageId: string): Promise<Task> {
  // Just the id is replaced. The other fields are those the task had when its event was requested.
  return { ...task, id: await tasks.page(pageId).whenStored(task.id) }
}

/**
 * The popover has two steps, chosen by `calendarId`: picking a calendar, then creating the event.
 * The event is built lazily, because `whenStored` may have to wait for the task's own creation.
 */
function AddToCalendar({ task, pageId, locked, onChange }: TaskCalendarFieldProps) {
  const today = useToday()
  const [open, setOpen] = useState(false)
  const [calendarId, setCalendarId] = useState<string | null>(null)
  // Opening and closing both go back to the first step, so an earlier choice of calendar doesn't
  // linger.
  const change = (next: boolean) => {
    setOpen(next)
    setCalendarId(null)
  }
  return (
    <Popover open={open} onOpenChange={change}>
      <PopoverTrigger
        disabled={locked}
        className={cx(buttonVariants({ variant: 'secondary', size: 'sm' }), 'gap-1.5 px-1.5')}
      >
        <CalendarPlus />
        <span className="truncate">Add to a calendar</span>
      </PopoverTrigger>
      <PopoverContent align="start" className="w-72 p-2">
        {calendarId ? (
          <div className="p-1">
            <EventCreator
              ownerId={task.id}
              buildEvent={async () => eventFor(await whenStored(task, pageId), pageId, today)}
              pageId={calendarId}
              onDone={(eventId) => {
                // `calendarId` is the value from the render that started the creation. It still
                // names the chosen calendar if the popover was closed meanwhile and the state was
                // reset.
                onChange({ pageId: calendarId, eventId })
                change(false)
              }}
            />
          </div>
        ) : (
          <>
            <p className="px-2 pt-1 pb-2.5 text-small text-muted-foreground">
              {task.dueDate
                ? `An all-day event on ${formatDayDate(task.dueDate)}, kept in step with this task.`
                : 'An all-day event today — this task has no due date yet.'}
            </p>
            <TargetPicker kinds={CALENDAR_KINDS} onPick={(pick) => setCalendarId(pick.pageId)} />
          </>
        )}
      </PopoverContent>
    </Popover>
  )
}
