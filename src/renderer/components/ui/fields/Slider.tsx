import type { ComponentProps, CSSProperties } from 'react'
import { cx } from '@/lib/cx'

interface SliderProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type' | 'min'> {
  /** From 0 to `max`. */
  value: number
  max: number
  onChange: (value: number) => void
}

export function Slider({ value, max, onChange, className, ...props }: SliderProps) {
  return (
    <input
      {...props}
      type="range"
      min={0}
      max={max}
      value={value}
      onChange={({ target }) => onChange(target.valueAsNumber)}
      className={cx('slider min-w-0 focus-ring disabled:opacity-50', className)}
      style={{ '--filled': `${(value / max) * 100}%` } as CSSProperties}
    />
  )
}
