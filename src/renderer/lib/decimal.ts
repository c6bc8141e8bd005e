import { numberFormat } from './numberFormat'

/**
 * Writes a typed number with a decimal point. A comma groups digits if exactly three follow, as in "1,500" but not in
 * "0,125".
 */
export const withDecimalPoint = (text: string) =>
  text.replace(/(?<=[1-9][\d,]*),(?=\d{3}(?!\d))/g, '').replaceAll(',', '.')

/** Whether the system writes decimals with a comma, as in "12,50". */
export const usesDecimalComma = () => numberFormat(2).format(0).includes(',')

/** Spaces and apostrophes can only group digits. The point of "kr." belongs to the word before it. */
const NUMBER = /(?:(?<!\p{L})[.,])?\d+(?:[.,]\d+|[\s'’]\d{3}(?!\d))*[.,]?/gu
/** Digits may also be grouped in twos, as in India. */
const GROUPED = {
  ',': /^(?!0+,)\d{1,3}(?:,\d{2,3})*,\d{3}$/,
  '.': /^(?!0+\.)\d{1,3}(?:\.\d{2,3})*\.\d{3}$/,
}

/**
 * Finds the only number in a text, in any notation, and returns it with a decimal point and without groups. Returns
 * null if there is no number or more than one. `points`: whether a single point may group digits as well.
 */
export function plainNumber(text: string, points = usesDecimalComma()): string | null {
  const [found, ...others] = text.matchAll(NUMBER)
  const size = found && others.length === 0 ? sizeOf(found[0], points) : null
  return size && (/[-−]\P{L}*$/u.test(text.slice(0, found?.index)) ? `-${size}` : size)
}

function sizeOf(found: string, points: boolean): string | null {
  const number = found.replace(/[^\d.,]/g, '')
  const index = number.search(/[.,]\d*$/)
  if (index < 0) return number
  const [mark, other] = number[index] === ',' ? ([',', '.'] as const) : (['.', ','] as const)
  const whole = number.slice(0, index)
  const mayGroup = points || mark === ',' || whole.includes(mark)
  if (mayGroup && GROUPED[mark].test(number)) return number.replaceAll(mark, '')
  if (/[.,]/.test(whole) && !GROUPED[other].test(whole)) return null
  return `${whole.replaceAll(other, '')}.${number.slice(index + 1)}`
}
