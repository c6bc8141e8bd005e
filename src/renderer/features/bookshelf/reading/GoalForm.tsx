/*
 * Edits a reading goal, new or existing, as a local draft that reaches the caller through onSave.
 * The name, unit and period live in one draft object, while the target is kept apart as text.
 * Submitting joins the two again, and cancelling just calls the caller, so closing the form is up
 * to it.
 */
import { Trash2 } from 'lucide-react'
import { useId, useState } from 'react'
import { PillChoice } from '@/components/page/settings/settingsParts'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { IconButton } from '@/components/ui/IconButton'
import { AmountInput } from './AmountInput'
import type { ReadingGoal } from '../settings'
import { GOAL_PERIODS, GOAL_UNITS } from './measureGoal'

interface GoalFormProps {
  goal: ReadingGoal
  onSave: (goal: ReadingGoal) => void
  onCancel: () => void
  /** Undefined for a new goal. */
  onDelete?: (() => void) | undefined
}

export function GoalForm({ goal, onSave, onCancel, onDelete }: GoalFormProps) {
  // Read from the prop on the first render only. To show another goal, the caller has to mount the
  // form anew, for example with a different key.
  const [draft, setDraft] = useState(goal)
  // Kept as text so that the field can be empty while the user types; a number would turn that
  // into 0.
  const [target, setTarget] = useState(String(goal.target))
  const ids = { label: useId(), target: useId() }
  const change = (fields: Partial<ReadingGoal>) => setDraft((now) => ({ ...now, ...fields }))
  const label = draft.label.trim()
  // Number('') is 0, so an empty target is as invalid as "0". A name made of spaces is trimmed to
  // nothing and fails too.
  const isValid = label !== '' && Number(target) > 0
  const caption = 'mb-1 block text-label text-muted-foreground'
  return (
    <form
      className="flex flex-col gap-3"
      onSubmit={(event) => {
        event.preventDefault()
        // The draft is spread first, so fields that this form does not edit are kept, and the
        // trimmed label and numeric target replace the raw ones. Rounding matters for a stored
        // fraction that was not retyped: 12.6 is saved as 13.
        if (isValid) onSave({ ...draft, label, target: Math.round(Number(target)) })
      }}
    >
      <div>
        <label htmlFor={ids.label} className={caption}>
          Goal
        </label>
        <Input
          id={ids.label}
          autoFocus
          aria-label="Goal name"
          placeholder="Twelve books this year"
          value={draft.label}
          onChange={(event) => change({ label: event.target.value })}
        />
      </div>
      <div>
        <label htmlFor={ids.target} className={caption}>
          Count
        </label>
        <AmountInput id={ids.target} aria-label="Target" value={target} onChange={setTarget} />
        <PillChoice
          aria-label="Unit"
          options={GOAL_UNITS}
          value={draft.unit}
          onChange={(unit) => change({ unit })}
          className="mt-2.5 justify-start gap-1.5"
        />
        <p className="mt-1.5 text-label text-muted-foreground">
          {draft.unit === 'books'
            ? 'Counts books you finish, by the date you finished them.'
            : `Counts logged reading, on books measured in ${draft.unit}.`}
        </p>
      </div>
      <div>
        <span className={caption}>Over</span>
        <PillChoice
          aria-label="Over"
          options={GOAL_PERIODS}
          value={draft.period}
          onChange={(period) => change({ period })}
          className="justify-start gap-1.5 py-0.5"
        />
      </div>
      <div className="flex items-center gap-2 pt-1">
        <Button type="submit" size="sm" disabled={!isValid}>
          Save
        </Button>
        <Button variant="secondary" size="sm" onClick={onCancel}>
          Cancel
        </Button>
        {onDelete && (
          <IconButton size="sm" danger label="Delete this goal" onClick={onDelete} className="ml-auto">
            <Trash2 className="size-4" />
          </IconButton>
        )}
      </div>
    </form>
  )
}
