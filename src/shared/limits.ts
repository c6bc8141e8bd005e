/**
 * How long the texts may be that the server keeps, in characters. No text that a person types comes near the longer
 * ones; one that does is a file pasted in the wrong place.
 */
export const LIMITS = {
  /** A first or last name. */
  person: 150,
  /** The name of a space or page. */
  name: 1000,
  line: 10_000,
  text: 1_000_000,
} as const

/** Counts as the server does, for which an emoji is one character. */
export const isTooLong = (text: string, limit = Infinity): boolean =>
  text.length > limit && Array.from(text).length > limit
