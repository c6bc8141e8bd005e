/*
 * Lays out the side column of the calendar page: a button to create events, a small month and the
 * list of calendars. It has no state of its own. The day in `anchor` comes from the parent, and
 * clicks go back to it through callbacks.
 */
import { Plus } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { Calendar } from '@/components/ui/fields/Calendar'
import { startOfMonth } from '@/lib/dates'
import { useCanCreate } from '@/workspace/focusMode'
import type { CalendarEntry, CalendarSettings, UpdateSettings } from '../settings'
import { CalendarList } from './CalendarList'

interface CalendarRailProps {
  /**
   * The selected day. The month on view is derived from it, so turning to another month has to
   * move this day too, which is why `onMonth` and `onSelect` share one callback.
   */
  anchor: string
  onAnchor: (day: string) => void
  /**
   * Called on a double click on a day, while a single click only moves the anchor.
   */
  onOpenDay: (day: string) => void
  /** The days that have events. */
  marked: ReadonlySet<string>
  settings: CalendarSettings
  onSettings: UpdateSettings
  onDeleteCalendar: (calendar: CalendarEntry) => void
  /** Returns the suggested name of a new calendar. */
  newLabel: () => string
  /**
   * The create button gets `aria-disabled` and not `disabled`, so it can still be focused and its
   * title can give the reason.
   */
  locked: boolean
  onCreate: () => void
}

/** The column beside the grid: a small month for navigation, and the calendars of the page. */
export function CalendarRail(props: CalendarRailProps) {
  const { anchor, onAnchor, locked } = props
  const canCreate = useCanCreate()
  return (
    <aside aria-label="Calendars" className="flex w-80 shrink-0 flex-col gap-3">
      {canCreate && (
        <Button
          aria-disabled={locked || undefined}
          title={locked ? 'This page is locked' : 'Create an event'}
          onClick={props.onCreate}
          className="h-8"
        >
          <Plus />
          Create
        </Button>
      )}
      <div className="rounded-card border border-border bg-card p-4">
        <Calendar
          className="w-full"
          value={anchor}
          month={startOfMonth(anchor)}
          onMonth={onAnchor}
          onSelect={onAnchor}
          onSelectDouble={props.onOpenDay}
          marked={props.marked}
        />
      </div>
      <CalendarList
        settings={props.settings}
        onSettings={props.onSettings}
        onDelete={props.onDeleteCalendar}
        newLabel={props.newLabel}
        locked={locked}
      />
    </aside>
  )
}
