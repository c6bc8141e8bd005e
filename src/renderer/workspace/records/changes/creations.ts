import { randomId } from '@/lib/ids'
import { queryClient } from '@/lib/queryClient'
import { withRow } from '../rows'
import { isNoQuestion, isRefusal } from '../sending/errors'
import type { Origin } from '../sending/conflictPolicy'
import type { Attempt } from '../sending/send'
import { isClosing } from '../sending/outbox'
import type { RecordRow } from '../types'
import type { ChangeContext } from './changeContext'
import type { Creation } from './rowChange'

/** New rows are made one after the other, so that the server keeps their order. */
const NEW_ROWS = '+'

interface Sending<Row> {
  key: string
  origin: Origin
  /** The row that it comes from, on another page or among the deleted ones. */
  from?: string | undefined
  /** The rows of that other page, as they were read to make it. */
  base?: readonly Row[] | undefined
}

interface Making<Row> extends Sending<Row> {
  /** The row as it was sent first. */
  first: Row
  /** It shows only once the server has it. */
  unseen?: boolean | undefined
  /** What the user will be asked about when it is refused: until then the row stays on screen. */
  question?: object | undefined
}

/** The place of a row that comes from another page. What is written after it was reserved waits until the row has come. */
export interface Place<Row> {
  /** Resolves when all that was written before has settled. Only then may the row come. */
  isFree: Promise<void>
  /** `first`: the row as it was sent before, if it was. */
  take: (row: Row, first: Row, sending: Sending<Row>) => Promise<Row>
  write: (id: string, patch: Partial<Row>) => Promise<Row | null>
  /** Gets the row as it has come; nothing when there was none any more. */
  close: (arrival: Promise<Row | null>) => void
}

export function createCreations<Row extends RecordRow>(context: ChangeContext<Row>) {
  const { pageId, queryKey, provider, toWire, attachments, newFirst } = context
  const { ids, list, refused, waiting, rowOf, mergeRow } = context
  /** The keys of new rows that were sent before, with the ids that they got: the answer may have been lost on its way. */
  const sent = new Map<string, string | undefined>()
  /**
   * The last new row got no answer. If the window closes now, that row is sent at the next start, and no later one may
   * be stored before it.
   */
  let isUnanswered = false

  const content = (row: Row) =>
    JSON.stringify({ ...toWire(row), is_sample: undefined, created_at: undefined })

  /**
   * Whether `other` is this new row, created by a request whose response was lost. A row that this window already knows
   * cannot be it.
   */
  function isMade(row: Row, other: Row) {
    const id = ids.current(row.id)
    if (id !== row.id) return other.id === id
    const isTwin = !row.createdAt || row.createdAt === other.createdAt
    return isTwin && ids.key(other.id) === other.id && content(other) === content(row)
  }

  async function store(row: Row, first: Row, { key, origin, from, base }: Sending<Row>): Promise<Row> {
    refused.delete(row.id)
    // The server may know the row by the key that it is sent with, but not every server does.
    const isKnown = (other: Row) => other.id === sent.get(key) || isMade(first, other)
    const wasSent = sent.has(key) || origin === 'resumed'
    const known = wasSent && (await provider.list(pageId)).find(isKnown)
    sent.set(key, undefined)
    const made = known || (await provider.create(pageId, row, key, from, base))
    sent.set(key, made.id)
    // Somebody else may have moved it to another page since it was sent first.
    if (wasSent && !known)
      void queryClient.invalidateQueries({ queryKey: [queryKey[0]] }, { cancelRefetch: false })
    const patch = mergeRow(made, first, row)
    const stored =
      Object.keys(patch).length > 0 ? ((await provider.update(pageId, made.id, patch)) ?? made) : made
    if (!attachments || stored.id === row.id) return stored
    return from === undefined ? attachments.move(row.id, stored) : attachments.copy(from, stored)
  }

  /** The server's row takes the place of the one that was sent. */
  function confirm(row: Row, stored: Row) {
    ids.rename([[row.id, stored.id]])
    return (rows: readonly Row[]) => {
      // After a reload both may be there: the row that waited, and what the server had made of it unheard.
      const isIt = ({ id }: Row) => id === row.id || id === stored.id
      const [place, others] = [rows.findIndex(isIt), rows.filter((other) => !isIt(other))]
      return place < 0 ? withRow(others, stored, newFirst) : others.toSpliced(place, 0, stored)
    }
  }

  function make(made: Row, { first, unseen, question, ...sending }: Making<Row>): Promise<Row> {
    const row = waiting(made.id) ?? made
    const isHere = (rows: readonly Row[]) =>
      sending.origin !== 'made' && rows.some((other) => other.id !== row.id && isMade(first, other))
    return list.run({
      after: [ids.key(row.id), NEW_ROWS],
      optimistic: (rows) => (unseen || isHere(rows) ? rows : withRow(rows, row, newFirst)),
      async send() {
        try {
          if (isUnanswered && isClosing()) throw new Error('An earlier row has to come first.')
          const stored = await store(row, first, sending)
          isUnanswered = false
          return stored
        } catch (reason) {
          isUnanswered = !isRefusal(reason)
          // It stays as it is by now: somebody may be typing into it.
          const shown =
            question && !unseen && !isNoQuestion(reason) ? rowOf(row.id, list.cached()) : undefined
          refused.set(row.id, { reason, row: shown, question })
          throw reason
        }
      },
      confirm: (stored) => confirm(row, stored),
      refetch: () => false,
    })
  }

  /**
   * Reserves the place of a row at the moment in which it leaves its page. If one of two pages that exchange rows did
   * so later, they could wait for each other forever. `isShown`: the row shows at once.
   */
  function reserve(row: Row, isShown: boolean): Place<Row> {
    let open = () => {}
    const isFree = new Promise<void>((resolve) => (open = resolve))
    let close: Place<Row>['close'] = () => {}
    const arrival = new Promise<Row | null>((resolve) => (close = resolve))
    const run = list.run<Row | null>({
      after: [ids.key(row.id), NEW_ROWS],
      optimistic: (rows) => (isShown ? withRow(rows, row, newFirst) : rows),
      send() {
        open()
        return arrival
      },
      confirm: (stored) => (stored ? confirm(row, stored) : (rows) => rows),
      refetch: (stored) => !stored,
    })
    // Whoever moves the row hears of it.
    run.catch(() => undefined)
    return {
      isFree,
      close,
      take: store,
      write: (id, patch) => provider.update(pageId, id, patch),
    }
  }

  /** Takes a refused row off the screen. */
  function drop(id: string) {
    const lost = refused.get(id)
    if (!lost?.row) return
    lost.row = undefined
    void list.run({
      after: [ids.key(id)],
      optimistic: (rows) => rows.filter((row) => row.id !== id),
      send: () => Promise.resolve(null),
      refetch: () => false,
    })
  }

  function create(change: Creation<Row>, key = randomId(), unseen = false): Attempt<Row> {
    const { row, first = row, from } = change
    const latest = () => {
      const own = waiting(row.id)
      return own ? { ...change, row: own, first } : change
    }
    const attempt: Attempt<Row> = context.attempt(
      change,
      key,
      (origin, asks) =>
        make(row, { key, origin, first, from, unseen, question: asks ? attempt.entry : undefined }),
      latest,
    )
    return {
      ...attempt,
      wait: (reason) => refused.set(row.id, { reason, row, question: attempt.entry }),
      drop: () => drop(row.id),
    }
  }

  return { create, reserve }
}
