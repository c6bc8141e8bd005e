/*
 * Shows a due date as a button that opens a calendar, with shortcuts for today and for clearing
 * the date. Each choice goes through `pick`, which reports it and closes the popover. The
 * component only remembers whether it is open; the date itself comes from `value`, so a new one
 * appears once the parent passes it back.
 */
import { Calendar as CalendarSign, ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { edgeless } from '@/components/page/panelFields'
import { Button } from '@/components/ui/Button'
import { Calendar } from '@/components/ui/fields/Calendar'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { asDateOnly } from '@/lib/dates'
import { useToday } from '@/lib/today'
import { formatDueDate } from '../model'

interface DueDateFieldProps {
  /**
   * Null means that the task has no due date.
   */
  value: string | null
  onChange: (day: string | null) => void
}

export function DueDateField({ value, onChange }: DueDateFieldProps) {
  const today = useToday()
  // Controlled here because picking a date has to close the popover. Opening it and dismissing it
  // without a choice arrive through `onOpenChange`.
  const [open, setOpen] = useState(false)
  // The label, the calendar and the "Clear date" button all use this value, so they agree on
  // whether there is a date.
  const day = asDateOnly(value)
  // Null clears the date. The parent is told even if the day is the same as before.
  const pick = (next: string | null) => {
    onChange(next)
    setOpen(false)
  }
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={`Due date, ${day ? formatDueDate(day) : 'none'}`}
        className={cx(
          edgeless,
          'group flex items-center gap-2 rounded-control px-1.5 text-left focus-ring transition hover:bg-fill-2 hover:inset-ring hover:inset-ring-border data-[state=open]:bg-fill-3',
        )}
      >
        <CalendarSign className="size-3.5 shrink-0 text-muted-foreground" />
        <span className={cx('min-w-0 flex-1 truncate', !day && 'text-small text-muted-foreground')}>
          {day ? formatDueDate(day) : 'No date'}
        </span>
        <ChevronDown className="size-3 shrink-0 text-muted-foreground opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100 group-data-[state=open]:opacity-100 pointer-coarse:opacity-100" />
      </PopoverTrigger>
      <PopoverContent align="start" className="w-auto p-3">
        <Calendar value={day} onSelect={(next) => pick(asDateOnly(next))} />
        <div className="-mx-3 mt-2 flex justify-between border-t border-border px-2 pt-2">
          <Button variant="ghost" size="sm" className="h-7 px-2" onClick={() => pick(today)}>
            Today
          </Button>
          {day && (
            <Button variant="ghost" size="sm" className="h-7 px-2" onClick={() => pick(null)}>
              Clear date
            </Button>
          )}
        </div>
      </PopoverContent>
    </Popover>
  )
}
