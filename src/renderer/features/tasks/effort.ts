import { withDecimalPoint } from '@/lib/decimal'

/** The default length of a working day, for estimates such as "3d" or "1h 30m". Each page can set its own. */
export const HOURS_PER_DAY = 8

const minutesPerDay = (hours: number) => Math.min(Math.max(Math.round(hours) || HOURS_PER_DAY, 1), 24) * 60

export function formatEffort(minutes: number | null | undefined, hoursPerDay = HOURS_PER_DAY): string {
  if (minutes === null || minutes === undefined) return ''
  const day = minutesPerDay(hoursPerDay)
  const parts = [
    [Math.floor(minutes / day), 'd'],
    [Math.floor((minutes % day) / 60), 'h'],
    [(minutes % day) % 60, 'm'],
  ] as const
  return (
    parts
      .filter(([count]) => count > 0)
      .map(([count, unit]) => `${count}${unit}`)
      .join(' ') || '0m'
  )
}

/** Returns whole minutes, or null if the text contains no time. A plain number counts as minutes. */
export function parseEffort(text: string, hoursPerDay = HOURS_PER_DAY): number | null {
  // Reads "1h30" as "1h30m".
  const typed = withDecimalPoint(text.trim().toLowerCase()).replace(/h\s*\d+$/, '$&m')
  if (/^\d+$/.test(typed)) return Number(typed)
  const sizes: Record<string, number> = { d: minutesPerDay(hoursPerDay), h: 60, m: 1 }
  const parts = [...typed.matchAll(/(\d+(?:\.\d+)?)\s*([dhm])/g)]
  if (parts.length === 0) return null
  return Math.round(parts.reduce((sum, [, count, unit = '']) => sum + Number(count) * (sizes[unit] ?? 0), 0))
}
