/** A link to something else, such as a "pageId", is nobody's words. */
const wordsIn = (value: unknown): string[] =>
  typeof value === 'string'
    ? [value]
    : Object.entries(value ?? {}).flatMap(([key, part]) => (key.endsWith('Id') ? [] : wordsIn(part)))

/** Whether a change has written something, rather than only ticked, moved or removed. */
export function hasNewWords(before: unknown, after: unknown): boolean {
  const old = new Set(wordsIn(before))
  return wordsIn(after).some((words) => words !== '' && !old.has(words))
}
