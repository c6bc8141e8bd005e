import type { KeyboardEvent } from 'react'
import { iconColorStyle } from '@/components/ui/icons/PageIcon'
import { ICON_COLORS } from '@/lib/colors'
import { cx } from '@/lib/cx'

const COLORS = ICON_COLORS.flatMap(({ id, label }) => (id === null ? [] : [{ id, label }]))

const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }

interface ColorDotsProps {
  /** An icon colour, or null for none. */
  value: string | null
  onChange: (color: string | null) => void
}

/** A colour of its own for a trip; the chosen one is taken back by another click. */
export function ColorDots({ value, onChange }: ColorDotsProps) {
  const current = COLORS.findIndex(({ id }) => id === value)
  const step = (event: KeyboardEvent<HTMLElement>, place: number) => {
    const by = STEPS[event.key]
    if (!by) return
    event.preventDefault()
    const next = (place + by + COLORS.length) % COLORS.length
    event.currentTarget.parentElement?.querySelectorAll('button')[next]?.focus()
    onChange(COLORS[next]?.id ?? null)
  }
  return (
    <div role="radiogroup" aria-label="Trip colour" className="flex flex-wrap gap-2">
      {COLORS.map(({ id, label }, place) => (
        <button
          key={id}
          type="button"
          role="radio"
          aria-checked={place === current}
          aria-label={label}
          title={label}
          // One stop for Tab; the arrows go from colour to colour, as in every radio group.
          tabIndex={place === Math.max(current, 0) ? 0 : -1}
          onClick={() => onChange(place === current ? null : id)}
          onKeyDown={(event) => step(event, place)}
          className={cx(
            'size-4 rounded-pill focus-ring swatch transition-transform hover:scale-110',
            place === current && 'ring-2 ring-foreground ring-offset-2 ring-offset-card',
          )}
          style={{ background: iconColorStyle(id) }}
        />
      ))}
    </div>
  )
}
