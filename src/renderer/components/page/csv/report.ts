import { counted } from '@/lib/counted'

/** Counts a cell that could not be read, by what it should hold: "date". Answers what is kept in its place. */
export type Miss = <Kept>(what: string, kept?: Kept) => Kept | undefined

const list = new Intl.ListFormat('en-GB')

/** "2 statuses" */
const several = (count: number, what: string) =>
  counted(count, count === 1 ? what : what.replace(/y$/, 'ie').replace(/s$/, 'se'))

/** What a file holds that its page does not take. */
export function createReport() {
  const missed = new Map<string, number>()
  const miss: Miss = (what, kept) => {
    missed.set(what, (missed.get(what) ?? 0) + 1)
    return kept
  }
  return {
    miss,
    /** Whole sentences; none when nothing was left out. */
    sentences: (unread: readonly string[]): string[] => {
      const cells = [...missed].map(([what, count]) => several(count, what))
      return [
        ...(cells.length > 0 ? [`${list.format(cells)} could not be read.`] : []),
        ...(unread.length > 0 ? [`Not read: ${unread.join(', ')}.`] : []),
      ]
    },
  }
}
