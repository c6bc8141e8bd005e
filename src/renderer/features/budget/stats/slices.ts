import type { Minor } from '@/lib/money'
import type { CategoryStat } from './statistics'

const MAX_SLICES = 6

interface Slice {
  key: string
  label: string
  color: string | undefined
  spent: Minor
  /** From 0 to 1. */
  share: number
  /** Angles in radians; the first slice begins at twelve o'clock. */
  from: number
  to: number
}

/**
 * Returns the slices of a pie chart, the biggest first. If there are too many categories, the smallest share a slice.
 */
export function pieSlices(categories: readonly CategoryStat[], total: Minor): Slice[] {
  const spent = categories.filter((category) => category.spent > 0)
  const few = spent.length <= MAX_SLICES
  const rest = few ? [] : spent.slice(MAX_SLICES - 1)
  const parts = (few ? spent : spent.slice(0, MAX_SLICES - 1)).map(({ id, ...part }) => ({
    ...part,
    key: `category:${id}`,
  }))
  if (rest.length > 0)
    parts.push({
      key: 'rest',
      label: `${rest.length} smaller`,
      // No category can have this colour, and grey stands for expenses without a category.
      color: 'brown',
      spent: rest.reduce((sum, part) => sum + part.spent, 0),
      delta: 0,
    })
  let angle = -Math.PI / 2
  return parts.map(({ key, label, color, spent: sum }) => {
    const share = sum / total
    const from = angle
    angle += share * 2 * Math.PI
    return { key, label, color, spent: sum, share, from, to: angle }
  })
}

const at = (cx: number, cy: number, r: number, angle: number) =>
  `${cx + r * Math.cos(angle)} ${cy + r * Math.sin(angle)}`

export function arcPath(cx: number, cy: number, r: number, from: number, to: number): string {
  const large = to - from > Math.PI ? 1 : 0
  return `M${cx} ${cy}L${at(cx, cy, r, from)}A${r} ${r} 0 ${large} 1 ${at(cx, cy, r, to)}Z`
}
