/** The letters from `start` to `end` gave way to `text`. */
interface TextChange {
  start: number
  end: number
  text: string
}

/** Emoji are written as two letters, which must not part. */
const isFirstHalf = (letter = '') => letter >= '\uD800' && letter <= '\uDBFF'

/** The shortest single change that makes one text of the other. */
export function changeOf(before: string, after: string): TextChange {
  const most = Math.min(before.length, after.length)
  let start = 0
  while (start < most && before[start] === after[start]) start++
  if (isFirstHalf(before[start - 1])) start--
  let same = 0
  while (same < most - start && before.at(-1 - same) === after.at(-1 - same)) same++
  if (isFirstHalf(before.at(-1 - same))) same--
  return { start, end: before.length - same, text: after.slice(start, after.length - same) }
}
