/** A link to something else, such as a "pageId", is nobody's words. */
const wordsIn = (value: unknown): string[] =>
  typeof value === 'string'
    ? [value]
    : Object.entries(value ?? {}).flatMap(([key, part]) => (key.endsWith('Id') ? [] : wordsIn(part)))

/** Whether a value has words that stood nowhere in it before. */
export function hasNewWords(before: unknown, after: unknown): boolean {
  const old = new Set(wordsIn(before))
  return wordsIn(after).some((words) => words !== '' && !old.has(words))
}
