/*
 * Draws a user's avatar, either a pattern or an initial, and a radio group for choosing one. The
 * drawings are built once when the module loads and are looked up by id. The chooser renders its
 * buttons from the same list, reports the chosen id to its caller and keeps no state, so a new
 * choice shows once the caller passes it back as `value`.
 */
import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'
import { chooseByArrows } from './chooseByArrows'

interface AvatarPattern {
  id: string
  label: string
  background: string
  /** SVG content for a viewBox of 40 by 40, in `currentColor`. */
  drawing: ReactNode
}

const range = (count: number) => Array.from({ length: count }, (_, index) => index)

/**
 * The middle row is shifted by 6, half the spacing: its centres are at 11, 23 and 35, those of the
 * other rows at 5, 17 and 29.
 */
const dots = range(3).flatMap((row) =>
  range(3).map((column) => (
    <circle key={`${row}${column}`} cx={5 + 12 * column + (row === 1 ? 6 : 0)} cy={8 + 12 * row} r={3.2} />
  )),
)

/** The stripes are 12 apart, which is 17 along the edge. */
const stripes = (
  <path
    stroke="currentColor"
    strokeWidth={4.5}
    d={range(5)
      .map((at) => `M${at * 17 - 44} 50l60-60`)
      .join('')}
  />
)

const rings = (
  <g fill="none" stroke="currentColor" strokeWidth={3}>
    {[16, 10, 4].map((radius) => (
      <circle key={radius} cx={20} cy={20} r={radius} />
    ))}
  </g>
)

/**
 * A 4 by 4 board with cells of 10. A cell is drawn if its column and row add up to an even number:
 * cell 5 is column 1, row 1 and is drawn, cell 6 is column 2, row 1 and is not.
 */
const checks = (
  <path
    opacity={0.7}
    d={range(16)
      .map((cell) => [cell % 4, Math.floor(cell / 4)] as const)
      .filter(([column, row]) => (column + row) % 2 === 0)
      .map(([column, row]) => `M${column * 10} ${row * 10}h10v10h-10z`)
      .join('')}
  />
)

/**
 * Each line starts at -5 and has five arcs of 10, so it ends at 45 and runs past both edges of the
 * box.
 */
const waves = (
  <path
    fill="none"
    stroke="currentColor"
    strokeWidth={3}
    d={range(4)
      .map((at) => `M-5 ${5 + 10 * at}q5-5 10 0t10 0t10 0t10 0t10 0`)
      .join('')}
  />
)

const peaks = (
  <>
    <path d="M3 32 12.5 17 22 32z" />
    <path opacity={0.75} d="M12 32 24.5 11 37 32z" />
    <circle cx={31.5} cy={9.5} r={4} />
  </>
)

const AVATAR_PATTERNS: readonly AvatarPattern[] = [
  { id: 'dots', label: 'Dots', background: 'var(--icon-teal)', drawing: dots },
  { id: 'stripes', label: 'Stripes', background: 'var(--icon-violet)', drawing: stripes },
  { id: 'rings', label: 'Rings', background: 'var(--icon-orange)', drawing: rings },
  { id: 'checks', label: 'Checks', background: 'var(--icon-blue)', drawing: checks },
  { id: 'waves', label: 'Waves', background: 'var(--icon-green)', drawing: waves },
  { id: 'peaks', label: 'Peaks', background: 'var(--icon-pink)', drawing: peaks },
]

/**
 * An unknown id gives null like a missing one, so callers fall back to the initial.
 */
function avatarPattern(id: string | null | undefined): AvatarPattern | null {
  return AVATAR_PATTERNS.find((pattern) => pattern.id === id) ?? null
}

interface UserAvatarProps {
  avatar: string | null | undefined
  /** One character, for an avatar without a pattern. */
  initial: string
  className?: string | undefined
  textClassName?: string | undefined
}

export function UserAvatar({ avatar, initial, className, textClassName }: UserAvatarProps) {
  const pattern = avatarPattern(avatar)
  return (
    <span
      aria-hidden
      className={cx('grid shrink-0 place-items-center overflow-hidden rounded-pill bg-primary', className)}
      style={pattern ? { background: pattern.background } : undefined}
    >
      {pattern ? (
        <svg viewBox="0 0 40 40" fill="currentColor" className="size-full text-background">
          {pattern.drawing}
        </svg>
      ) : (
        <span className={cx('font-medium text-primary-foreground', textClassName)}>{initial}</span>
      )}
    </span>
  )
}

/**
 * The null id stands for the initial. The arrow keys report the index of a button, so the buttons
 * must be rendered in the order of this list.
 */
const CHOICES = [{ id: null, label: 'Your initial' }, ...AVATAR_PATTERNS]

interface AvatarChooserProps {
  value: string | null | undefined
  initial: string
  onChange: (id: string | null) => void
}

export function AvatarChooser({ value, initial, onChange }: AvatarChooserProps) {
  // The id goes through the lookup so that an unknown one counts as null. Otherwise no radio would
  // be checked, and none would have the tab index 0 that lets Tab reach the group.
  const current = avatarPattern(value)?.id ?? null
  return (
    <div
      role="radiogroup"
      aria-label="Avatar"
      onKeyDown={(event) => chooseByArrows(event, (index) => onChange(CHOICES[index]?.id ?? null))}
      className="flex flex-wrap gap-3"
    >
      {CHOICES.map(({ id, label }) => (
        <button
          key={label}
          type="button"
          role="radio"
          aria-checked={id === current}
          aria-label={label}
          title={label}
          tabIndex={id === current ? 0 : -1}
          onClick={() => onChange(id)}
          className={cx(
            'swatch rounded-pill focus-ring transition-transform hover:scale-105',
            id === current && 'outline-primary focus-visible:ring-2 focus-visible:ring-foreground',
          )}
        >
          <UserAvatar avatar={id} initial={initial} className="size-10" textClassName="text-small" />
        </button>
      ))}
    </div>
  )
}
