/*
 * Renders a switch with a label and a hint and keeps no state of its own: the caller passes
 * `checked` in and hears of a change through `onChange`.
 */
import { useId } from 'react'
import { Switch } from '@/components/ui/fields/Switch'
import { cx } from '@/lib/cx'

interface CopyOptionProps {
  label: string
  hint: string
  checked: boolean
  disabled: boolean
  onChange: (checked: boolean) => void
}

export function CopyOption({ label, hint, checked, disabled, onChange }: CopyOptionProps) {
  // Ties the label and the hint to the switch. Because the id is unique per instance, several
  // options can be on screen without sharing a hint.
  const id = useId()
  return (
    <div className="flex items-start gap-2.5">
      <Switch
        id={id}
        size="sm"
        className="mt-0.5"
        aria-describedby={`${id}-hint`}
        checked={checked}
        disabled={disabled}
        onCheckedChange={onChange}
      />
      <span className="min-w-0">
        {/* Only the label is dimmed. The hint explains why the option is disabled, so it stays readable. */}
        <label htmlFor={id} className={cx('block text-small', disabled && 'opacity-50')}>
          {label}
        </label>
        <span id={`${id}-hint`} className="block text-label text-muted-foreground">
          {hint}
        </span>
      </span>
    </div>
  )
}
