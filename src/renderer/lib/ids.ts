/** `length` random digits of base 36, after an optional prefix: ids of rows that the server has not seen yet. */
export function randomId(prefix = '', length = 8): string {
  let digits = ''
  while (digits.length < length) digits += Math.random().toString(36).slice(2)
  return prefix + digits.slice(0, length)
}
