import { useId } from 'react'
import { Switch } from '@/components/ui/switch'
import { cx } from '@/lib/cx'

interface CopyOptionProps {
  label: string
  hint: string
  checked: boolean
  disabled: boolean
  onChange: (checked: boolean) => void
}

export function CopyOption({ label, hint, checked, disabled, onChange }: CopyOptionProps) {
  const id = useId()
  return (
    <div className={cx('flex items-start gap-2.5', disabled && 'opacity-50')}>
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
        <label htmlFor={id} className="block text-small">
          {label}
        </label>
        <span id={`${id}-hint`} className="block text-label text-muted-foreground">
          {hint}
        </span>
      </span>
    </div>
  )
}
