import { joinList, splitList } from './cells'
import type { CellKind } from './kinds'

interface Items<Item> {
  /** What one item is called, for the report. */
  what: string
  write: (item: Item) => string
  /** Takes all items of the column, and returns a function that reads one of them, or null if it is not valid. */
  reader: (parts: readonly string[]) => (part: string) => Item | null
  /** An item with the same name as a stored one is the same item. */
  name?: ((item: Item) => string) | undefined
  /** Fields that no file contains: they are taken from the stored item. */
  own?: readonly (keyof Item)[] | undefined
  /** By default, items are separated by semicolons or line breaks. */
  separator?: string | undefined
}

/** A list in one cell. */
export function items<Item>({
  what,
  write,
  reader,
  name,
  own = [],
  separator,
}: Items<Item>): CellKind<Item[]> {
  const split = (cell: string) =>
    separator ? cell.split(separator).flatMap((part) => part.trim() || []) : splitList(cell)
  return {
    write: (list) =>
      separator ? list.map(write).filter(Boolean).join(separator) : joinList(list.map(write)),
    read(cells, noteUnreadable) {
      const read = reader(cells.flatMap(split))
      return (cell) => {
        const parts = split(cell)
        const list = parts.flatMap((part) => read(part) ?? noteUnreadable(what, []) ?? [])
        return parts.length > 0 && list.length === 0 ? undefined : list
      }
    },
    merge(list, known) {
      const remaining = [...known]
      return list.map((item) => {
        const index = name ? remaining.findIndex((other) => name(other) === name(item)) : -1
        const [same] = index < 0 ? [] : remaining.splice(index, 1)
        return same ? { ...item, ...Object.fromEntries(own.map((key) => [key, same[key]])) } : item
      })
    },
  }
}
