/*
 * Shows the form for planning a session: the mode, the numbers and a sentence that sums them up.
 * The plan belongs to the parent. The card limits the plan it is given before it shows anything,
 * and reports each edit as a partial change, which the parent has to merge and pass back. The only
 * state kept here is the text being typed in a number field, and it gives way to the value of the
 * plan when the user leaves the field or takes a step.
 */
import { ChevronDown, ChevronUp, Play, SlidersHorizontal } from 'lucide-react'
import { useId, useState, type KeyboardEvent } from 'react'
import { Button } from '@/components/ui/Button'
import { saveOnBlur } from '@/components/ui/fields/saveOnBlur'
import { Choice } from '@/components/ui/settings/settingsForm'
import { counted } from '@/lib/counted'
import { cx } from '@/lib/cx'
import {
  clampField,
  clampPlan,
  formatMinutes,
  isStopwatch,
  LIMITS,
  type FocusMode,
  type FocusPlan,
  type PlanField,
} from './model'
import { planMinutes } from './phases'

interface PlanNumberProps {
  id?: string | undefined
  field: PlanField
  label: string
  unit?: string | undefined
  /**
   * Has to follow what onChange reports, or the field jumps back to the old number as soon as the
   * typed text is dropped.
   */
  value: number
  onChange: (value: number) => void
  disabled?: boolean | undefined
}

/** A field for one number of a plan. It shows what the user types, but `onChange` gets the nearest valid number. */
export function PlanNumber({ id, field, label, unit, value, onChange, disabled }: PlanNumberProps) {
  // Null means that nothing is being typed and the field shows the value. An empty string is a
  // field the user has just cleared, so the fallback below must be ?? and not ||, which would
  // bring the old number back at once.
  const [typed, setTyped] = useState<string | null>(null)
  const shown = typed ?? String(value)
  // Serves the arrow keys and the step buttons. The typed text has to go, because it would
  // otherwise hide the new number. A step past a limit changes nothing: 180 + 1 is still 180 for
  // the focus time.
  const write = (next: number) => {
    setTyped(null)
    onChange(clampField(field, next))
  }
  // Each keystroke has already reported its number, so there is nothing left to save on leaving
  // the field. Dropping the typed text is enough to turn a typed 999 into the 180 of the plan.
  const fieldHandlers = saveOnBlur(() => setTyped(null))
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    // The input sets its own onKeyDown after spreading these handlers and so replaces theirs.
    // Without this call, the keys that saveOnBlur handles would stop working.
    fieldHandlers.onKeyDown(event)
    // Other keys find no entry and keep their normal effect.
    const step = { ArrowUp: 1, ArrowDown: -1 }[event.key]
    if (!step) return
    // Keeps the arrow key from moving the caret as well.
    event.preventDefault()
    // Counts from the value in the plan and not from the typed text: with 999 in the field and 180
    // in the plan, one step down gives 179.
    write(value + step)
  }
  // The buttons are left out of the tab order, since the arrow keys in the field do the same. Each
  // one is disabled at its own limit.
  const stepButton = (step: 1 | -1) => {
    const Glyph = step > 0 ? ChevronUp : ChevronDown
    return (
      <button
        type="button"
        tabIndex={-1}
        aria-label={`${step > 0 ? 'Increase' : 'Decrease'} ${label}`}
        disabled={disabled || (step > 0 ? value >= LIMITS[field].max : value <= LIMITS[field].min)}
        onClick={() => write(value + step)}
        className="grid h-3.5 w-6 place-items-center rounded-check text-soft-foreground hover:bg-fill-2 disabled:opacity-40 pointer-coarse:size-8"
      >
        <Glyph className="size-3" />
      </button>
    )
  }
  return (
    <div
      className={cx(
        'flex h-8.5 w-31 items-center rounded-field border border-border-strong bg-card pr-1.5 pl-3 has-focus-visible:border-primary has-focus-visible:inset-ring has-focus-visible:inset-ring-primary pointer-coarse:w-40',
        disabled && 'opacity-50',
      )}
    >
      <input
        id={id}
        aria-label={unit ? `${label} in ${unit}` : label}
        inputMode="numeric"
        autoComplete="off"
        disabled={disabled}
        value={shown}
        onChange={({ target }) => {
          // Removes everything but digits, so "9x99" becomes "999". Signs and decimal points go
          // too, which makes "15" of "1.5".
          const digits = target.value.replace(/\D/g, '')
          setTyped(digits)
          // The parent gets a number within the limits at each keystroke, even while the field
          // shows a text that is empty or too large.
          onChange(clampField(field, digits))
        }}
        {...fieldHandlers}
        onKeyDown={onKeyDown}
        className="min-w-0 bg-transparent font-medium tabular-nums outline-none"
        style={{ width: `${Math.max(1, shown.length) + 1}ch` }}
      />
      {unit && <span className="truncate text-small text-muted-foreground">{unit}</span>}
      <span className="ml-auto flex flex-col pointer-coarse:flex-row-reverse">
        {stepButton(1)}
        {stepButton(-1)}
      </span>
    </div>
  )
}

const MODES: readonly { id: FocusMode; label: string; hint: string }[] = [
  { id: 'timer', label: 'Timer', hint: 'A block you plan, counting down' },
  { id: 'stopwatch', label: 'Stopwatch', hint: 'Counts up until you stop it' },
]

/**
 * `always` keeps a field in stopwatch mode. The length of the blocks and their number play no part
 * there, because the session has no planned end, but a break that the user takes still needs its
 * length.
 */
const STEPPERS: readonly { field: PlanField; label: string; unit?: string; always?: boolean }[] = [
  { field: 'focusMinutes', label: 'Focus', unit: 'min' },
  { field: 'breakMinutes', label: 'Break', unit: 'min', always: true },
  { field: 'cycles', label: 'Cycles' },
]

interface NewSessionCardProps {
  plan: FocusPlan
  onChange: (change: Partial<FocusPlan>) => void
  /**
   * The start button is shown even if this is missing; setting `actions` to false is what removes
   * it.
   */
  onStart?: (() => void) | undefined
  /** Opens the dialog with more options. */
  onDetailed?: (() => void) | undefined
  disabled?: boolean | undefined
  /** Makes the start button less prominent, for a card among others. */
  quiet?: boolean | undefined
  /** Whether the card has its own buttons. */
  actions?: boolean | undefined
  /**
   * An empty text hides the title, but the section then keeps "New session" as its accessible
   * name.
   */
  heading?: string | undefined
  className?: string | undefined
}

/** Lets the user plan a session. */
export function NewSessionCard({
  plan: given,
  onChange,
  onStart,
  onDetailed,
  disabled = false,
  quiet = false,
  actions = true,
  heading = 'New session',
  className,
}: NewSessionCardProps) {
  // Makes the ids of the fields unique, so that the labels of two cards on a page do not point to
  // the same inputs.
  const id = useId()
  // The plan may come from the stored state of a tab, and be invalid.
  const plan = clampPlan(given)
  const stopwatch = isStopwatch(plan)
  return (
    <section
      aria-label={heading || 'New session'}
      className={cx('flex flex-col rounded-card border border-border bg-card p-5 shadow-card', className)}
    >
      {heading && <h2 className="mb-3.5 font-display text-card">{heading}</h2>}
      <Choice
        aria-label="Mode"
        options={MODES}
        value={stopwatch ? 'stopwatch' : 'timer'}
        onChange={(mode) => onChange({ mode })}
        disabled={disabled}
        className="mb-4 *:flex-1"
      />
      {STEPPERS.filter(({ always }) => always || !stopwatch).map(({ field, label, unit }) => (
        <div key={field} className="mb-2 flex items-center gap-3">
          <label htmlFor={id + field} className="flex-1">
            {label}
          </label>
          {field === 'breakMinutes' && plan.breakMinutes === 0 && (
            <span className="text-label text-muted-foreground">No breaks</span>
          )}
          <PlanNumber
            id={id + field}
            field={field}
            label={label}
            unit={unit}
            value={plan[field]}
            onChange={(value) => onChange({ [field]: value })}
            disabled={disabled}
          />
        </div>
      ))}
      <p className="mt-1.5 text-small text-soft-foreground">
        <PlanSummary plan={plan} />
      </p>
      {actions && (
        <div className="mt-auto flex justify-end gap-2.5 pt-4">
          {onDetailed && (
            <Button variant="secondary" size="sm" disabled={disabled} onClick={onDetailed}>
              <SlidersHorizontal />
              Detailed
            </Button>
          )}
          <Button variant={quiet ? 'soft' : 'primary'} size="sm" disabled={disabled} onClick={onStart}>
            <Play />
            Start
          </Button>
        </div>
      )}
    </section>
  )
}

/**
 * Expects a plan that is already limited. A timer mentions the break only if one lies between two
 * blocks: 2 blocks of 50 minutes with 10 between make 110 minutes, while a single block shows just
 * its own length, whatever the break is set to.
 */
function PlanSummary({ plan }: { plan: FocusPlan }) {
  const { focusMinutes, breakMinutes, cycles } = plan
  const pause = formatMinutes(breakMinutes)
  const strong = 'font-semibold text-foreground'
  if (isStopwatch(plan)) {
    return (
      <>
        <strong className={strong}>No end</strong>
        {` — it runs until you stop it, with ${breakMinutes > 0 ? `${pause} breaks when you take one` : 'no breaks'}`}
      </>
    )
  }
  return (
    <>
      <strong className={strong}>{formatMinutes(planMinutes(plan))}</strong>
      {` in total — ${counted(cycles, 'block')} of ${formatMinutes(focusMinutes)}`}
      {cycles > 1 && breakMinutes > 0 && `, ${pause} between`}
    </>
  )
}
