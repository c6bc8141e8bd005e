import type { RowChange } from '@/workspace/records/changes/rowChange'
import type { ChangedPage } from '@/workspace/records/options'
import type { Origin } from '@/workspace/records/sending/origin'
import { bookExpense, unbookExpense } from './expenses/bookings'
import type { Trip } from './model'
import { dropMedia } from './places/dropMedia'
import { noteRemoval } from './places/photoStore'

interface Sides {
  id: string
  before: Partial<Trip>
  after: Partial<Trip>
  over?: Trip | undefined
}

/** What a change names of a trip. Undo, files and moves bring nothing along: redo could not show photos that went. */
function sidesOf(change: RowChange<Trip>): Sides | null {
  switch (change.kind) {
    case 'create':
      return { id: change.row.id, before: {}, after: change.row }
    case 'edit':
      return change
    case 'remove':
      return { ...change, after: {} }
    case 'move':
    case 'add':
    case 'list':
      return null
  }
}

const mediaOf = ({ places = [] }: Partial<Trip>) => places.flatMap(({ media }) => media)

/** What a change to a trip brings along once the server has taken it: on budget pages, and among the kept photos. */
export function followTrip(
  change: RowChange<Trip>,
  { pageId, pageOf }: ChangedPage<Trip>,
  origin: Origin,
): Promise<unknown> | undefined {
  const sides = sidesOf(change)
  if (!sides) return undefined
  const { id: tripId, before, after, over } = sides
  const steps: Promise<unknown>[] = []
  const left = mediaOf(after)
  const gone = mediaOf(before).filter((id) => !left.includes(id))
  // Undo brings back what a place or photo was, but not the photos of a whole trip.
  if (gone.length > 0) steps.push(change.kind === 'edit' ? noteRemoval(gone) : dropMedia(gone, pageOf))
  const [old, now] = [before.expenses ?? [], after.expenses ?? []]
  const address = { page: pageOf(pageId), pageId, tripId }
  for (const expense of old) {
    if (now.some(({ id }) => id === expense.id)) continue
    // Its transaction may have moved meanwhile.
    const last = over?.expenses.find(({ id }) => id === expense.id) ?? expense
    steps.push(unbookExpense(address, last, { tells: change.kind === 'edit', again: origin !== 'made' }))
  }
  for (const { id, name } of now) {
    if (old.find((expense) => expense.id === id)?.name !== name) steps.push(bookExpense(address, id))
  }
  return steps.length > 0 ? Promise.all(steps) : undefined
}
