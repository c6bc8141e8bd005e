import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { noteResumedRow } from '../resumedRows'
import { withRow } from '../rows'
import { isSilentFailure, isRefusal } from '../sending/errors'
import type { Origin } from '../sending/conflictPolicy'
import type { Attempt } from '../sending/send'
import { isClosing } from '../sending/outbox'
import type { RecordRow } from '../types'
import type { ChangeContext } from './changeContext'
import type { Creation } from './rowChange'

/** The queue of new rows. They are created one after the other, so that the server keeps their order. */
const NEW_ROWS = '+'

interface CreateRequest<Row> {
  key: string
  origin: Origin
  /** The id of the row that moves here from another page, or of the deleted row to restore. */
  from?: string | undefined
  /** The rows of that other page, as they were when the new row was copied from them. */
  base?: readonly Row[] | undefined
}

interface CreateOptions<Row> extends CreateRequest<Row> {
  /** The row as it was first sent. */
  first: Row
  /** The row is shown only once the server has it. */
  unseen?: boolean | undefined
  /**
   * The outbox entry about which the user is asked if the row is refused. The row stays on screen until the user has
   * decided. Without it, nobody is asked.
   */
  question?: object | undefined
}

/**
 * The place that is reserved for a row from another page. Later writes to this row, and later new rows, wait until it
 * has arrived.
 */
export interface ReservedPlace<Row> {
  /** Resolves when the writes before it have settled. Only then may the row be created. */
  whenFree: Promise<void>
  /** Creates the row. `first`: the row as it was first sent. */
  create: (row: Row, first: Row, request: CreateRequest<Row>) => Promise<Row>
  write: (id: string, patch: Partial<Row>) => Promise<Row | null>
  /** Ends the reservation with the row that has arrived, or with null when there was no row left to move. */
  close: (arrival: Promise<Row | null>) => void
}

export function createCreations<Row extends RecordRow>(context: ChangeContext<Row>) {
  const { pageId, queryKey, provider, toWire, attachments, newFirst } = context
  const { ids, list, refused, waiting, rowOf, mergeRow } = context
  /**
   * The idempotency keys of new rows that were sent before, each with the id that the server has given to the row. The
   * id is undefined as long as no response has arrived.
   */
  const sent = new Map<string, string | undefined>()
  /**
   * The request for the last new row got no response. If the window closes now, that row is sent at the next start, and
   * no later one may be stored before it.
   */
  let hasNoResponse = false

  const content = (row: Row) =>
    JSON.stringify({ ...toWire(row), is_sample: undefined, created_at: undefined })

  /**
   * Whether `other` is this new row, created by a request whose response was lost. A row that this window already knows
   * cannot be it.
   */
  function isSameRow(row: Row, other: Row) {
    const id = ids.current(row.id)
    if (id !== row.id) return other.id === id
    const isTwin = !row.createdAt || row.createdAt === other.createdAt
    return isTwin && ids.key(other.id) === other.id && content(other) === content(row)
  }

  async function store(row: Row, first: Row, { key, origin, from, base }: CreateRequest<Row>): Promise<Row> {
    refused.delete(row.id)
    // Not every server recognises a repeated request by its key, so the list is searched for the row first.
    const isKnown = (other: Row) => other.id === sent.get(key) || isSameRow(first, other)
    const wasSent = sent.has(key) || origin === 'resumed'
    const known = wasSent && (await provider.list(pageId)).find(isKnown)
    sent.set(key, undefined)
    const created = known || (await provider.create(pageId, row, key, from, base))
    sent.set(key, created.id)
    // The first request may have created the row, and somebody may have moved it to another page since.
    if (wasSent && !known)
      void queryClient.invalidateQueries({ queryKey: [queryKey[0]] }, { cancelRefetch: false })
    const patch = mergeRow(created, first, row)
    const stored =
      Object.keys(patch).length > 0
        ? ((await provider.update(pageId, created.id, patch)) ?? created)
        : created
    if (!attachments || stored.id === row.id) return stored
    return from === undefined ? attachments.move(row.id, stored) : attachments.copy(from, stored)
  }

  /** Replaces the row that was sent with the one that the server has stored. */
  function confirm(row: Row, stored: Row) {
    ids.rename([[row.id, stored.id]])
    return (rows: readonly Row[]) => {
      // After a reload the list may hold both: the pending row, and the one that the server had created although its
      // response was lost.
      const isThisRow = ({ id }: Row) => id === row.id || id === stored.id
      const [index, others] = [rows.findIndex(isThisRow), rows.filter((other) => !isThisRow(other))]
      return index < 0 ? withRow(others, stored, newFirst) : others.toSpliced(index, 0, stored)
    }
  }

  function createRow(row: Row, { first, unseen, question, ...request }: CreateOptions<Row>): Promise<Row> {
    const isCreated = (rows: readonly Row[]) =>
      request.origin !== 'made' && rows.some((other) => other.id !== row.id && isSameRow(first, other))
    return list.run({
      after: [ids.key(row.id), NEW_ROWS],
      optimistic: (rows) => (unseen || isCreated(rows) ? rows : withRow(rows, row, newFirst)),
      async send() {
        try {
          if (hasNoResponse && isClosing()) throw new Error('An earlier row has to come first.')
          const stored = await store(row, first, request)
          hasNoResponse = false
          return stored
        } catch (reason) {
          hasNoResponse = !isRefusal(reason)
          // The row as it is on screen now, since the user may have typed into it.
          const shown =
            question && !unseen && !isSilentFailure(reason) ? rowOf(row.id, list.cached()) : undefined
          refused.set(row.id, { reason, row: shown, question })
          throw reason
        }
      },
      confirm(stored) {
        if (request.origin === 'resumed') noteResumedRow(row.id, stored.id)
        return confirm(row, stored)
      },
      refetch: () => false,
    })
  }

  /**
   * Reserves the place of a row at the moment in which it leaves its page. If one of two pages that exchange rows did
   * so later, they could wait for each other forever. `isShown`: the row shows at once.
   */
  function reserve(row: Row, isShown: boolean): ReservedPlace<Row> {
    let markFree = () => {}
    const whenFree = new Promise<void>((resolve) => (markFree = resolve))
    let close: ReservedPlace<Row>['close'] = () => {}
    const arrival = new Promise<Row | null>((resolve) => (close = resolve))
    const run = list.run<Row | null>({
      after: [ids.key(row.id), NEW_ROWS],
      optimistic: (rows) => (isShown ? withRow(rows, row, newFirst) : rows),
      send() {
        markFree()
        return arrival
      },
      confirm: (stored) => (stored ? confirm(row, stored) : (rows) => rows),
      refetch: (stored) => !stored,
    })
    // The page that the row comes from handles the error.
    run.catch(() => undefined)
    return {
      whenFree,
      close,
      create: store,
      write: (id, patch) => provider.update(pageId, id, patch),
    }
  }

  /** Removes a refused row from the screen. */
  function removeFromScreen(id: string) {
    const refusal = refused.get(id)
    if (!refusal?.row) return
    refusal.row = undefined
    void list.run({
      after: [ids.key(id)],
      optimistic: (rows) => rows.filter((row) => row.id !== id),
      send: () => Promise.resolve(null),
      refetch: () => false,
    })
  }

  function create(change: Creation<Row>, key = randomId(), unseen = false): Attempt<Row> {
    const { first = change.row, from } = change
    /** The row as it was last sent. After a failure, edits become a part of it. */
    let { row } = change
    const latest = () => {
      const now = waiting(row.id) ?? row
      return now === change.row ? change : { ...change, row: now, first }
    }
    const attempt: Attempt<Row> = context.createAttempt(
      change,
      key,
      (origin, asks) => {
        row = latest().row
        const question = asks ? attempt.entry : undefined
        return createRow(row, { key, origin, first, from, unseen, question })
      },
      latest,
    )
    return {
      ...attempt,
      showRefused: (reason) => refused.set(row.id, { reason, row, question: attempt.entry }),
      removeFromScreen: () => removeFromScreen(row.id),
    }
  }

  return { create, reserve }
}
