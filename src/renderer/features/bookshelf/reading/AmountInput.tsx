import type { ComponentProps } from 'react'
import { Input } from '@/components/ui/fields/Input'
import { cx } from '@/lib/cx'
import { sanitiseAmount } from '../model'

interface AmountInputProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange'> {
  /** The typed digits, or an empty text. */
  value: string
  onChange: (digits: string) => void
  /** Shown after the amount, such as "pp". */
  suffix?: string | undefined
}

/** A whole number of pages, minutes or books. */
export function AmountInput({ value, onChange, suffix, className, ...props }: AmountInputProps) {
  return (
    <span className={cx('relative block min-w-0', className)}>
      <Input
        {...props}
        inputMode="numeric"
        autoComplete="off"
        value={value}
        onChange={({ target }) => onChange(sanitiseAmount(target.value))}
        className={cx('tabular-nums', suffix && 'pr-11')}
      />
      {suffix && (
        <span
          aria-hidden
          className="pointer-events-none absolute inset-y-0 right-3 flex items-center text-small text-muted-foreground"
        >
          {suffix}
        </span>
      )}
    </span>
  )
}
