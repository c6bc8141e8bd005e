/**
 * A common font size for amounts that stand side by side: as large as the longest one allows in `width`, a CSS length.
 */
export const amountSize = (amounts: readonly string[], width: string) =>
  `clamp(var(--text-section), ${width} * ${1.95 / Math.max(...amounts.map(({ length }) => length))}, var(--text-amount))`
