interface Word {
  word: string
}

/** Words in a row that two texts share, by their places in both, with those before them. */
interface Run {
  start: number
  end: number
  /** How much further on they stand in the first text. */
  gone: number
  last: Run | undefined
}

/** Texts in which more words come and go are two different ones. */
const MOST = 1000

/**
 * The words that stay when one text becomes another, from their places in the first to those in the second, by the greedy
 * search of E. W. Myers: `ways` holds how far the texts can be followed with so many words gone or come, by how many more
 * have gone than come.
 */
export function sharedWords(before: readonly Word[], after: readonly Word[]): Map<number, number> {
  const ways = new Map<number, Pick<Run, 'end' | 'last'>>()
  for (let count = 0; count <= MOST; count++) {
    for (let gone = -count; gone <= count; gone += 2) {
      const [one, other] = [ways.get(gone - 1), ways.get(gone + 1)]
      const comes = other && (!one || one.end < other.end)
      let { end, last } = comes ? other : { end: one ? one.end + 1 : 0, last: one?.last }
      const start = end
      while (
        end < before.length &&
        end - gone < after.length &&
        before[end]?.word === after[end - gone]?.word
      )
        end++
      if (end > start) last = { start, end, gone, last }
      ways.set(gone, { end, last })
      if (end < before.length || end - gone < after.length) continue
      const shared = new Map<number, number>()
      for (; last; last = last.last)
        for (let place = last.start; place < last.end; place++) shared.set(place, place - last.gone)
      return shared
    }
  }
  return new Map()
}
