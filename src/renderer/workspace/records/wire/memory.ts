import { randomId } from '@/lib/ids'
import type { RecordProvider, RecordRow } from '../types'

export interface MemoryOptions<Row> {
  /** "task": names a row in messages. */
  noun: string
  samples: () => Promise<Row[]>
  /** What new ids begin with; without it rows keep the id they come with. */
  prefix?: string | undefined
  delay?: number | undefined
  /** Pages start with the example rows unless switched off. */
  seeded?: boolean | undefined
  /** What a change brings along. */
  stamp?: ((row: Row, patch: Partial<Row>, now: string) => Partial<Row>) | undefined
  /** What every edited row becomes. */
  edited?: Partial<Row> | undefined
  /** Answer nothing for a missing row instead of failing. */
  lenient?: boolean | undefined
}

/** Rows kept in memory only: what a workspace without a server holds. */
export function memoryProvider<Row extends RecordRow>({
  noun,
  samples,
  prefix,
  delay = 180,
  seeded = true,
  stamp,
  edited,
  lenient = false,
}: MemoryOptions<Row>): RecordProvider<Row> {
  const pages = new Map<string, Promise<Row[]>>()
  const wait = () => new Promise((resolve) => setTimeout(resolve, delay))

  function rowsOf(pageId: string): Promise<Row[]> {
    const rows = pages.get(pageId) ?? (seeded ? samples() : Promise.resolve([]))
    pages.set(pageId, rows)
    return rows
  }

  /** Answers are copies, so that nobody changes the store from outside. */
  async function answer<T>(value: T): Promise<T> {
    const copy = structuredClone(value)
    await wait()
    return copy
  }

  return {
    list: async (pageId) => answer(await rowsOf(pageId)),
    async create(pageId, row) {
      const stored = { ...structuredClone(row), id: prefix ? randomId(prefix) : row.id, isSample: false }
      ;(await rowsOf(pageId)).push(stored)
      return answer(stored)
    },
    async update(pageId, id, patch) {
      const rows = await rowsOf(pageId)
      const at = rows.findIndex((row) => row.id === id)
      const row = rows[at]
      if (!row) {
        await wait()
        if (lenient) return null
        throw new Error(`No ${noun} ${id}`)
      }
      const now = new Date().toISOString()
      const changed = { ...row, ...structuredClone(patch), ...stamp?.(row, patch, now), ...edited }
      rows[at] = changed
      return answer(changed)
    },
    async delete(pageId, id) {
      const rows = await rowsOf(pageId)
      pages.set(pageId, Promise.resolve(rows.filter((row) => row.id !== id)))
      return answer(id)
    },
    async replace(pageId, rows) {
      pages.set(pageId, Promise.resolve(structuredClone([...rows])))
      return answer([...rows])
    },
    sample: samples,
  }
}
