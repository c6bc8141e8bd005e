const clamp = (value: number, max: number) => Math.min(Math.max(value, 0), max)

export const clamp01 = (value: number) => clamp(value, 1)
export const clampPercent = (value: number) => clamp(Math.round(value), 100)
export const asPercent = (fraction: number | null | undefined) => clampPercent((fraction ?? 0) * 100)

/** What is typed into a percentage: a whole number up to 100, or nothing. */
export function sanitisePercent(text: string): string {
  const digits = text.replace(/\D/g, '')
  return digits && String(clampPercent(Number(digits)))
}
