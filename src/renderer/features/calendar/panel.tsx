/*
 * Shows the fields of one event and turns each input into a change of that event. The panel keeps
 * no copy of the event's times or choices: it reads them from the `event` prop and sends changes
 * through `patch`, which adds the event's id and calls `onPatch`. Title, location and notes take a
 * detour through `useDraft`, whose `write` functions end in the same `patch`. Start and end times
 * are first worked out by the helpers from `times`, because a change to one of them has to be
 * fitted to the whole event.
 */
import { MapPin } from 'lucide-react'
import { GrowingText, LineText, NotesText, PanelField } from '@/components/page/panel/panelFields'
import { PanelBoundary } from '@/components/page/panel/PanelBoundary'
import { PanelFrame } from '@/components/page/panel/PanelFrame'
import { useDraft } from '@/components/page/panel/useDraft'
import { ChoiceField, ManageChoicesLink } from '@/components/ui/fields/ChoiceField'
import { DateField } from '@/components/ui/fields/DateField'
import { Switch } from '@/components/ui/fields/Switch'
import { TimeField } from '@/components/ui/fields/TimeField'
import { DAY_MINUTES } from '@/lib/time'
import { dayOf } from '@/lib/dates'
import { events } from './data'
import { CreateTask } from './details/CreateTask'
import { EventLinkField } from './details/EventLinkField'
import { EventRemindersField } from './details/EventRemindersField'
import { SendEvent } from './details/SendEvent'
import { formatDuration, minutesBetween, minutesOf, type CalendarEvent } from './model'
import { calendarMeta, type CalendarSettings } from './settings'
import { pickedEnd, typedEnd, withEnd, withStart } from './times'

/**
 * The props go to both the boundary and the panel inside it, so both work on the same event.
 */
interface EventDetailPanelProps {
  /** Use `ids.key(event.id)` as the React key of the panel, so that it stays mounted when the event's id changes. */
  event: CalendarEvent
  /** The page of the event. */
  pageId: string
  /**
   * Supplies the calendars on offer. An event whose calendar is no longer in the list is still
   * shown, as `calendarMeta` makes up a grey entry for it.
   */
  settings: CalendarSettings
  locked?: boolean | undefined
  /**
   * `fields` is either the new values or a function that derives them from the event it is given.
   * Use the function when the new value builds on the old one. The reminders do so: adding or
   * removing one starts from the list in the event passed in, not from the list that was on
   * screen.
   */
  onPatch: (
    id: string,
    fields: Partial<CalendarEvent> | ((event: CalendarEvent) => Partial<CalendarEvent>),
    label?: string,
    /** Called when the change is applied. Before that, the user may have to answer the question about example data. */
    onApply?: () => void,
  ) => void
  onDelete: (id: string) => void
  onClose: () => void
  /**
   * Called from the link below the list of calendars, since calendars are edited in the page
   * settings and not here.
   */
  onOpenSettings: () => void
}

/** The details of an event. All changes go through `onPatch`. */
export const EventDetailPanel = (props: EventDetailPanelProps) => (
  <PanelBoundary {...props} records={events} id={props.event.id}>
    <EventPanel {...props} />
  </PanelBoundary>
)

/**
 * Kept apart from `EventDetailPanel` so that its hook and its reading of the event run inside the
 * boundary.
 */
function EventPanel(props: EventDetailPanelProps) {
  const { event, pageId, settings, onDelete, onClose, onOpenSettings } = props
  const { allDay, start, end } = event
  // Binds the event's id, so the fields below only say what changes. The text fields pass no
  // label. The other controls name their change, such as 'move event'. `onApply` is used only when
  // a task is created from the event.
  const patch = (
    fields: Parameters<EventDetailPanelProps['onPatch']>[1],
    label?: string,
    onApply?: () => void,
  ) => props.onPatch(event.id, fields, label, onApply)
  // Each entry pairs the stored text with the function that writes a new one. The result is spread
  // into the matching field below, so the keys here have to agree with those used there. The title
  // also takes `autoFocus` from its draft, and an event without a title gets the focus in any
  // case.
  const draft = useDraft(events, pageId, event.id, {
    title: { stored: event.title, write: (title) => patch({ title }) },
    location: { stored: event.location, write: (location) => patch({ location }) },
    notes: { stored: event.notes, write: (notes) => patch({ notes }), limit: 'text' },
  })
  // Both start fields end here, and each fills in the half it doesn't edit. For a start at 09:30,
  // a new day comes with minute 570, and a new time comes with the old day. An emptied time counts
  // as 0, which is midnight.
  const move = (day: string, minute: number) => patch(withStart(event, day, minute), 'move event')
  // The end day comes here with its old time. A typed end time goes through `typedEnd` instead. A
  // picked one depends on `isShort`: an event from 22:00 to 01:00 lasts 180 minutes, so the list
  // begins at 22:00 and `pickedEnd` works from the start, which lets a pick fall on the next day.
  // For an event of a day or longer, the picked time stays on the present end day.
  const stretch = (day: string, minute: number) => patch(withEnd(event, day, minute), 'change event end')
  // The list of end times shows the length of the event only if it is shorter than a day.
  const isShort = minutesBetween(start, end) < DAY_MINUTES

  return (
    <PanelFrame
      records={events}
      locked={props.locked}
      keepsOpen
      onDelete={() => onDelete(event.id)}
      onClose={onClose}
    >
      <GrowingText
        {...draft.title}
        aria-label="Event title"
        placeholder="Untitled event"
        autoFocus={!event.title || draft.title.autoFocus}
        className="font-display text-dialog"
      />
      <PanelField label="Calendar">
        <ChoiceField
          aria-label="Calendar"
          className="-ml-1.5 w-[calc(100%+6px)]"
          closeOnChoice
          options={settings.calendars}
          resolve={(id) => calendarMeta(settings.calendars, id)}
          value={event.calendarId}
          onChange={(calendarId) => patch({ calendarId }, 'change calendar')}
          placeholder="No calendar"
          empty="No calendars yet."
          footer={
            <ManageChoicesLink onOpenSettings={onOpenSettings} label="Edit calendars in page settings" />
          }
        />
      </PanelField>
      <label className="flex items-center justify-between text-small">
        All day
        <Switch checked={allDay} onCheckedChange={(next) => patch({ allDay: next }, 'change event')} />
      </label>
      <PanelField label="Starts">
        <div className="flex gap-1.5">
          <DateField
            aria-label="Start day"
            className="min-w-0 flex-1"
            value={start}
            onChange={(day) => move(day, minutesOf(start))}
          />
          {!allDay && (
            <TimeField
              aria-label="Start time"
              className="w-22 shrink-0"
              value={minutesOf(start)}
              onChange={(minute) => move(dayOf(start), minute ?? 0)}
            />
          )}
        </div>
      </PanelField>
      <PanelField label="Ends" hint={formatDuration(event)}>
        <div className="flex gap-1.5">
          <DateField
            aria-label="End day"
            className="min-w-0 flex-1"
            value={end}
            onChange={(day) => stretch(day, minutesOf(end))}
          />
          {!allDay && (
            <TimeField
              aria-label="End time"
              className="w-22 shrink-0"
              value={minutesOf(end)}
              from={isShort ? minutesOf(start) : undefined}
              onChange={(minute, other) =>
                patch({ end: typedEnd(event, minute ?? 0, other) }, 'change event end')
              }
              onPick={(minute) =>
                isShort
                  ? patch({ end: pickedEnd(start, minute) }, 'change event end')
                  : stretch(dayOf(end), minute)
              }
            />
          )}
        </div>
      </PanelField>
      <PanelField label="Location" icon={MapPin}>
        <LineText {...draft.location} aria-label="Location" placeholder="Somewhere, or a link" />
      </PanelField>
      <PanelField label="Notes">
        <NotesText {...draft.notes} aria-label="Notes" placeholder="Anything you need to hand" rows={5} />
      </PanelField>
      <EventRemindersField
        reminders={event.reminders}
        onAdd={(minutes) =>
          patch(({ reminders }) => ({ reminders: [...reminders, minutes] }), 'change reminders')
        }
        onRemove={(minutes) =>
          patch(
            ({ reminders }) => ({ reminders: reminders.filter((each) => each !== minutes) }),
            'change reminders',
          )
        }
      />
      <EventLinkField event={event} onChange={(link) => patch(link, 'link event')} />
      <div className="flex flex-wrap gap-2 *:max-w-full *:flex-auto">
        <CreateTask
          event={event}
          pageId={pageId}
          onLinked={(link, onApply) => patch(link, 'create task from event', onApply)}
        />
        <SendEvent event={event} />
      </div>
    </PanelFrame>
  )
}
