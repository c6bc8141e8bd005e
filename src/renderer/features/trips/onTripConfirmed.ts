import type { RowChange } from '@/workspace/records/changes/rowChange'
import type { RowIds } from '@/workspace/records/ids'
import type { ChangedPage } from '@/workspace/records/options'
import type { Origin } from '@/workspace/records/sending/conflictPolicy'
import { syncExpense, syncTripName, syncDeletedExpense } from './expenses/budgetSync'
import type { Trip } from './model'
import { deleteUnusedMedia } from './places/deleteUnusedMedia'
import { markRemoved } from './places/photoStore'

interface TripChange {
  id: string
  before: Partial<Trip>
  after: Partial<Trip>
  over?: Trip | undefined
}

/**
 * Returns the trips that a change affects, before and after it. A trip that moves to another page keeps its photos and
 * transactions, so there is nothing to do.
 */
function tripChanges(change: RowChange<Trip>, ids: RowIds): TripChange[] {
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
export function onTripConfirmed(
  change: RowChange<Trip>,
  { pageId, pageOf }: ChangedPage<Trip>,
  origin: Origin,
): Promise<unknown> | undefined {
  const page = pageOf(pageId)
  const steps = tripChanges(change, page.ids).flatMap(({ id: tripId, before, after, over }) => {
    const updates: Promise<unknown>[] = []
    const remaining = mediaOf(after)
    const removed = mediaOf(before).filter((id) => !remaining.includes(id))
    // Undo can restore a deleted place or photo, so their photos are only marked as removed. The photos of a deleted
    // trip are deleted at once.
    if (removed.length > 0)
      updates.push(change.kind === 'remove' ? deleteUnusedMedia(removed, pageOf) : markRemoved(removed))
    const [old, now] = [before.expenses ?? [], after.expenses ?? []]
    const address = { page, pageId, tripId }
    for (const expense of old) {
      if (now.some(({ id }) => id === expense.id)) continue
      // Another window may have moved the transaction in the meantime.
      const last = over?.expenses.find(({ id }) => id === expense.id) ?? expense
      const isRetry = origin === 'resumed' || origin === 'retried'
      updates.push(syncDeletedExpense(address, last, { reportsFailure: change.kind !== 'remove', isRetry }))
    }
    const hasChanged = (field: 'title' | 'destination') =>
      field in before && field in after && before[field] !== after[field]
    if (hasChanged('title') || hasChanged('destination')) updates.push(syncTripName(address, before))
    for (const { id, name } of now) {
      if (old.find((expense) => expense.id === id)?.name !== name)
        updates.push(syncExpense(address, id, change.kind !== 'list'))
    }
    return updates
  })
  return steps.length > 0 ? Promise.all(steps) : undefined
}
