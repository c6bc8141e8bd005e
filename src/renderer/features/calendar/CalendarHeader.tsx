/*
 * Draws the controls above the calendar grid: moving through time, creating, searching, full
 * width, settings and the choice of view. The view, the anchor day and the query belong to the
 * parent; a click calls one of its callbacks, and the new props then redraw the header. The state
 * kept here is whether the search field and the date popover are open. The title and the Today
 * button are both derived from the view, the anchor and the range options, so these must be the
 * ones that the grid uses, or the header would describe other days than those on screen.
 */
import {
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  Maximize2,
  Minimize2,
  PanelLeftClose,
  PanelLeftOpen,
  Plus,
  Settings2,
} from 'lucide-react'
import { useState } from 'react'
import { SearchField } from '@/components/table/toolbar/SearchField'
import { useSearching } from '@/components/table/toolbar/useSearching'
import { Button } from '@/components/ui/Button'
import { Calendar } from '@/components/ui/fields/Calendar'
import { IconButton } from '@/components/ui/IconButton'
import { ActionsMenu } from '@/components/ui/layers/menu'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { useToday } from '@/lib/useToday'
import { useCanConfigurePage } from '@/workspace/focusMode'
import { rangeDays, rangeTitle, type CalendarView, type RangeOptions } from './model'
import { VIEWS } from './settings'

interface CalendarHeaderProps {
  view: CalendarView
  onView: (view: CalendarView) => void
  anchor: string
  /**
   * Takes a day itself, for jumps such as Today or a date from the calendar, whereas onStep moves
   * relative to the current range.
   */
  onAnchor: (day: string) => void
  /** Moves by this number of days, weeks or months. */
  onStep: (steps: number) => void
  range: RangeOptions
  query: string
  onQuery: (text: string) => void
  /** Whether the rail is open; undefined if there is no room for it. */
  rail: boolean | undefined
  onToggleRail: () => void
  /** Undefined if the rail shows the button, or if events cannot be created. */
  onCreate: (() => void) | undefined
  fullWidth: boolean
  onToggleFullWidth: () => void
  onOpenSettings: () => void
  /**
   * Disables the settings button and changes its tooltip. The other controls here don't depend on
   * it.
   */
  locked: boolean
}

/** The toolbar above the grid. */
export function CalendarHeader(props: CalendarHeaderProps) {
  const { view, anchor, onStep, range, rail, fullWidth, locked } = props
  const today = useToday()
  // Decides whether the settings button is present at all; locked then decides whether it can be
  // used.
  const canConfigure = useCanConfigurePage()
  // Kept apart from the query, since the field can be open while the query is still empty. While
  // it is open, the field gets a width of its own, and in a narrow header the text of the create
  // button is hidden from view but stays available to screen readers.
  const [searching, setSearching] = useSearching(props.query)
  // The comparison is between day strings, so rangeDays and useToday must write days in the same
  // form. Otherwise the Today button would never show that today is in view.
  const hasToday = rangeDays(view, anchor, range).includes(today)
  return (
    <div className="@container mb-2.5">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5 @max-3xl:gap-x-1.5">
        {/*
         * If space is short, this part has a line of its own. Otherwise the buttons would move up and down with the
         * length of the title.
         */}
        <div className="flex min-w-0 items-center gap-0.5 @max-2xl:w-full">
          {rail !== undefined && (
            <IconButton
              label={rail ? 'Hide the calendar list' : 'Show the calendar list'}
              title={`${rail ? 'Hide' : 'Show'} the mini calendar and the calendar list`}
              aria-pressed={rail}
              className={cx(rail && 'bg-fill-3 text-foreground')}
              onClick={props.onToggleRail}
            >
              {rail ? <PanelLeftClose /> : <PanelLeftOpen />}
            </IconButton>
          )}
          <IconButton label={`Previous ${view}`} onClick={() => onStep(-1)}>
            <ChevronLeft className="size-4.5!" />
          </IconButton>
          <IconButton label={`Next ${view}`} onClick={() => onStep(1)}>
            <ChevronRight className="size-4.5!" />
          </IconButton>
          <RangeTitle {...props} />
        </div>
        <Button
          variant="secondary"
          size="sm"
          aria-disabled={hasToday || undefined}
          title={hasToday ? 'Today is already in view' : 'Go to today'}
          onClick={() => props.onAnchor(today)}
        >
          Today
        </Button>
        <div className="flex min-w-0 grow items-center justify-end gap-1">
          {props.onCreate && (
            <Button size="sm" title="Create an event" onClick={props.onCreate} className="mr-auto">
              <Plus />
              <span className={cx(searching && '@max-4xl:sr-only')}>
                Create<span className="@max-3xl:sr-only"> an event</span>
              </span>
            </Button>
          )}
          {/* The search field takes up only the free space. Otherwise the line would wrap and the grid would jump. */}
          <div className={cx('flex', searching && 'w-28 max-w-44 grow @max-md:w-20')}>
            <SearchField
              noun="event"
              query={props.query}
              onQuery={props.onQuery}
              open={searching}
              onOpen={setSearching}
            />
          </div>
          <IconButton
            label={fullWidth ? 'Exit full width' : 'Full width'}
            title={
              fullWidth
                ? 'Back to the normal width'
                : 'Use the whole window — hides the sidebar and the panel'
            }
            active={fullWidth}
            onClick={props.onToggleFullWidth}
            className="max-md:hidden"
          >
            {fullWidth ? <Minimize2 /> : <Maximize2 />}
          </IconButton>
          {canConfigure && (
            <IconButton
              label="Page settings"
              title={locked ? 'This page is locked' : 'Calendars, working hours, density'}
              disabled={locked}
              onClick={props.onOpenSettings}
            >
              <Settings2 />
            </IconButton>
          )}
          <ActionsMenu
            align="end"
            items={VIEWS.map(({ id, label }) => ({
              id,
              label,
              shortcut: label.charAt(0),
              current: id === view,
              // The menu reports the id and changes nothing itself; the check mark and the button
              // text follow once the parent passes the new view.
              onSelect: () => props.onView(id),
            }))}
          >
            <Button
              variant="secondary"
              size="sm"
              title="Change the view"
              data-tour="calendar-view"
              className="ml-2 @max-md:ml-1"
            >
              {VIEWS.find(({ id }) => id === view)?.label ?? 'Week'}
              <ChevronDown className="size-3.5!" />
            </Button>
          </ActionsMenu>
        </div>
      </div>
    </div>
  )
}

/**
 * The title of the visible range doubles as the button that opens a small calendar. It is a polite
 * live region, so a screen reader announces the new range after a step, although the focus stays
 * on the arrow button.
 */
function RangeTitle({ view, anchor, onAnchor, range }: CalendarHeaderProps) {
  // The popover is controlled so that choosing a day can close it from code.
  const [open, setOpen] = useState(false)
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        title="Jump to a date"
        className="flex h-8 min-w-0 items-center gap-1.5 rounded-control px-1.5 font-display text-section focus-ring transition-colors hover:bg-fill-2 data-[state=open]:bg-fill-3"
      >
        <span aria-live="polite" className="truncate tabular-nums">
          {rangeTitle(view, anchor, range)}
        </span>
        <ChevronDown className="size-4 shrink-0 text-muted-foreground" />
      </PopoverTrigger>
      <PopoverContent align="start" className="w-auto p-3">
        <Calendar
          value={anchor}
          onSelect={(day) => {
            // The anchor moves to the chosen day and the view stays as it is, so in a month view
            // the title names the month of that day. Without the second call the popover would
            // stay open over the grid.
            onAnchor(day)
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}
