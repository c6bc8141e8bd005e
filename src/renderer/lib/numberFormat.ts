const formats = new Map<number, Intl.NumberFormat>()

/** The system's number format with `digits` decimals. */
export function numberFormat(digits: number): Intl.NumberFormat {
  const known = formats.get(digits)
  if (known) return known
  const made = new Intl.NumberFormat(undefined, {
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  })
  formats.set(digits, made)
  return made
}
