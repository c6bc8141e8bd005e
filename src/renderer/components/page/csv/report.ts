import { counted } from '@/lib/counted'

/**
 * Counts a cell that could not be read. `what` is the kind of its value, such as "date". Returns `fallback`, the value
 * to import instead.
 */
export type NoteUnreadable = <Fallback>(what: string, fallback?: Fallback) => Fallback | undefined

const list = new Intl.ListFormat('en-GB')

/** "2 statuses" */
const several = (count: number, what: string) =>
  counted(count, count === 1 ? what : what.replace(/y$/, 'ie').replace(/s$/, 'se'))

/** Collects what could not be imported from a file. */
export function createReport() {
  const unreadable = new Map<string, number>()
  const noteUnreadable: NoteUnreadable = (what, fallback) => {
    unreadable.set(what, (unreadable.get(what) ?? 0) + 1)
    return fallback
  }
  return {
    noteUnreadable,
    /** Returns whole sentences for the user; none if everything was imported. */
    sentences: (unread: readonly string[]): string[] => {
      const cells = [...unreadable].map(([what, count]) => several(count, what))
      return [
        ...(cells.length > 0 ? [`${list.format(cells)} could not be read.`] : []),
        ...(unread.length > 0 ? [`Not read: ${unread.join(', ')}.`] : []),
      ]
    },
  }
}
