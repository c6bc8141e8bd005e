interface Word {
  word: string
}

/**
 * Consecutive words that two texts share. `start` and `end` are word indexes in the first text, `last` is the run before
 * this one.
 */
interface Run {
  start: number
  end: number
  /** The index of such a word in the first text, minus its index in the second. */
  offset: number
  last: Run | undefined
}

/** Texts that differ in more words than this count as entirely different. */
const MAX_CHANGES = 1000

/**
 * Finds the words that two texts share, and maps their indexes in the first text to those in the second. This is the
 * greedy diff algorithm of E. W. Myers. `furthest` holds how far into the first text one gets with `count` deleted or
 * added words. Its keys are the number of deleted words minus that of added ones.
 */
export function sharedWords(before: readonly Word[], after: readonly Word[]): Map<number, number> {
  const furthest = new Map<number, Pick<Run, 'end' | 'last'>>()
  for (let count = 0; count <= MAX_CHANGES; count++) {
    for (let offset = -count; offset <= count; offset += 2) {
      const [one, other] = [furthest.get(offset - 1), furthest.get(offset + 1)]
      const isAdded = other && (!one || one.end < other.end)
      let { end, last } = isAdded ? other : { end: one ? one.end + 1 : 0, last: one?.last }
      const start = end
      while (
        end < before.length &&
        end - offset < after.length &&
        before[end]?.word === after[end - offset]?.word
      )
        end++
      if (end > start) last = { start, end, offset, last }
      furthest.set(offset, { end, last })
      if (end < before.length || end - offset < after.length) continue
      const shared = new Map<number, number>()
      for (; last; last = last.last)
        for (let index = last.start; index < last.end; index++) shared.set(index, index - last.offset)
      return shared
    }
  }
  return new Map()
}
