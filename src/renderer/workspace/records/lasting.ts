import { queryClient } from '@/lib/queryClient'
import { asWrite, type PageOptions, type RecordPage } from './page'
import { same } from './rows'
import type { Patch, RecordRow } from './types'
import { follow, forget, takeUnsent, unsentIn, type UnsentChange } from './unsent'
import type { Wire } from './wire'

type Fields = Record<string, unknown>

interface LastingOptions<Row extends RecordRow> extends Pick<
  PageOptions<Row>,
  'pageId' | 'provider' | 'queryKey'
> {
  toWire: (row: Row) => Wire
}

/**
 * Lets what was written outlive the window. Changes that the server has not answered when the page goes are made again
 * at the next start, before the list is read, and only where nobody has changed the same thing since. Whole-list
 * replaces are not among them: made late, they would undo what came after.
 */
export function lasting<Row extends RecordRow>(
  page: RecordPage<Row>,
  { pageId, provider, queryKey, toWire }: LastingOptions<Row>,
): RecordPage<Row> {
  const list = JSON.stringify(queryKey)
  const rowOf = (id: string) =>
    queryClient.getQueryData<Row[]>(queryKey)?.find((row) => row.id === page.ids.current(id))

  /** What was written into a row: neither its id nor what the server adds. */
  const content = (row: Row) =>
    JSON.stringify({ ...toWire(row), is_sample: undefined, created_at: undefined })

  const made = (row: Row) => () =>
    ({ list, kind: 'create', rowId: row.id, fields: row as Fields, before: null }) as const

  const create = (row: Row, changeId?: string) =>
    follow(made(row), () => page.create.mutateAsync(row), changeId)

  function update(change: { id: string; patch: Patch<Row> }, changeId?: string, row = rowOf(change.id)) {
    const { id } = change
    const patch = typeof change.patch === 'function' ? (row ? change.patch(row) : {}) : change.patch
    const known = row as Fields | undefined
    const before = known && Object.fromEntries(Object.keys(patch).map((field) => [field, known[field]]))
    const describe = () =>
      ({
        list,
        kind: 'update',
        rowId: page.ids.current(id),
        fields: patch as Fields,
        before: before ?? null,
      }) as const
    return follow(describe, () => page.update.mutateAsync(change), changeId)
  }

  function remove(id: string, changeId?: string, row = rowOf(id)) {
    const before = (row ?? null) as Fields | null
    const describe = () =>
      ({ list, kind: 'delete', rowId: page.ids.current(id), fields: {}, before }) as const
    return follow(describe, () => page.delete.mutateAsync(id), changeId)
  }

  /** Rows that are known to be new ones of an earlier page: no other new one can be the same. */
  const recognised = new WeakSet<Row>()

  async function resume() {
    if (unsentIn(list).length === 0) return
    const rows = new Map((await provider.list(pageId)).map((row) => [row.id, row]))
    for (const change of takeUnsent(list)) if (!again(change, rows)) forget(change.id)
  }

  /** Makes a change again unless it has become pointless. `rows` is the list with all changes so far. */
  function again(
    { id: changeId, kind, rowId, fields, before }: UnsentChange,
    rows: Map<string, Row>,
  ): boolean {
    const ignore = () => undefined
    if (kind === 'create') {
      const row = fields as unknown as Row
      const twin = [...rows.values()].find(
        (other) =>
          (!row.createdAt || row.createdAt === other.createdAt) &&
          !recognised.has(other) &&
          content(other) === content(row),
      )
      recognised.add(twin ?? row)
      if (twin) {
        page.ids.rename([[row.id, twin.id]])
        return false
      }
      rows.set(row.id, row)
      create(row, changeId).catch(ignore)
      return true
    }

    const id = page.ids.current(rowId)
    const row = rows.get(id)
    if (!row) return false
    if (kind === 'delete') {
      if (before && content(before as unknown as Row) !== content(row)) return false
      rows.delete(id)
      remove(id, changeId, row).catch(ignore)
      return true
    }
    const now = row as unknown as Fields
    const patch = Object.fromEntries(
      Object.entries(fields).filter(([field]) => !before || same(now[field] ?? null, before[field] ?? null)),
    )
    if (Object.keys(patch).length === 0) return false
    rows.set(id, { ...row, ...patch })
    update({ id, patch: patch as Partial<Row> }, changeId, row).catch(ignore)
    return true
  }

  return {
    ...page,
    async read() {
      await resume()
      return page.read()
    },
    create: asWrite((row) => create(row)),
    update: asWrite((change) => update(change)),
    delete: asWrite((id) => remove(id)),
    file: (row) => follow(made(row), () => page.file(row)),
  }
}
