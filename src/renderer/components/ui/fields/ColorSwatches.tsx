/*
 * Offers the icon colours as a row of buttons, either in place or inside a popover. The caller
 * holds the chosen id: a click passes an id, or null for no colour, to `onChange`, and the ring
 * moves once `value` changes.
 */
import type { ReactElement } from 'react'
import { iconColorStyle } from '@/components/ui/icons/PageIcon'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { ICON_COLORS } from '@/lib/colors'
import { cx } from '@/lib/cx'

/** The colour for a row, or `fallback` if the row has none of its own. */
export const accentColor = (id: string | null | undefined, fallback = 'var(--info)'): string =>
  iconColorStyle(id) ?? fallback

interface ColorSwatchesProps {
  /** An icon colour, or null for none. */
  value: string | null
  onChange: (id: string | null) => void
  className?: string | undefined
}

/**
 * The swatches are keyed by label because the id can be null. A null swatch has a dashed border
 * while it is not chosen.
 */
export function ColorSwatches({ value, onChange, className }: ColorSwatchesProps) {
  return (
    <div className={cx('flex flex-wrap gap-2', className)}>
      {ICON_COLORS.map(({ id, label }) => (
        <button
          key={label}
          type="button"
          aria-label={label}
          aria-pressed={id === value}
          title={id === null ? 'Default — no colour of its own' : label}
          onClick={() => onChange(id)}
          className={cx(
            'swatch size-5 rounded-pill border focus-ring transition-colors',
            id === value
              ? 'border-primary ring-2 ring-primary ring-offset-2 ring-offset-card'
              : 'border-transparent hover:border-foreground/60',
            id === null && id !== value && 'border-dashed border-control',
          )}
          style={{ background: iconColorStyle(id) }}
        />
      ))}
    </div>
  )
}

interface ColorPickerPopoverProps extends ColorSwatchesProps {
  /** A single element, which opens the popover. */
  trigger: ReactElement
}

/**
 * Clicks in the panel are stopped there, so that they do not also trigger a click handler on a
 * parent such as a row. The fixed `className` comes after the spread and therefore replaces one
 * given by the caller.
 */
export function ColorPickerPopover({ trigger, ...swatches }: ColorPickerPopoverProps) {
  return (
    <Popover>
      <PopoverTrigger asChild>{trigger}</PopoverTrigger>
      <PopoverContent align="end" className="w-max p-2" onClick={(event) => event.stopPropagation()}>
        <ColorSwatches {...swatches} className="flex-nowrap" />
      </PopoverContent>
    </Popover>
  )
}
