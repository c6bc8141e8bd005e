const formats = new Map<number, Intl.NumberFormat>()

/** The system's number format with `digits` decimals. */
export function numberFormat(digits: number): Intl.NumberFormat {
  const cached = formats.get(digits)
  if (cached) return cached
  const created = new Intl.NumberFormat(undefined, {
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  })
  formats.set(digits, created)
  return created
}
