/*
 * Renders one toggle button for each weekday, beginning with `weekStartsOn`, and reports the
 * complete new selection through `onChange`. It holds no state of its own, so a button changes
 * only when new `days` come in.
 */
import { cx } from '@/lib/cx'
import { WEEKDAYS } from '../model'

interface WeekdayPickerProps {
  /** 0 is Sunday. */
  days: readonly number[]
  weekStartsOn: number
  onChange: (days: number[]) => void
}

/** A choice of weekdays, at least one of which stays selected. */
export function WeekdayPicker({ days, weekStartsOn, onChange }: WeekdayPickerProps) {
  return (
    <div role="group" aria-label="Days of the week" className="flex gap-1.5">
      {WEEKDAYS.map((_, index) => {
        // With `weekStartsOn` 1, index 0 gives 1 (Monday) and index 6 gives 7 % 7 = 0 (Sunday).
        const day = (index + weekStartsOn) % 7
        const name = WEEKDAYS[day] ?? ''
        const chosen = days.includes(day)
        // `aria-disabled` does not block clicks, so the last chosen day also loses its click
        // handler below.
        const last = chosen && days.length === 1
        // Both branches build a new array, so `sort` does not reorder the prop.
        const toggle = () =>
          onChange(chosen ? days.filter((each) => each !== day) : [...days, day].sort((a, b) => a - b))
        return (
          <button
            key={day}
            type="button"
            aria-label={name}
            title={last ? 'A habit needs at least one day' : name}
            aria-pressed={chosen}
            aria-disabled={last || undefined}
            onClick={last ? undefined : toggle}
            className={cx(
              'grid size-8 place-items-center rounded-control border text-small focus-ring transition-colors aria-disabled:cursor-not-allowed',
              chosen
                ? 'border-active-edge bg-active-fill font-medium text-primary-strong'
                : 'border-border-strong text-muted-foreground hover:bg-fill-2 hover:text-foreground',
            )}
          >
            {name.charAt(0)}
          </button>
        )
      })}
    </div>
  )
}
