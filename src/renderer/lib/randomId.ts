/**
 * Returns `length` random base-36 digits after an optional prefix, such as for the id of a row that the server does not
 * know yet.
 */
export function randomId(prefix = '', length = 8): string {
  let digits = ''
  while (digits.length < length) digits += Math.random().toString(36).slice(2)
  return prefix + digits.slice(0, length)
}
