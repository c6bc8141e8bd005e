/*
 * Draws a score from one to five as stars. Without a change handler the stars are one labelled
 * image; with one they are a radio group of buttons that share the same star drawing. The score
 * lives in the parent: a click or an arrow key only reports the wanted value, and the stars fill
 * once that value comes back as a prop.
 */
import { Star } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { cx } from '@/lib/cx'

const STARS = [1, 2, 3, 4, 5]

const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 }

interface RatingProps {
  /** 1 to 5, or null for none. */
  value: number | null
  /** Without it, the rating is read-only. */
  onChange?: ((value: number | null) => void) | undefined
  /** Of one star, in px. */
  size?: number | undefined
  className?: string | undefined
}

export function Rating({ value, onChange, size = 16, className }: RatingProps) {
  // Fills the stars up to the value, so 3 fills the first three and null fills none.
  const glyph = (star: number) => (
    <Star
      size={size}
      strokeWidth={1.75}
      className={cx(
        'block transition-colors',
        star <= (value ?? 0)
          ? 'fill-current text-warning'
          : 'text-muted-foreground/40 group-hover/rating:text-muted-foreground',
      )}
    />
  )
  if (!onChange) {
    return (
      <span
        role="img"
        aria-label={value === null ? 'Not rated' : `${value} out of 5`}
        className={cx('inline-flex gap-0.5', className)}
      >
        {STARS.map((star) => (
          <span key={star}>{glyph(star)}</span>
        ))}
      </span>
    )
  }

  const step = (event: KeyboardEvent<HTMLElement>, star: number) => {
    const by = STEPS[event.key]
    if (!by) return
    event.preventDefault()
    event.stopPropagation()
    // Counts from the focused star and stops at the ends, so ArrowRight on 5 stays at 5. Without a
    // rating, any of the four arrows gives 1.
    const next = value === null ? 1 : Math.min(Math.max(star + by, 1), STARS.length)
    // The buttons are in star order, so star 4 has index 3.
    event.currentTarget.parentElement?.querySelectorAll('button')[next - 1]?.focus()
    if (next !== value) onChange(next)
  }
  return (
    <span
      role="radiogroup"
      aria-label="Rating"
      className={cx('group/rating -mx-px inline-flex shrink-0', className)}
    >
      {STARS.map((star) => {
        const isCurrent = star === value
        return (
          <button
            key={star}
            type="button"
            role="radio"
            aria-checked={isCurrent}
            aria-label={isCurrent ? 'Clear the rating' : star === 1 ? '1 star' : `${star} stars`}
            title={isCurrent ? 'Click again to clear the rating' : `${star} of 5`}
            // Tab stops once at the stars, and the arrow keys move between them, as in every radio group.
            tabIndex={star === (value ?? 1) ? 0 : -1}
            onClick={(event) => {
              // The click would also select or open the row or card around the stars.
              event.stopPropagation()
              // Clicking the star that equals the value reports null. The arrow keys cannot clear,
              // since they stop at 1.
              onChange(isCurrent ? null : star)
            }}
            onKeyDown={(event) => step(event, star)}
            className="relative rounded-check px-px focus-ring transition-transform before:absolute before:inset-x-0 before:-inset-y-1.5 hover:scale-110"
          >
            {glyph(star)}
          </button>
        )
      })}
    </span>
  )
}
