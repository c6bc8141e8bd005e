/*
 * Works out today's reading plan and how far the logged sessions have met it. The functions are
 * pure: the ones that change a plan return a new one dated today and leave storing it to the
 * caller. They all start from the items valid today, so the first change on a new day also drops
 * the items of the old plan.
 */
import { unitMeta, type Book, type ReadingSession } from '../model'
import type { BookshelfSettings, ReadingPlan } from '../settings'

type Planned = Pick<BookshelfSettings, 'plan'>

/** Returns the plan for today. A plan for another day is ignored. */
export const todaysPlan = ({ plan }: Planned, today: string): ReadingPlan['items'] =>
  plan?.date === today && Array.isArray(plan.items) ? plan.items : []

export const withoutPlanned = (settings: Planned, bookId: string, today: string): ReadingPlan => ({
  date: today,
  items: todaysPlan(settings, today).filter((item) => item.bookId !== bookId),
})

/**
 * Removes the book's old entry before adding the new one, so a book is planned once at most and
 * moves to the end. An amount of zero or less just removes it.
 */
export function withPlanned(settings: Planned, bookId: string, amount: number, today: string): ReadingPlan {
  const { items } = withoutPlanned(settings, bookId, today)
  return { date: today, items: amount > 0 ? [...items, { bookId, amount }] : items }
}

export interface PlanRow {
  book: Book
  amount: number
  /** How much of the book was read today, even before it was planned. */
  done: number
  met: boolean
}

export interface LogRow {
  book: Book
  session: ReadingSession
}

export const sessionsOn = (books: readonly Book[], day: string): LogRow[] =>
  books.flatMap((book) =>
    book.sessions.filter(({ date }) => date === day).map((session) => ({ book, session })),
  )

export function planProgress(items: ReadingPlan['items'], books: readonly Book[], today: string): PlanRow[] {
  return items.flatMap(({ bookId, amount }) => {
    const book = books.find(({ id }) => id === bookId)
    // A planned book that is not among the given books gets no row. Its item stays in the plan.
    if (!book) return []
    // Sums all of today's sessions: 10 and 20 pages make 30, which meets a plan of 30.
    const done = sessionsOn([book], today).reduce((sum, { session }) => sum + session.amount, 0)
    return [{ book, amount, done, met: done >= amount }]
  })
}

export function dayTotals(rows: readonly LogRow[]): { pages: number; minutes: number } {
  const totals = { pages: 0, minutes: 0 }
  // The unit belongs to the book and not to the session, so changing it moves all its sessions to
  // the other total.
  for (const { book, session } of rows) totals[unitMeta(book.unit).id] += session.amount
  return totals
}
