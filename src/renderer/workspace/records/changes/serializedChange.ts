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
  const withCurrentId = <Part extends { id: string }>(part: Part): Part => ({ ...part, id: current(part.id) })
  switch (change.kind) {
    case 'create':
    case 'move':
      return { ...change, row: withCurrentId(change.row) }
    case 'edit':
    case 'remove':
    case 'add':
      return withCurrentId(change)
    case 'list': {
      const [old, next] = [new Set(change.before), new Set(change.after)]
      const serializeRow = (row: Row) =>
        old.has(row) && next.has(row) ? current(row.id) : withCurrentId(row)
      const { turn } = change
      return {
        kind: 'list',
        before: change.before.map(serializeRow),
        after: change.after.map(serializeRow),
        turn,
      }
    }
  }
}

/** Fields that every row may have, whatever its type. */
const COMMON_FIELDS: Readonly<Record<keyof RecordRow, true>> = {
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
  serialized: SerializedChange<Row>,
  { blank, oldNames }: Fields<Row>,
): RowChange<Row> | null {
  const unknownFields: string[] = []
  const fields = (part: Partial<Row>): Partial<Row> =>
    Object.fromEntries(
      Object.entries(part).map(([name, value]) => {
        const now = oldNames?.[name] ?? name
        if (!(now in blank || now in COMMON_FIELDS)) unknownFields.push(name)
        return [now, value]
      }),
    ) as Partial<Row>
  const whole = (row: Row): Row => ({ ...blank, ...fields(row) })

  function read(): RowChange<Row> {
    switch (serialized.kind) {
      case 'create':
        return {
          ...serialized,
          row: whole(serialized.row),
          first: serialized.first && whole(serialized.first),
        }
      case 'edit':
        return {
          ...serialized,
          before: fields(serialized.before),
          after: fields(serialized.after),
          replaced: serialized.replaced && fields(serialized.replaced),
        }
      case 'remove':
        return { ...serialized, before: fields(serialized.before) }
      case 'move':
        return { ...serialized, row: whole(serialized.row), copy: whole(serialized.copy) }
      case 'add':
        return serialized
      case 'list': {
        const unchanged = new Map<string, Row>()
        const rowOf = (row: Row | string) => {
          if (typeof row !== 'string') return whole(row)
          const known = unchanged.get(row) ?? { ...blank, id: row }
          unchanged.set(row, known)
          return known
        }
        return { ...serialized, before: serialized.before.map(rowOf), after: serialized.after.map(rowOf) }
      }
    }
  }
  const change = read()
  return unknownFields.length > 0 ? null : change
}
