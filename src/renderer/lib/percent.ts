const clamp = (value: number, max: number) => Math.min(Math.max(value, 0), max)

export const clamp01 = (value: number) => clamp(value, 1)
export const clampPercent = (value: number) => clamp(Math.round(value), 100)
export const asPercent = (fraction: number | null | undefined) => clampPercent((fraction ?? 0) * 100)

/** Converts a typed percentage to a number from 0 to 1. Returns null for an empty text and for 0. */
export function parsePercent(percent: string | number): number | null {
  const value = Number(percent)
  return Number.isFinite(value) && value > 0 ? clampPercent(value) / 100 : null
}

/** Reduces the text of a percentage field to a whole number up to 100, or to an empty text. */
export function sanitisePercent(text: string): string {
  const digits = text.replace(/\D/g, '')
  return digits && String(clampPercent(Number(digits)))
}
