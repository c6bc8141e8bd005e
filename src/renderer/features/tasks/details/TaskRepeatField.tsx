/*
 * Sets how often a task repeats, as a unit and a number of units. The select chooses the unit or
 * ends the repetition, and the number field appears once there is a rule with a known unit. Both
 * send a complete `recurrence` through `onPatch`, since a rule is replaced as a whole.
 */
import { Repeat } from 'lucide-react'
import { useState } from 'react'
import { PanelField } from '@/components/page/panel/panelFields'
import { fieldStyles } from '@/components/ui/fields/Input'
import { TypedInput } from '@/components/ui/fields/TypedInput'
import { saveOnBlur } from '@/components/ui/fields/saveOnBlur'
import { SelectField } from '@/components/ui/fields/SelectField'
import { cx } from '@/lib/cx'
import { describeRecurrence, RECURRENCE_UNITS, type Recurrence, type Task } from '../model'

/**
 * An id for the select alone. It matches no unit, so `choose` turns it into a null rule.
 */
const NEVER = 'never'
const UNIT_OPTIONS = [
  { id: NEVER, label: 'Does not repeat' },
  ...RECURRENCE_UNITS.map(({ id, label }) => ({ id, label: `Every ${label.toLowerCase()}` })),
]

interface TaskRepeatFieldProps {
  task: Pick<Task, 'recurrence' | 'dueDate'>
  onPatch: (patch: Pick<Task, 'recurrence'>) => void
}

export function TaskRepeatField({ task, onPatch }: TaskRepeatFieldProps) {
  const rule = task.recurrence
  // Undefined without a rule and also for an unknown unit. In both cases the select shows "Does
  // not repeat".
  const unit = RECURRENCE_UNITS.find(({ id }) => id === rule?.every)
  const interval = rule?.interval ?? 1
  // A new unit keeps the interval: every 2 weeks becomes every 2 months. After "Does not repeat"
  // it starts at 1 again.
  const choose = (id: string) => {
    const every = RECURRENCE_UNITS.find((each) => each.id === id)?.id
    onPatch({ recurrence: every ? { every, interval } : null })
  }
  return (
    <PanelField label="Repeat" icon={Repeat}>
      <SelectField
        aria-label="Repeat"
        className="w-full"
        options={UNIT_OPTIONS}
        value={unit?.id ?? NEVER}
        onChange={choose}
      />
      {rule && unit && (
        <>
          <div className="mt-1.5 flex items-center gap-2 text-small text-soft-foreground">
            every
            <IntervalField
              key={interval}
              label={`Repeat every how many ${unit.plural}`}
              interval={interval}
              onChange={(next) => onPatch({ recurrence: { ...rule, interval: next } })}
            />
            {unit.plural}
          </div>
          <p className="mt-1.5 text-label text-muted-foreground">{sentence(rule, task.dueDate !== null)}</p>
        </>
      )}
    </PanelField>
  )
}

/**
 * For 3 months and a task with a due date: "Every 3 months. Finishing it adds the next one, due on
 * the matching date."
 */
const sentence = (rule: Recurrence, dated: boolean) =>
  `${describeRecurrence(rule) ?? ''}. Finishing it adds the next one${dated ? ', due on the matching date' : ''}.`

interface IntervalFieldProps {
  label: string
  interval: number
  onChange: (interval: number) => void
}

function IntervalField({ label, interval, onChange }: IntervalFieldProps) {
  // The draft is read from `interval` once. The parent uses the interval as `key`, so a new value
  // remounts the field with fresh text.
  const [text, setText] = useState(String(interval))
  const commit = () => {
    // Always a whole number from 1 to 365: "2.6" gives 3, "999" gives 365, and "0", "-5" or "x"
    // give 1.
    const next = Math.min(Math.max(Math.round(Number(text)) || 1, 1), 365)
    // Shows the corrected number even if the interval stays the same, as when "0" is typed over 1.
    setText(String(next))
    if (next !== interval) onChange(next)
  }
  return (
    <TypedInput
      value={text}
      inputMode="numeric"
      aria-label={label}
      onChange={(event) => setText(event.target.value)}
      onCancel={() => setText(String(interval))}
      {...saveOnBlur(commit)}
      className={cx(fieldStyles, 'h-8 w-14 rounded-control px-2 text-center text-small tabular-nums')}
    />
  )
}
