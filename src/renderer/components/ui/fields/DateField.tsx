/*
 * Shows a day as text on a button and opens a calendar to change it. The value passes through
 * `asDateOnly` before both the text and the calendar use it, and a picked day goes to the caller,
 * who must pass it back for the field to show it.
 */
import { Calendar as CalendarSign } from 'lucide-react'
import { useState, useSyncExternalStore } from 'react'
import { datePattern, getSettings, subscribeSettings } from '@/lib/settings/appSettings'
import { cx } from '@/lib/cx'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import { Calendar } from './Calendar'
import { fieldStyles } from './Input'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'

interface DateFieldProps {
  /** A day, or empty. */
  value: string | null | undefined
  onChange: (day: string) => void
  className?: string | undefined
  'aria-label'?: string | undefined
}

export function DateField({ value, onChange, className, 'aria-label': name }: DateFieldProps) {
  // Subscribes to the settings, so that the shown date is formatted again when they change.
  const settings = useSyncExternalStore(subscribeSettings, getSettings)
  const [open, setOpen] = useState(false)
  const day = asDateOnly(value)
  // Also ends the accessible name: a field named "Due" without a day is read as "Due, Pick a day".
  const text = day ? formatDayDate(day, datePattern(settings)) : 'Pick a day'
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={name && `${name}, ${text}`}
        className={cx(
          fieldStyles,
          'flex h-8 items-center gap-2 rounded-control px-2.5 text-small',
          className,
        )}
      >
        <CalendarSign className="size-3.5 shrink-0 text-muted-foreground" />
        <span className={cx('truncate', !day && 'text-muted-foreground')}>{text}</span>
      </PopoverTrigger>
      <PopoverContent align="start" className="w-auto p-3">
        <Calendar
          value={day}
          onSelect={(next) => {
            onChange(next)
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}
