import { notifyManager } from '@tanstack/react-query'
import { queryClient } from '@/lib/queryClient'
import { withRow } from './rows'
import type { RecordRow } from './types'
import { withRetry } from './sending/errors'

type Apply<Row> = (rows: readonly Row[]) => readonly Row[]

interface ListWrite<Row, Result> {
  /**
   * The queues in which this write waits for earlier ones, usually the key of its row. With "all" it waits for every
   * earlier write.
   */
  after: readonly string[] | 'all'
  /** Applies the change to the list on screen. It may run again, on rows that have changed since. */
  optimistic?: Apply<Row> | undefined
  /**
   * Sends the change. `rows` is the list with all earlier changes, or undefined if it is not loaded. Called again when
   * the server does not respond.
   */
  send: (rows: readonly Row[] | undefined) => Promise<Result>
  /** Applies the change as the server has stored it, in place of `optimistic`. */
  confirm?: ((result: Result) => Apply<Row>) | undefined
  /** Whether to read the list again once no write is pending. After a failure it is always read again. */
  refetch?: ((result: Result) => boolean) | undefined
}

/** A new row that could not be created. */
export interface RefusedRow<Row> {
  reason: unknown
  /** The row as it is on screen while the user decides about it; undefined when the user is not asked. */
  row: Row | undefined
  /** The outbox entry that the user is asked about, if any. */
  question: object | undefined
}

interface ListOptions<Row> {
  queryKey: readonly string[]
  newFirst?: boolean | undefined
  /**
   * New rows that could not be created. The server does not have them, so they are added to every list that is read.
   */
  refused: ReadonlyMap<string, RefusedRow<Row>>
}

export interface OptimisticList<Row> {
  run: <Result>(write: ListWrite<Row, Result>) => Promise<Result>
  /** Reads the list when no write is pending, and once more if a write began in the meantime. */
  read: (list: () => Promise<Row[]>) => Promise<Row[]>
  cached: () => readonly Row[] | undefined
}

/**
 * Queues the writes to the rows of one page and updates the cached list. A change shows at once, a refused one is
 * rolled back alone, and a late response never overwrites a newer change.
 */
export function createOptimisticList<Row extends RecordRow>({
  queryKey,
  newFirst,
  refused,
}: ListOptions<Row>): OptimisticList<Row> {
  /** The pending changes, and confirmed ones that came after a pending one. `base` is the list without them. */
  let changes: { apply: Apply<Row>; confirmed: boolean }[] = []
  let base: readonly Row[] | undefined

  const running = new Set<Promise<void>>()
  const queueEnds = new Map<string, Promise<void>>()
  let barrier: Promise<void> | undefined
  let startedCount = 0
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
    for (const refusal of refused.values())
      refusal.row &&= shown?.find(({ id }) => id === refusal.row?.id) ?? refusal.row
    return change
  }

  /**
   * Adds a write to its queues. Returns the earlier writes to wait for, and `finish`, which lets the later ones start.
   */
  function enqueue(after: readonly string[] | 'all') {
    let done = () => {}
    const settled = new Promise<void>((resolve) => (done = resolve))
    const earlier =
      after === 'all' ? [...running] : after.flatMap((name) => queueEnds.get(name) ?? barrier ?? [])
    if (after === 'all') {
      barrier = settled
      queueEnds.clear()
    } else for (const name of after) queueEnds.set(name, settled)
    running.add(settled)
    return {
      earlier,
      finish: () => {
        running.delete(settled)
        if (running.size === 0) reset()
        done()
      },
    }
  }

  function reset() {
    changes = []
    base = undefined
    barrier = undefined
    queueEnds.clear()
    // A read that is already waiting for these writes will include them, so it is not cancelled.
    if (stale) void queryClient.invalidateQueries({ queryKey, exact: true }, { cancelRefetch: false })
    stale = false
  }

  return {
    cached,
    async run({ after, optimistic: apply = (rows) => rows, send, confirm, refetch = () => true }) {
      startedCount++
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
        const before = startedCount
        const rows = await list()
        if (startedCount === before) return [...withRefused(rows)]
      }
    },
  }
}
