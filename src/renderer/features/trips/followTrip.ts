import type { RowChange } from '@/workspace/records/changes/rowChange'
import type { RowIds } from '@/workspace/records/ids'
import type { ChangedPage } from '@/workspace/records/options'
import type { Origin } from '@/workspace/records/sending/conflictPolicy'
import { bookExpense, followName, unbookExpense } from './expenses/bookings'
import type { Trip } from './model'
import { dropMedia } from './places/dropMedia'
import { noteRemoval } from './places/photoStore'

interface Sides {
  id: string
  before: Partial<Trip>
  after: Partial<Trip>
  over?: Trip | undefined
}

/**
 * Returns the trips that a change affects, before and after it. A trip that moves to another page keeps its photos and
 * transactions, so there is nothing to do.
 */
function sidesOf(change: RowChange<Trip>, ids: RowIds): Sides[] {
  switch (change.kind) {
    case 'create':
      return [{ id: change.row.id, before: {}, after: change.row }]
    case 'edit':
      return [change]
    case 'remove':
      return [{ ...change, after: {} }]
    case 'move':
    case 'add':
      return []
    case 'list': {
      const byId = (trips: readonly Trip[] = []) => new Map(trips.map((trip) => [ids.current(trip.id), trip]))
      const [old, next, over] = [byId(change.before), byId(change.after), byId(change.over)]
      return [...new Map([...old, ...next]).keys()]
        .filter((id) => old.get(id) !== next.get(id))
        .map((id) => ({ id, before: old.get(id) ?? {}, after: next.get(id) ?? {}, over: over.get(id) }))
    }
  }
}

const mediaOf = ({ places = [] }: Partial<Trip>) => places.flatMap(({ media }) => media)

/** Updates Budget pages and stored photos after the server has confirmed a change to a trip. */
export function followTrip(
  change: RowChange<Trip>,
  { pageId, pageOf }: ChangedPage<Trip>,
  origin: Origin,
): Promise<unknown> | undefined {
  const page = pageOf(pageId)
  const steps = sidesOf(change, page.ids).flatMap(({ id: tripId, before, after, over }) => {
    const own: Promise<unknown>[] = []
    const left = mediaOf(after)
    const gone = mediaOf(before).filter((id) => !left.includes(id))
    // Undo can restore a deleted place or photo, so their photos are only marked as removed. The photos of a deleted
    // trip are deleted at once.
    if (gone.length > 0) own.push(change.kind === 'remove' ? dropMedia(gone, pageOf) : noteRemoval(gone))
    const [old, now] = [before.expenses ?? [], after.expenses ?? []]
    const address = { page, pageId, tripId }
    for (const expense of old) {
      if (now.some(({ id }) => id === expense.id)) continue
      // Another window may have moved the transaction in the meantime.
      const last = over?.expenses.find(({ id }) => id === expense.id) ?? expense
      const again = origin === 'resumed' || origin === 'retried'
      own.push(unbookExpense(address, last, { tells: change.kind !== 'remove', again }))
    }
    const isOther = (field: 'title' | 'destination') =>
      field in before && field in after && before[field] !== after[field]
    if (isOther('title') || isOther('destination')) own.push(followName(address, before))
    for (const { id, name } of now) {
      if (old.find((expense) => expense.id === id)?.name !== name)
        own.push(bookExpense(address, id, change.kind !== 'list'))
    }
    return own
  })
  return steps.length > 0 ? Promise.all(steps) : undefined
}
