import { changeOf } from '@/lib/textChange'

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

/**
 * Carries what is being typed over to a text that somebody else has changed since: the words of both stay, unless they
 * are about the same letters.
 */
export function carryText(now: unknown, before: unknown, after: unknown): unknown {
  if (before === after) return now
  if (typeof now !== 'string' || typeof before !== 'string' || typeof after !== 'string') return after
  const [own, other] = [changeOf(before, after), changeOf(before, now)]
  // An earlier part of the same words may have arrived unheard.
  const isOwn = own.start === other.start && own.text.startsWith(other.text)
  if (other.text === '' || isOwn) return after
  if (own.start >= other.end)
    return now.slice(0, now.length - before.length + own.start) + own.text + before.slice(own.end)
  return own.end <= other.start ? before.slice(0, own.start) + own.text + now.slice(own.end) : after
}
