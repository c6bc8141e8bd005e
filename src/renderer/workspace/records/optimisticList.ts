import { notifyManager } from '@tanstack/react-query'
import { queryClient } from '@/lib/queryClient'
import { withRow } from './rows'
import type { RecordRow } from './types'
import { withRetry } from './sending/errors'

type Apply<Row> = (rows: readonly Row[]) => readonly Row[]

interface ListWrite<Row, Result> {
  /** Earlier writes that this one waits for: those of the same names, or all of them. */
  after: readonly string[] | 'all'
  /** The change as it shows at once. It may run again, on rows that have moved on. */
  optimistic?: Apply<Row> | undefined
  /** Gets the list as the server has it, as far as that is known, and runs again when no answer comes. */
  send: (rows: readonly Row[] | undefined) => Promise<Result>
  /** The change as the server made it, where that differs. */
  confirm?: ((result: Result) => Apply<Row>) | undefined
  /** Whether the list is read again once no write is left; after a failure it always is. */
  refetch?: ((result: Result) => boolean) | undefined
}

/** A new row that the server has refused to make. */
export interface RefusedRow<Row> {
  reason: unknown
  /** As it stands on screen, where it waits for the user to decide; nothing when nobody is asked. */
  row: Row | undefined
  /** What the user is asked about it, as far as anybody is. */
  question: object | undefined
}

interface ListOptions<Row> {
  queryKey: readonly string[]
  newFirst?: boolean | undefined
  /** Only this window has them: no list that the server answers holds them. */
  refused: ReadonlyMap<string, RefusedRow<Row>>
}

export interface OptimisticList<Row> {
  run: <Result>(write: ListWrite<Row, Result>) => Promise<Result>
  /** Reads the list when no write is pending, and once more if a write began in the meantime. */
  read: (list: () => Promise<Row[]>) => Promise<Row[]>
  cached: () => readonly Row[] | undefined
}

/**
 * Orders the writes to one page's list and keeps the cached list in step: a change shows at once, a refused one is
 * taken back alone, and no late answer covers a newer change.
 */
export function createOptimisticList<Row extends RecordRow>({
  queryKey,
  newFirst,
  refused,
}: ListOptions<Row>): OptimisticList<Row> {
  /** Changes whose answers are awaited, or that came after such a one, and the list before them. */
  let changes: { apply: Apply<Row>; confirmed: boolean }[] = []
  let base: readonly Row[] | undefined

  const running = new Set<Promise<void>>()
  const last = new Map<string, Promise<void>>()
  let barrier: Promise<void> | undefined
  let begun = 0
  let stale = false

  const cached = () => queryClient.getQueryData<readonly Row[]>(queryKey)

  /**
   * An optimistic change does not make the cached list fresher: its timestamp stays, and if it was invalidated, it is
   * still read again.
   */
  function show(rows: readonly Row[]) {
    const state = queryClient.getQueryState(queryKey)
    if (!state) return
    stale ||= state.isInvalidated
    queryClient.setQueryData<readonly Row[]>(queryKey, rows, { updatedAt: state.dataUpdatedAt })
  }

  const withRefused = (rows: readonly Row[]) =>
    [...refused.values()].reduce((all, { row }) => (row ? withRow(all, row, newFirst) : all), rows)

  function replay() {
    if (base && cached()) show(withRefused(changes.reduce((rows, { apply }) => apply(rows), base)))
  }

  function begin(apply: Apply<Row>) {
    const rows = cached()
    if (running.size === 0) base = rows
    const change = { apply, confirmed: false }
    changes.push(change)
    const shown = rows && apply(rows)
    if (shown && shown !== rows) show(shown)
    for (const lost of refused.values()) lost.row &&= shown?.find(({ id }) => id === lost.row?.id) ?? lost.row
    return change
  }

  /** The writes to wait for, and how to tell later ones that this one is done. */
  function enqueue(after: readonly string[] | 'all') {
    let done = () => {}
    const settled = new Promise<void>((resolve) => (done = resolve))
    const earlier = after === 'all' ? [...running] : after.flatMap((name) => last.get(name) ?? barrier ?? [])
    if (after === 'all') {
      barrier = settled
      last.clear()
    } else for (const name of after) last.set(name, settled)
    running.add(settled)
    return {
      earlier,
      finish: () => {
        running.delete(settled)
        if (running.size === 0) rest()
        done()
      },
    }
  }

  function rest() {
    changes = []
    base = undefined
    barrier = undefined
    last.clear()
    // A read that waits for these writes brings them already.
    if (stale) void queryClient.invalidateQueries({ queryKey, exact: true }, { cancelRefetch: false })
    stale = false
  }

  return {
    cached,
    async run({ after, optimistic: apply = (rows) => rows, send, confirm, refetch = () => true }) {
      begun++
      const change = begin(apply)
      const { earlier, finish } = enqueue(after)
      try {
        if (earlier.length > 0) await Promise.all(earlier)
        const result = await withRetry(() => {
          const before = changes.slice(0, changes.indexOf(change))
          return send(base && before.reduce((rows, { apply }) => apply(rows), base))
        })
        notifyManager.batch(() => {
          change.confirmed = true
          if (confirm) {
            change.apply = confirm(result)
            replay()
          }
        })
        while (base && changes[0]?.confirmed) base = changes.shift()?.apply(base)
        stale ||= refetch(result)
        return result
      } catch (error) {
        changes = changes.filter((other) => other !== change)
        replay()
        stale = true
        throw error
      } finally {
        finish()
      }
    },
    async read(list) {
      for (;;) {
        while (running.size > 0) await Promise.all(running)
        const before = begun
        const rows = await list()
        if (begun === before) return [...withRefused(rows)]
      }
    },
  }
}
