/** Replaces the characters from `start` to `end` with `text`. */
interface TextChange {
  start: number
  end: number
  text: string
}

/** An emoji consists of two UTF-16 characters, which must not be separated. */
const isFirstHalf = (letter = '') => letter >= '\uD800' && letter <= '\uDBFF'

/** Returns the shortest single replacement that turns `before` into `after`. */
export function findTextChange(before: string, after: string): TextChange {
  const shorterLength = Math.min(before.length, after.length)
  let start = 0
  while (start < shorterLength && before[start] === after[start]) start++
  if (isFirstHalf(before[start - 1])) start--
  let same = 0
  while (same < shorterLength - start && before.at(-1 - same) === after.at(-1 - same)) same++
  if (isFirstHalf(before.at(-1 - same))) same--
  return { start, end: before.length - same, text: after.slice(start, after.length - same) }
}
