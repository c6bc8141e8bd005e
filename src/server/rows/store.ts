import { UNDO_TIME } from '../../shared/undoTime.ts'
import type { Database } from '../store/database.ts'
import { newId } from '../store/ids.ts'
import type { Links, NewRow, Row, RowType } from './type.ts'

export interface StoredRow {
  id: string
  account_id: string
  page_id: string
  position: number
  body: string
  next_id: string | null
  done_at: string | null
  deleted_at: number | null
  moved_to: string | null
  /** What finishing the task has changed in its goal, as JSON. */
  advance: string | null
  row: Row
}

const COLUMNS = 'id, account_id, page_id, position, body, next_id, done_at, deleted_at, moved_to, advance'

/** What can be read of a row without its body, which may be large. */
type RowHead = Pick<StoredRow, 'id' | 'page_id'> & { created_at: string; is_deleted: number }

export type RowStore = ReturnType<typeof createRowStore>

const nonEmpty = (value: unknown) => (typeof value === 'string' && value !== '' ? value : null)

function linksOf(type: RowType, row: Row) {
  const { goal, event, calendar_page }: Links = type.links?.(row) ?? {}
  return [nonEmpty(goal), nonEmpty(event), nonEmpty(calendar_page)]
}

const doneAt = (row: Row) => nonEmpty(row.completed_at)

/**
 * Reads and writes the table with the rows of all page types. Methods that write run inside the caller's transaction.
 */
export function createRowStore(db: Database) {
  const parsed = (found: unknown) => {
    const stored = found as Omit<StoredRow, 'row'>
    return { ...stored, row: JSON.parse(stored.body) as Row }
  }

  const find = db.prepare(
    `SELECT ${COLUMNS} FROM page_rows WHERE id = ? AND account_id = ? AND type = ? AND (deleted_at IS NULL OR ?)`,
  )
  // SQLite reads the whole body to get the value of a column after it, but not to see in `iif` whether there is one.
  const findHead = db.prepare(
    `SELECT id, page_id, created_at, iif(deleted_at IS NULL, 0, 1) AS is_deleted FROM page_rows
     WHERE id = ? AND account_id = ? AND type = ?`,
  )
  const movedTo = db.prepare('SELECT moved_to FROM page_rows WHERE id = ?').pluck()
  const ofPage = db.prepare(
    `SELECT ${COLUMNS} FROM page_rows
     WHERE page_id = ? AND type = ? AND (deleted_at IS NULL OR created_at IN (SELECT value FROM json_each(?)))
     ORDER BY deleted_at IS NOT NULL, deleted_at DESC, position`,
  )
  const placesOf = db.prepare(
    `SELECT id, position, NULL AS deleted_at FROM page_rows
     WHERE page_id = ? AND type = ? AND deleted_at IS NULL ORDER BY position`,
  )
  const deletedOf = db.prepare(
    `SELECT ${COLUMNS} FROM page_rows
     WHERE page_id = ? AND type = ? AND deleted_at IS NOT NULL AND created_at IN (SELECT value FROM json_each(?))
     ORDER BY deleted_at DESC, position`,
  )
  const repeatedBy = db.prepare('SELECT id FROM page_rows WHERE next_id = ? AND deleted_at IS NULL').pluck()
  const byEvent = db
    .prepare('SELECT id FROM page_rows WHERE event = ? AND account_id = ? AND type = ?')
    .pluck()
  const twins = db.prepare(
    `SELECT ${COLUMNS} FROM page_rows
     WHERE account_id = ? AND created_at = ? AND type = ? AND page_id <> ? AND deleted_at IS NULL`,
  )
  const listSize = db
    .prepare('SELECT sum(octet_length(body)) FROM page_rows WHERE page_id = ? AND deleted_at IS NULL')
    .pluck()
  const last = db
    .prepare('SELECT coalesce(max(position), -1) FROM page_rows WHERE page_id = ? AND deleted_at IS NULL')
    .pluck()
  const insert = db.prepare(
    `INSERT INTO page_rows (id, type, account_id, page_id, position, created_at, body, goal, event, calendar_page, done_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  )
  const write = db.prepare('UPDATE page_rows SET body = ?, done_at = coalesce(?, done_at) WHERE id = ?')
  const relink = db.prepare('UPDATE page_rows SET goal = ?, event = ?, calendar_page = ? WHERE id = ?')
  const place = db.prepare('UPDATE page_rows SET position = ?, deleted_at = NULL WHERE id = ?')
  const drop = db.prepare('UPDATE page_rows SET deleted_at = ? WHERE id = ?')
  const purge = db.prepare('DELETE FROM page_rows WHERE deleted_at < ?')
  const setNext = db.prepare('UPDATE page_rows SET next_id = ? WHERE id = ?')
  const setMoved = db.prepare('UPDATE page_rows SET moved_to = ? WHERE id = ?')
  const copyEvent = db.prepare(
    'UPDATE page_rows SET event = (SELECT event FROM page_rows WHERE id = ?) WHERE id = ? AND event IS NULL',
  )
  const setDoneAt = db.prepare('UPDATE page_rows SET done_at = coalesce(done_at, ?) WHERE id = ?')
  const setAdvance = db.prepare('UPDATE page_rows SET advance = ? WHERE id = ?')
  const replaceGoal = db.prepare(
    `UPDATE page_rows SET advance = json_set(advance, '$.goal', ?) WHERE goal = ? AND advance ->> 'goal' = goal`,
  )
  const replaceNext = db.prepare('UPDATE page_rows SET next_id = ? WHERE next_id = ?')

  const isOff = db
    .prepare(`SELECT record ->> ? = 0 FROM page_settings WHERE page_id = ? AND feature = ?`)
    .pluck()

  const jsonQueries = new Map<string, ReturnType<typeof prepareJsonQueries>>()

  /** SQLite builds the JSON of responses as bytes, so that it need not be parsed and serialized here. */
  function prepareJsonQueries({ jsonSql = 'r.body' }: RowType) {
    return {
      one: db
        .prepare(`SELECT CAST(${jsonSql} AS BLOB) FROM page_rows r WHERE r.id = ? AND r.deleted_at IS NULL`)
        .pluck(),
      list: db
        .prepare(
          `SELECT CAST('[' || coalesce(group_concat(reply, ','), '') || ']' AS BLOB) FROM (
             SELECT ${jsonSql} AS reply FROM page_rows r
             WHERE r.page_id = ? AND r.type = ? AND r.deleted_at IS NULL ORDER BY r.position)`,
        )
        .pluck(),
      each: db
        .prepare(
          `SELECT CAST(${jsonSql} AS BLOB) FROM page_rows r
           WHERE r.page_id = ? AND r.type = ? AND r.deleted_at IS NULL AND instr(r.body, ?) ORDER BY r.position`,
        )
        .pluck(),
    }
  }

  function jsonQueriesOf(type: RowType) {
    const queries = jsonQueries.get(type.name) ?? prepareJsonQueries(type)
    jsonQueries.set(type.name, queries)
    return queries
  }

  /** With `deleted`, also finds deleted rows that undo can restore. */
  function findRow(type: RowType, accountId: string, id: unknown, { deleted = false } = {}) {
    const found = nonEmpty(id) && find.get(id, accountId, type.name, Number(deleted))
    return found ? parsed(found) : undefined
  }

  /**
   * The new ids of rows that have moved to another page. Each is read only once in a transaction, since SQLite reads the
   * whole body to get to a column after it.
   */
  const newIds = new Map<string, unknown>()

  function newIdOf(id: string) {
    if (!newIds.has(id)) newIds.set(id, movedTo.get(id))
    return newIds.get(id)
  }

  /** Finds a row, even if it is deleted. If it was moved to another page, returns the row there. */
  function findMovedHead(type: RowType, accountId: string, id: unknown): RowHead | undefined {
    const row = nonEmpty(id) && (findHead.get(id, accountId, type.name) as RowHead | undefined)
    if (!row) return undefined
    const next = row.is_deleted && newIdOf(row.id)
    return next ? findMovedHead(type, accountId, next) : row
  }

  /** The rows that `updateLinked` has read in this transaction. */
  const linked = new Map<string, { type: RowType; stored: StoredRow; current: StoredRow }>()

  /** With `keepLinks`, the row can still be found by its previous links. */
  function save(type: RowType, before: StoredRow, row: Row, { keepLinks = false } = {}) {
    const body = JSON.stringify(row)
    if (body === before.body) return
    write.run(body, doneAt(row), row.id)
    if (keepLinks) return
    const links = linksOf(type, row)
    if (linksOf(type, before.row).some((id, at) => id !== links[at])) relink.run(...links, row.id)
  }

  return {
    /** Returns undefined if the row is deleted. */
    rowJson: (type: RowType, id: string) => jsonQueriesOf(type).one.get(id) as Buffer | undefined,
    listJson: (type: RowType, pageId: string) => jsonQueriesOf(type).list.get(pageId, type.name) as Buffer,
    /** Like `listJson`, but returns each row by itself, and only those that contain a text. */
    rowsJson: (type: RowType, pageId: string, text = '') =>
      jsonQueriesOf(type).each.all(pageId, type.name, text) as Buffer[],
    /** Returns the approximate size of a page's list in bytes, without reading its rows. */
    listSize: (pageId: string) => (listSize.get(pageId) as number | null) ?? 0,

    find: findRow,
    findMovedHead,
    /** Like `findMovedHead`, but returns the whole row. */
    findMoved: (type: RowType, accountId: string, id: unknown) =>
      findRow(type, accountId, findMovedHead(type, accountId, id)?.id, { deleted: true }),

    /**
     * Returns all rows of a page in their order, then its deleted rows that were created at one of the given times, the
     * last deleted first.
     */
    ofPage: (type: RowType, pageId: string, deleted: readonly unknown[] = []): StoredRow[] =>
      ofPage.all(pageId, type.name, JSON.stringify(deleted)).map(parsed),
    /** Returns the rows of a page in their order, without their content. */
    placesOf: (type: RowType, pageId: string) =>
      placesOf.all(pageId, type.name) as Pick<StoredRow, 'id' | 'position' | 'deleted_at'>[],
    /** Returns the deleted rows of a page that were created at one of the given times, the last deleted first. */
    deletedOf: (type: RowType, pageId: string, times: readonly unknown[]): StoredRow[] =>
      deletedOf.all(pageId, type.name, JSON.stringify(times)).map(parsed),
    /** Returns the ids of the tasks whose next repetition this is. */
    repeatedBy: (id: string) => repeatedBy.all(id) as string[],
    /** Finds the rows that link to an event, one at a time: all of them might not fit into the memory. */
    *byEvent(type: RowType, accountId: string, eventId: string): Generator<StoredRow> {
      for (const id of byEvent.all(eventId, accountId, type.name)) {
        const row = findRow(type, accountId, id, { deleted: true })
        if (row) yield row
      }
    },
    /** Returns the rows of other pages that were created at the same time. */
    twins: (type: RowType, accountId: string, pageId: string, createdAt: string): StoredRow[] =>
      twins.all(accountId, createdAt, type.name, pageId).map(parsed),

    add(type: RowType, accountId: string, pageId: string, row: NewRow, position?: number): string {
      const id = newId()
      const body: Row = { ...row, id }
      insert.run(
        id,
        type.name,
        accountId,
        pageId,
        position ?? (last.get(pageId) as number) + 1,
        row.created_at,
        JSON.stringify(body),
        ...linksOf(type, body),
        doneAt(body),
      )
      return id
    },

    save,

    /**
     * Changes a row to which many rows of one request may link. It is read only once in a transaction, and written only
     * at the end. `change` returns undefined to leave the row as it is. Returns whether the row has changed.
     */
    updateLinked(
      type: RowType,
      accountId: string,
      id: string,
      change: (row: StoredRow) => Row | undefined,
    ): boolean {
      const stored = linked.get(id)?.stored ?? findRow(type, accountId, id)
      if (!stored) return false
      const current = linked.get(id)?.current ?? stored
      const row = change(current)
      const done_at = (row && doneAt(row)) ?? current.done_at
      linked.set(id, { type, stored, current: row ? { ...current, row, done_at } : current })
      return row !== undefined
    },
    writeLinked() {
      for (const { type, stored, current } of linked.values()) save(type, stored, current.row)
    },
    forgetLinked() {
      linked.clear()
      newIds.clear()
    },

    /** Moves a row to a position in its list. Restores it if it was deleted. */
    place(row: Pick<StoredRow, 'id' | 'position' | 'deleted_at'>, position: number) {
      if (row.position !== position || row.deleted_at !== null) place.run(position, row.id)
    },
    remove: (id: string, now: number) => drop.run(now, id),
    purge: (now: number) => purge.run(now - UNDO_TIME),
    /** Whether a switch in the page's settings for these rows is on, which is the default. */
    isOn: (pageId: string, type: RowType, setting: string) => !isOff.get(setting, pageId, type.name),
    setNext: (id: string, nextId: string) => setNext.run(nextId, id),
    setAdvance: (id: string, advance: object | null) =>
      setAdvance.run(advance && JSON.stringify(advance), id),
    /**
     * For a row that moves to another page: the new row takes over its links, and links from other tasks lead to the
     * new row.
     */
    transferLinks(from: StoredRow, id: string) {
      setMoved.run(id, from.id)
      newIds.delete(from.id)
      copyEvent.run(from.id, id)
      setNext.run(from.next_id, id)
      setAdvance.run(from.advance, id)
      setDoneAt.run(from.done_at, id)
      replaceNext.run(id, from.id)
      replaceGoal.run(id, from.id)
    },
  }
}
