import type { RowChange } from '@/workspace/records/merge/change'
import type { PageOf } from '@/workspace/records/page'
import { bookExpense, unbookExpense } from './expenses/bookings'
import type { Trip } from './model'
import { dropMedia } from './places/dropMedia'

const mediaOf = (trip: Partial<Trip> | null) => (trip?.places ?? []).flatMap(({ media }) => media)

/** What a change to a trip brings along once the server has taken it: on budget pages, and among the kept photos. */
export function followTrip(
  { before, after }: RowChange<Trip>,
  pageId: string,
  pageOf: PageOf<Trip>,
  again: boolean,
): Promise<unknown> | undefined {
  const tripId = (after ?? before)?.id ?? ''
  const steps: Promise<void>[] = []
  if (!after || after.places) {
    const left = mediaOf(after)
    const gone = mediaOf(before).filter((id) => !left.includes(id))
    if (gone.length > 0) steps.push(dropMedia(gone, pageOf))
  }
  if (!after || after.expenses) {
    const [old, now] = [before?.expenses ?? [], after?.expenses ?? []]
    const address = { page: pageOf(pageId), pageId, tripId }
    for (const expense of old) {
      if (now.some(({ id }) => id === expense.id)) continue
      steps.push(unbookExpense(address, expense, { tells: after !== null, again }))
    }
    for (const { id, name } of now) {
      if (old.find((expense) => expense.id === id)?.name !== name) steps.push(bookExpense(address, id))
    }
  }
  return steps.length > 0 ? Promise.all(steps) : undefined
}
