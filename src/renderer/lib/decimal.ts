import { numberFormat } from './numberFormat'

/** A typed number with a point: a comma is a decimal mark unless three digits follow it, as in "1,500" but not "0,125". */
export const withPoint = (text: string) =>
  text.replace(/(?<=[1-9][\d,]*),(?=\d{3}(?!\d))/g, '').replaceAll(',', '.')

/** Whether the system writes "12,50". */
export const writesComma = () => numberFormat(2).format(0).includes(',')

/** Spaces and apostrophes can only group digits. The point of "kr." belongs to the word before it. */
const NUMBER = /(?:(?<!\p{L})[.,])?\d+(?:[.,]\d+|[\s'’]\d{3}(?!\d))*[.,]?/gu
/** India groups in twos. */
const GROUPED = {
  ',': /^(?!0+,)\d{1,3}(?:,\d{2,3})*,\d{3}$/,
  '.': /^(?!0+\.)\d{1,3}(?:\.\d{2,3})*\.\d{3}$/,
}

/**
 * The one number in a text, whoever wrote it, with a point and without groups; null when there is none or more than one.
 * `points`: a single point may group digits, too.
 */
export function plainNumber(text: string, points = writesComma()): string | null {
  const [found, ...others] = text.matchAll(NUMBER)
  const size = found && others.length === 0 ? sizeOf(found[0], points) : null
  return size && (/[-−]\P{L}*$/u.test(text.slice(0, found?.index)) ? `-${size}` : size)
}

function sizeOf(found: string, points: boolean): string | null {
  const number = found.replace(/[^\d.,]/g, '')
  const place = number.search(/[.,]\d*$/)
  if (place < 0) return number
  const [mark, other] = number[place] === ',' ? ([',', '.'] as const) : (['.', ','] as const)
  const whole = number.slice(0, place)
  const mayGroup = points || mark === ',' || whole.includes(mark)
  if (mayGroup && GROUPED[mark].test(number)) return number.replaceAll(mark, '')
  if (/[.,]/.test(whole) && !GROUPED[other].test(whole)) return null
  return `${whole.replaceAll(other, '')}.${number.slice(place + 1)}`
}
