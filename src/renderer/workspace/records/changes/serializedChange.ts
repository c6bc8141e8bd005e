import type { RecordRow, Turn } from '../types'
import type { ListEdit, RowChange } from './rowChange'

/** Rows that the change leaves alone only mark the places of the others, so just their ids are stored. */
interface SerializedList<Row> {
  kind: 'list'
  before: readonly (Row | string)[]
  after: readonly (Row | string)[]
  turn?: Turn | undefined
}

/** A change as it is stored for the next start, with the current ids of its rows. */
export type SerializedChange<Row> = Exclude<RowChange<Row>, ListEdit<Row>> | SerializedList<Row>

export function serializeChange<Row extends RecordRow>(
  change: RowChange<Row>,
  current: (id: string) => string,
): SerializedChange<Row> {
  const known = <Part extends { id: string }>(part: Part): Part => ({ ...part, id: current(part.id) })
  switch (change.kind) {
    case 'create':
    case 'move':
      return { ...change, row: known(change.row) }
    case 'edit':
    case 'remove':
    case 'add':
      return known(change)
    case 'list': {
      const [old, next] = [new Set(change.before), new Set(change.after)]
      const keep = (row: Row) => (old.has(row) && next.has(row) ? current(row.id) : known(row))
      const { turn } = change
      return { kind: 'list', before: change.before.map(keep), after: change.after.map(keep), turn }
    }
  }
}

/** Fields that every row may have, whatever its type. */
const MARKS: Readonly<Record<keyof RecordRow, true>> = {
  id: true,
  createdAt: true,
  isSample: true,
  isImported: true,
}

interface Fields<Row> {
  /** An empty row. */
  blank: Row
  /** What fields were called in earlier versions, with their present names. */
  oldNames?: Readonly<Record<string, keyof Row>> | undefined
}

/**
 * Reads a stored change, which another version may have written. Returns null when it has a field that this version
 * does not know.
 */
export function deserializeChange<Row extends RecordRow>(
  kept: SerializedChange<Row>,
  { blank, oldNames }: Fields<Row>,
): RowChange<Row> | null {
  const strange: string[] = []
  const fields = (part: Partial<Row>): Partial<Row> =>
    Object.fromEntries(
      Object.entries(part).map(([name, value]) => {
        const now = oldNames?.[name] ?? name
        if (!(now in blank || now in MARKS)) strange.push(name)
        return [now, value]
      }),
    ) as Partial<Row>
  const whole = (row: Row): Row => ({ ...blank, ...fields(row) })

  function read(): RowChange<Row> {
    switch (kept.kind) {
      case 'create':
        return { ...kept, row: whole(kept.row), first: kept.first && whole(kept.first) }
      case 'edit':
        return { ...kept, before: fields(kept.before), after: fields(kept.after) }
      case 'remove':
        return { ...kept, before: fields(kept.before) }
      case 'move':
        return { ...kept, row: whole(kept.row), copy: whole(kept.copy) }
      case 'add':
        return kept
      case 'list': {
        const still = new Map<string, Row>()
        const rowOf = (row: Row | string) => {
          if (typeof row !== 'string') return whole(row)
          const known = still.get(row) ?? { ...blank, id: row }
          still.set(row, known)
          return known
        }
        return { ...kept, before: kept.before.map(rowOf), after: kept.after.map(rowOf) }
      }
    }
  }
  const change = read()
  return strange.length > 0 ? null : change
}
