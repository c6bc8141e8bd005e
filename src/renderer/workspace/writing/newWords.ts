/** All texts inside a value, except for ids, such as a "pageId". */
const wordsIn = (value: unknown): string[] =>
  typeof value === 'string'
    ? [value]
    : Object.entries(value ?? {}).flatMap(([key, part]) => (key.endsWith('Id') ? [] : wordsIn(part)))

/** Whether a value contains a text that was not in it before, not even in another place. */
export function hasNewWords(before: unknown, after: unknown): boolean {
  const old = new Set(wordsIn(before))
  return wordsIn(after).some((words) => words !== '' && !old.has(words))
}
