/*
 * Shows which days the tracker covers and lets the user page through them or change their number.
 * It keeps no days of its own: the values and callbacks come from TrackerDays, and `onStep` counts
 * in periods, with 0 for today. With 7 days and 2026-03-11 as today, one step back ends the period
 * on 2026-03-04; the next step forward reaches today, so the tracker follows the current date
 * again. `includesToday` then disables the later arrow and removes the Today button.
 */
import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { IconButton } from '@/components/ui/IconButton'
import { moveInList } from '@/components/ui/layers/listKeys'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { formatDate } from '@/lib/dates'
import { HISTORY_RANGES } from '../settings'
import type { TrackerDays } from './useTrackerDays'

/** Returns "Mar 3 – 9" or "Feb 25 – Mar 10". */
function describeDays(days: readonly string[]): string {
  // The list must be in order and not empty, since only its two ends are read.
  const [first, last] = [days[0], days.at(-1)]
  // Within one month the second month name is left out: 2026-03-03 to 2026-03-09 compares “Mar”
  // with “Mar” and ends in “9”, whereas 2026-02-25 to 2026-03-10 needs both names.
  const sameMonth = formatDate(first, 'MMM') === formatDate(last, 'MMM')
  return `${formatDate(first, 'MMM d')} – ${formatDate(last, sameMonth ? 'd' : 'MMM d')}`
}

/** Selects the days that the tracker shows. */
export function RangeControl({ days, range, onRange, includesToday, onStep }: TrackerDays) {
  // Controlled here so that choosing a range can close the menu.
  const [open, setOpen] = useState(false)
  return (
    // The layout keeps the arrows in place when the dates beside them change.
    <div className="flex min-w-0 grow items-center gap-1.5 md:justify-end">
      <IconButton label="Earlier days" onClick={() => onStep(-1)}>
        <ChevronLeft />
      </IconButton>
      <IconButton label="Later days" disabled={includesToday} onClick={() => onStep(1)}>
        <ChevronRight />
      </IconButton>
      <span className="px-1.5 font-display font-medium whitespace-nowrap tabular-nums md:min-w-32 md:text-end">
        {describeDays(days)}
      </span>
      {!includesToday && (
        <Button
          variant="secondary"
          size="sm"
          className="h-6 rounded-pill px-2.5 text-label md:order-first"
          onClick={() => onStep(0)}
        >
          Today
        </Button>
      )}
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger asChild>
          <Button
            variant="secondary"
            size="sm"
            title="How many days the tracker shows"
            className="min-w-0 shrink max-md:ml-auto"
          >
            <span className="truncate">{HISTORY_RANGES.find(({ id }) => id === range)?.label}</span>
            <ChevronDown className="text-muted-foreground" />
          </Button>
        </PopoverTrigger>
        <PopoverContent align="end" onKeyDown={moveInList} className="flex w-72 flex-col p-1">
          {HISTORY_RANGES.map(({ id, label, hint }) => (
            <button
              key={id}
              type="button"
              data-option
              aria-pressed={id === range}
              onClick={() => {
                // This changes the range but not the chosen day. If the period ends on 2026-03-10,
                // a range of 14 days would still end there and start on 2026-02-25.
                onRange(id)
                // The options are plain buttons, which don't close the popover by themselves.
                setOpen(false)
              }}
              className="rounded-menu px-2.5 py-1.5 text-left focus-ring -outline-offset-2 transition-colors hover:bg-fill-2"
            >
              <span className={cx('block text-small', id === range && 'font-medium text-primary-strong')}>
                {label}
              </span>
              <span className="block text-label text-muted-foreground">{hint}</span>
            </button>
          ))}
        </PopoverContent>
      </Popover>
    </div>
  )
}
