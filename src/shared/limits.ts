/**
 * The maximum lengths of texts that the server stores, in characters. Nobody types as much as `line` and `text` allow:
 * a longer text is most likely a file that was pasted by mistake.
 */
export const LIMITS = {
  /** A first or last name. */
  person: 150,
  /** The name of a space or page. */
  name: 1000,
  line: 10_000,
  text: 1_000_000,
} as const

/** Counts code points, as the server does, so that an emoji is one character. */
export const isTooLong = (text: string, limit = Infinity): boolean =>
  text.length > limit && Array.from(text).length > limit
