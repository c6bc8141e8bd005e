/*
 * Joins the data, settings and view state of one calendar page and hands them to the rail, the
 * header, a grid, the detail panel and the reminder cards. The view and the anchor day give the
 * days on screen; these, the hidden calendars and the search then select the events that the grid
 * draws. Changes flow back through a few functions here, which check the permissions or drop
 * changes without effect before they call the shared rows object. View, anchor, search and rail
 * are kept per page as tab state.
 */
import { useMemo } from 'react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { sharedItems } from '@/components/page/rows/rowMenu'
import { usePageKeys } from '@/components/page/usePageKeys'
import { useRowsPage } from '@/components/page/useRowsPage'
import { RowMenu } from '@/components/table/rows/RowMenu'
import { counted } from '@/lib/counted'
import { useHour12, useWeekStartsOn } from '@/lib/settings/AppSettingsProvider'
import { dayOf, startOfMonth } from '@/lib/dates'
import { focusedByKey } from '@/lib/input/focusedByKey'
import { latinKey } from '@/lib/input/keys'
import { minuteNow } from '@/lib/minuteNow'
import { useToday } from '@/lib/useToday'
import { useMeasuredWidth } from '@/lib/useMeasured'
import { usePhone } from '@/lib/useMediaQuery'
import { useStable } from '@/lib/useStable'
import { useCanCreate, useCanDrag, useCanEdit } from '@/workspace/focusMode'
import type { Patch } from '@/workspace/records/types'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useTabState } from '@/workspace/tabState'
import { useTabDay } from '@/workspace/useTabDay'
import type { PageProps } from '@/workspace/types'
import { CalendarHeader } from './CalendarHeader'
import { CalendarSkeleton } from './CalendarSkeleton'
import { ReminderCards } from './cards/ReminderCards'
import { useDueReminders } from './cards/useDueReminders'
import { eventsFromCsv, eventsToCsv } from './csv'
import { events } from './data'
import type { EventTools } from './eventTools'
import { TimeGrid } from './grid/TimeGrid'
import { visibleEvents } from './layout'
import {
  byStart,
  describeEvent,
  duplicateOf,
  emptyEvent,
  eventChange,
  eventsByDay,
  rangeDays,
  stepAnchor,
  type CalendarEvent,
  type CalendarView,
  type NewEvent,
} from './model'
import { MonthGrid } from './month/MonthGrid'
import { EventDetailPanel } from './panel'
import { CalendarRail } from './rail/CalendarRail'
import {
  isHidden,
  suggestLabel,
  showCalendar,
  useCalendarSettings,
  replaceCalendars,
  type CalendarEntry,
} from './settings'
import { firstStart } from './times'
import { useRevealedEvent } from './useRevealedEvent'

/** The minimum width in px at which the rail fits beside the grid. */
const RAIL_ROOM = 1000

/**
 * Looked up with the Latin letter of the pressed key; any other key gives undefined and leaves the
 * view alone.
 */
const VIEW_KEYS: Readonly<Record<string, CalendarView>> = { d: 'day', w: 'week', m: 'month' }

export function CalendarPage({ page, space }: PageProps) {
  const { settings, update: updateSettings } = useCalendarSettings(page.id)
  const { openPageSettings } = usePageSettingsDialog()
  const today = useToday()
  const phone = usePhone()
  const hour12 = useHour12()
  const weekStartsOn = useWeekStartsOn()
  // The hook stands left of && so that it is called on every render. In the other order, locking
  // the page would change the number of hooks, which React does not allow.
  const canCreate = useCanCreate() && !page.locked
  const canMove = useCanDrag() && !page.locked
  const canEdit = useCanEdit() && !page.locked

  const key = `calendar:${page.id}`
  // A week is too wide for a phone, so it starts with a day there. This is the initial value, and
  // the user can still switch to the week.
  const firstView = phone && settings.defaultView === 'week' ? 'day' : settings.defaultView
  const [view, setView] = useTabState(`${key}:view`, firstView)
  const [anchor, setAnchor] = useTabDay(`${key}:anchor`)
  const [query, setQuery] = useTabState(`${key}:query`, '')
  const [rail, setRail] = useTabState(`${key}:rail`, true)
  const [row, width] = useMeasuredWidth()
  // The width is 0 until it has been measured. It counts as enough room then, so that the rail
  // does not appear late on a wide window. At 999 px there is no room, at 1000 px there is.
  const hasRailRoom = width === 0 || width >= RAIL_ROOM
  // The user's choice in `rail` is kept while there is no room, so the rail returns when the page
  // gets wider.
  const showsRail = hasRailRoom && rail

  // The callbacks use reminders and days, which are declared further down. That works because they
  // run after the render; called during it, they would hit constants without a value.
  const rows = useRowsPage<CalendarEvent>({
    page,
    records: events,
    titleOf: ({ title }) => title,
    file: {
      write: (all) => eventsToCsv(all, settings),
      read: (text) => eventsFromCsv(text, settings),
    },
    onClear: (deleted) => reminders.forget(deleted),
    onFill: () => setAnchor(today),
    onReveal(event, show) {
      bringIntoView(event)
      show()
    },
  })
  const { all, find, ids, locked } = rows
  const reminders = useDueReminders(page.id, all)
  useRevealedEvent(rows.reveal)

  const range = { weekStartsOn, showWeekends: settings.showWeekends }
  const days = rangeDays(view, anchor, range)
  // Memoised by hand: the React compiler would sort all events into their days again whenever the anchor changes.
  const byDay = useMemo(() => eventsByDay(all), [all])
  const visible = visibleEvents(byDay, { days, hidden: settings.hidden, query }).sort(byStart)
  // Days on which at least one event belongs to a calendar that is not hidden. The search has no
  // influence, so the marks in the rail stay while someone types.
  const marked = new Set(
    [...byDay]
      .filter(([, own]) => own.some((event) => !isHidden(event, settings.hidden)))
      .map(([day]) => day),
  )

  // Undoes whatever keeps an event off the screen: the search, its hidden calendar and the range
  // of days. Each is changed only if needed, so an event that starts within the shown week does
  // not move the anchor.
  function bringIntoView(event: CalendarEvent) {
    if (query) setQuery('')
    if (isHidden(event, settings.hidden)) updateSettings((now) => showCalendar(now, event.calendarId))
    if (!days.includes(dayOf(event.start))) setAnchor(dayOf(event.start))
  }
  const step = (steps: number) => {
    const next = stepAnchor(view, anchor, steps)
    // A month has no selected day. Back in the current month, the anchor is today again, and changes with it at
    // midnight.
    setAnchor(view === 'month' && startOfMonth(next) === startOfMonth(today) ? today : next)
  }
  const openDay = (day: string) => {
    setAnchor(day)
    setView('day')
  }
  const openDetails = ({ id }: CalendarEvent) => {
    rows.select(id)
    rows.openPanel(id)
    rows.scrollTo(id)
  }

  // Accepts fixed fields or a function of the event. The change is worked out once here, to drop
  // edits that alter nothing, and is then passed on as a function, so that it can be worked out
  // again from the event it is applied to. An unknown id is ignored.
  const patch = (id: string, fields: Patch<CalendarEvent>, label?: string, onApply?: () => void) => {
    const change = (event: CalendarEvent) =>
      eventChange(typeof fields === 'function' ? fields(event) : fields, event)
    const event = find(id)
    if (event && Object.keys(change(event)).length > 0) rows.patch(id, change, label, { onApply })
  }
  const add = (fields: NewEvent = {}) => {
    if (!canCreate) return
    // Without a given day, a new event goes on today if today is on screen, otherwise on the first
    // shown day. In next week's view, that is the first day of that week.
    const day = fields.day ?? (days.includes(today) ? today : (days[0] ?? today))
    const startMin = fields.startMin ?? firstStart(day, settings.dayStart, minuteNow(), today)
    // Later entries win: the page defaults give way to the caller's fields, and the day and start
    // worked out above replace both.
    const event = emptyEvent({ ...settings.defaults, ...fields, day, startMin })
    // The new event may be filed under a hidden calendar or miss the current search, so it is
    // brought into view once it is applied.
    rows.add(event, { panel: true, keepUntouched: true, onApply: () => bringIntoView(event) })
  }
  const remove = (id: string) => {
    const event = find(id)
    // Checked here because the Delete key calls this function without looking at the permissions.
    if (!event || !canEdit) return
    rows.remove(id, {
      ask: settings.confirmDelete,
      description: `${describeEvent(event, ', ')} — it will be removed from this page. You can undo it.`,
    })
  }
  const removeCalendar = ({ id, label }: CalendarEntry) => {
    // Accepts undefined, since the panel may be closed and the selection empty when this is used
    // below.
    const isFiled = (event: CalendarEvent | undefined) => event?.calendarId === id
    const count = all.filter(isFiled).length
    rows.ask({
      title: `Delete “${label}”?`,
      description: `${count === 0 ? 'Nothing is filed under it yet.' : `This also deletes the ${counted(count, 'event')} filed under it.`} You can undo it.`,
      confirmLabel: 'Delete',
      onConfirm: () =>
        rows.edit('delete calendar', () => {
          // Reads the rows at the time of confirmation. The list `all` dates from the render that
          // opened the dialog and may lack later changes.
          const { rows: read, rewrite } = events.page(page.id)
          const onSuccess = () =>
            updateSettings((now) =>
              replaceCalendars(
                now,
                now.calendars.filter((each) => each.id !== id),
              ),
            )
          // The calendar is removed only after the server has deleted its events. If it refuses, they come back and
          // still need their calendar.
          rewrite.mutate({ before: read().filter(isFiled), after: [] }, { onSuccess })
          // The events vanish from the page at once, so panel and selection let go of them without
          // waiting for the server.
          if (isFiled(rows.panelRow)) rows.closePanel()
          if (isFiled(find(rows.selectedId ?? ''))) rows.select(null)
        }),
    })
  }

  usePageKeys((event) => {
    const focused = document.activeElement
    // An event reached with the keyboard comes before the selected one, so Delete hits what the
    // focus ring shows. Focus that came from a click does not count.
    const reached = focusedByKey(focused) ? focused?.getAttribute('data-event') : null
    const target = reached ?? rows.selectedId
    // Shadows the tab-state prefix of the same name outside this handler.
    const key = latinKey(event)
    const next = VIEW_KEYS[key]
    if (['Delete', 'Backspace'].includes(event.key) && target) remove(target)
    else if (next) setView(next)
    else if (key === 't') setAnchor(today)
    else {
      // Escape and unknown keys return before preventDefault, so the browser's own reaction to
      // them is kept.
      if (event.key === 'Escape') rows.select(null)
      return
    }
    event.preventDefault()
  })

  const tools = useStable<EventTools>({
    calendars: settings.calendars,
    hour12,
    canCreate,
    canMove,
    keyOf: ids.key,
    onSelect: ({ id }) => rows.select(id),
    onOpen: openDetails,
    onOpenDay: openDay,
    onCreate: add,
    // Looks the event up when the menu is asked for, and gives no items if it is gone. Actions
    // that are not allowed become false: on a locked page, the result is the open item followed by
    // three times false.
    menuOf({ id }) {
      const event = find(id)
      if (!event) return []
      const items = sharedItems(event, {
        rows,
        gestures: { openDetails, duplicate: (each) => rows.duplicate(duplicateOf(each)), remove },
      })
      return [items.open, canCreate && items.duplicate, canEdit && items.move, canEdit && items.remove]
    },
  })
  const grid = { days, events: visible, tools, selectedId: rows.selectedId }

  // The header gets a create button only while the rail, which has its own, is not shown. The
  // search notice needs at least one event on the page, so an empty page does not blame the
  // search. Reminder cards are matched against the current events, so the card of a deleted event
  // goes in the same render.
  return (
    <>
      <RowsPageFrame rows={rows} space={space}>
        <div ref={row} className="flex gap-6">
          {showsRail && (
            <CalendarRail
              anchor={anchor}
              onAnchor={setAnchor}
              onOpenDay={openDay}
              marked={marked}
              settings={settings}
              onSettings={updateSettings}
              onDeleteCalendar={removeCalendar}
              newLabel={() => suggestLabel(settings, all)}
              locked={locked}
              onCreate={() => add()}
            />
          )}
          <div className="min-w-0 flex-1">
            <RowsBody rows={rows} skeleton={<CalendarSkeleton />}>
              <CalendarHeader
                view={view}
                onView={setView}
                anchor={anchor}
                onAnchor={setAnchor}
                onStep={step}
                range={range}
                query={query}
                onQuery={setQuery}
                rail={hasRailRoom ? rail : undefined}
                onToggleRail={() => setRail(!rail)}
                onCreate={showsRail || !canCreate ? undefined : () => add()}
                fullWidth={rows.fullWidth}
                onToggleFullWidth={rows.toggleFullWidth}
                onOpenSettings={() => void openPageSettings(page.id)}
                locked={locked}
              />
              <RowMenu>
                {view === 'month' ? (
                  <MonthGrid {...grid} anchor={anchor} />
                ) : (
                  <TimeGrid
                    {...grid}
                    settings={settings}
                    scrollKey={`${key}:scroll:${view}`}
                    onTimes={patch}
                  />
                )}
              </RowMenu>
              {query.trim() && visible.length === 0 && all.length > 0 && (
                <p role="status" className="mt-3 text-center text-small text-muted-foreground">
                  {`Nothing on screen matches “${query}”. Try another week, or `}
                  <button
                    type="button"
                    onClick={() => setQuery('')}
                    className="rounded-check text-primary-strong underline-offset-4 focus-ring hover:underline"
                  >
                    clear the search
                  </button>
                  .
                </p>
              )}
            </RowsBody>
          </div>
        </div>
      </RowsPageFrame>

      {rows.panelRow && (
        <EventDetailPanel
          key={ids.key(rows.panelRow.id)}
          event={rows.panelRow}
          pageId={page.id}
          settings={settings}
          locked={locked}
          onPatch={patch}
          onDelete={remove}
          onClose={rows.closePanel}
          onOpenSettings={() => void openPageSettings(page.id, 'calendars')}
        />
      )}
      <ReminderCards
        due={reminders.due.filter(({ event }) => all.some(({ id }) => id === ids.current(event.id)))}
        onOpen={openDetails}
        onDismiss={reminders.dismiss}
        onDismissAll={reminders.dismissAll}
      />
    </>
  )
}
