import { noLinks, type Links, type SampleLink, type SampleRow } from '../../../samples/links.ts'
import type { Database } from '../store/database.ts'
import { newRow, pickServerFields } from './rows.ts'
import { rowTypes } from './rowTypes.ts'
import { createRowStore } from './store.ts'
import type { Row, RowType } from './type.ts'

const rowFromSample = (type: RowType, sample: SampleRow) => ({
  ...newRow(type, sample, sample.created_at),
  ...pickServerFields(type, sample),
})

/** Returns the example rows of a type. They have no links to other rows, since they are not on a page yet. */
export function examples(type: RowType, today: string): Row[] {
  return type.samples(today, noLinks).map((sample) => ({ ...rowFromSample(type, sample), id: sample.id }))
}

interface SeededPage {
  id: string
  typeId: string
}

/** Fills new pages with the example rows of their types. Links between these rows stay within these pages. */
export function seedRows(db: Database, accountId: string, pages: readonly SeededPage[], today: string) {
  const rows = createRowStore(db)
  const nameOf = db
    .prepare(
      `SELECT s.name || ' / ' || p.name FROM pages p JOIN spaces s ON s.id = p.space_id WHERE p.id = ?`,
    )
    .pluck()
  const created = new Map<string, SampleLink>()
  for (const { id, typeId } of pages) {
    created.set(typeId, { pageId: id, rowId: null, label: nameOf.get(id) as string })
  }
  const links: Links = (type, id) => created.get(id ? `${type} ${id}` : type) ?? null

  for (const type of rowTypes) {
    for (const page of pages.filter(({ typeId }) => typeId === type.name)) {
      for (const sample of type.samples(today, links)) {
        const rowId = rows.add(type, accountId, page.id, rowFromSample(type, sample))
        created.set(`${type.name} ${sample.id}`, { pageId: page.id, rowId, label: '' })
      }
    }
  }
}
