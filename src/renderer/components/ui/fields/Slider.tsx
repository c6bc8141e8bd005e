/*
 * Wraps a native range input so that the parent receives a number instead of an event. The filled
 * share goes to the stylesheet as a percentage: 30 between 20 and 60 gives 25%.
 */
import type { ComponentProps, CSSProperties } from 'react'
import { cx } from '@/lib/cx'

interface SliderProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: number
  min?: number | undefined
  max: number
  onChange: (value: number) => void
}

export function Slider({ value, min = 0, max, onChange, className, ...props }: SliderProps) {
  return (
    <input
      {...props}
      type="range"
      min={min}
      max={max}
      value={value}
      onChange={({ target }) => onChange(target.valueAsNumber)}
      className={cx('slider min-w-0 focus-ring disabled:opacity-50', className)}
      style={{ '--filled': `${((value - min) / (max - min)) * 100}%` } as CSSProperties}
    />
  )
}
