const clamp = (value: number, max: number) => Math.min(Math.max(value, 0), max)

export const clamp01 = (value: number) => clamp(value, 1)
export const clampPercent = (value: number) => clamp(Math.round(value), 100)
export const asPercent = (fraction: number | null | undefined) => clampPercent((fraction ?? 0) * 100)

/** A typed percentage as a share of 1; nothing and 0 stand for none. */
export function typedShare(percent: string | number): number | null {
  const value = Number(percent)
  return Number.isFinite(value) && value > 0 ? clampPercent(value) / 100 : null
}

/** What is typed into a percentage: a whole number up to 100, or nothing. */
export function sanitisePercent(text: string): string {
  const digits = text.replace(/\D/g, '')
  return digits && String(clampPercent(Number(digits)))
}
