import { Calendar as CalendarIcon, ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { DayPicker } from '@/components/ui/fields/DayPicker'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import { borderlessStyles } from './panelFields'

interface DayFieldProps {
  label: string
  value: string | null
  /** The day is overdue. */
  late?: boolean | undefined
  onChange: (day: string | null) => void
  required?: boolean | undefined
  /** Shown while there is no day. */
  empty?: string | undefined
  /** Shows the day as a heading, without an icon. */
  plain?: boolean | undefined
  /** The picker opens on the month of this day while `value` is null. */
  near?: string | null | undefined
}

/** A date in the detail panel. The user can clear it unless it is `required`. */
export function DayField({
  label,
  value,
  late = false,
  onChange,
  required,
  empty = 'No date',
  plain = false,
  near,
}: DayFieldProps) {
  const [open, setOpen] = useState(false)
  const day = asDateOnly(value)
  const text = day ? formatDayDate(day) : empty
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label={`${label}, ${text}`}
        className={cx(
          borderlessStyles,
          'group flex items-center gap-2 rounded-control px-1.5 text-left focus-ring transition hover:bg-fill-2 hover:inset-ring hover:inset-ring-border data-[state=open]:bg-fill-3',
        )}
      >
        {!plain && <CalendarIcon className="size-3.5 shrink-0 text-muted-foreground" />}
        <span
          className={cx(
            'min-w-0 flex-1 truncate',
            !day && 'text-small text-muted-foreground',
            day && plain && 'font-display text-card',
            late && 'font-medium text-danger-text',
          )}
        >
          {text}
        </span>
        <ChevronDown className="size-3 shrink-0 text-muted-foreground opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100 group-data-[state=open]:opacity-100 pointer-coarse:opacity-100" />
      </PopoverTrigger>
      <PopoverContent align="start" className="w-auto p-3">
        <DayPicker
          value={day}
          required={required}
          near={near}
          onPick={(next) => {
            onChange(asDateOnly(next))
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}
