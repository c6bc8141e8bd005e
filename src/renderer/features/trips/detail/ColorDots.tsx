/*
 * Offers the icon colours as a group of radio buttons, of which just one is in the tab order,
 * while `chooseByArrows` handles the keys within the group. The component keeps no state: a choice
 * goes to `onChange` and comes back as `value`.
 */
import { iconColorStyle } from '@/components/ui/icons/PageIcon'
import { chooseByArrows } from '@/components/ui/chooseByArrows'
import { ICON_COLORS } from '@/lib/colors'
import { cx } from '@/lib/cx'

/**
 * Leaves out the entry without an id. The arrow keys and `current` both count in this list, not in
 * `ICON_COLORS`.
 */
const COLORS = ICON_COLORS.flatMap(({ id, label }) => (id === null ? [] : [{ id, label }]))

interface ColorDotsProps {
  /** An icon colour, or null for none. */
  value: string | null
  onChange: (color: string | null) => void
}

/** Picks the colour of a trip. Another click on the chosen colour removes it. */
export function ColorDots({ value, onChange }: ColorDotsProps) {
  // -1 if no colour is set or the value is not in the list. No dot is checked then, and the first
  // one takes the tab stop.
  const current = COLORS.findIndex(({ id }) => id === value)
  return (
    <div
      role="radiogroup"
      aria-label="Trip colour"
      onKeyDown={(event) => chooseByArrows(event, (index) => onChange(COLORS[index]?.id ?? null))}
      className="flex flex-wrap gap-2"
    >
      {COLORS.map(({ id, label }, index) => (
        <button
          key={id}
          type="button"
          role="radio"
          aria-checked={index === current}
          aria-label={label}
          title={label}
          tabIndex={index === Math.max(current, 0) ? 0 : -1}
          onClick={() => onChange(index === current ? null : id)}
          className={cx(
            'swatch size-4 rounded-pill focus-ring transition-transform hover:scale-110',
            index === current && 'ring-2 ring-foreground ring-offset-2 ring-offset-card',
          )}
          style={{ background: iconColorStyle(id) }}
        />
      ))}
    </div>
  )
}
