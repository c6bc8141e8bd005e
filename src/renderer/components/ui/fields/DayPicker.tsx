import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { asDateOnly } from '@/lib/dates'
import { useToday } from '@/lib/useToday'
import { Calendar } from './Calendar'

interface DayPickerProps {
  /** The stored day. An invalid one can be cleared as well. */
  value: string | null
  /** Called with an empty string when the day is cleared. */
  onPick: (day: string) => void
  /** The day may be changed, but not cleared. */
  required?: boolean | undefined
  /** While no day is chosen, the month of this day is shown first. By default it is today's. */
  near?: string | null | undefined
}

/** The content of a popover that asks for a day. */
export function DayPicker({ value, onPick, required = false, near }: DayPickerProps) {
  const today = useToday()
  const day = asDateOnly(value)
  const [month, setMonth] = useState(day ?? asDateOnly(near) ?? today)
  return (
    <>
      <Calendar value={day} month={month} onMonth={setMonth} onSelect={onPick} />
      <div className="-mx-3 mt-2 flex justify-between border-t border-border px-2 pt-2">
        <Button variant="ghost" size="sm" className="h-7 px-2" onClick={() => onPick(today)}>
          Today
        </Button>
        {value && !required && (
          <Button variant="ghost" size="sm" className="h-7 px-2" onClick={() => onPick('')}>
            Clear date
          </Button>
        )}
      </div>
    </>
  )
}
