import { useEffect } from 'react'
import { useToday } from '@/lib/useToday'
import type { RowIds } from '@/workspace/records/ids'
import type { Book } from '../model'
import type { useBookshelfSettings } from '../settings'
import { planProgress, todaysPlan, withoutPlanned, withPlanned } from './dailyPlan'
import { ReadingGoals } from './ReadingGoals'
import { ReadingToday } from './ReadingToday'

type Settings = Pick<ReturnType<typeof useBookshelfSettings>, 'settings' | 'update'>

interface ReadingBoxesProps extends Settings {
  /** All books of the page. */
  books: readonly Book[]
  ids: RowIds
  locked: boolean
  onLog: (book: Book) => void
  onOpen: (book: Book) => void
  onUnlog: (book: Book, sessionId: string) => void
}

/**
 * Today's reading and the reading goals. The plan and the goals are settings of the page, so undo does not cover them.
 */
export function ReadingBoxes({ settings, update, ids, ...props }: ReadingBoxesProps) {
  const { books, locked } = props
  const today = useToday()
  const planned = todaysPlan(settings, today)
  const items = planned.map((item) => ({ ...item, bookId: ids.current(item.bookId) }))

  // The plan may contain the temporary id of a new book. Only this window knows which id the server has given it, so
  // the plan has to be updated here.
  const hasOldIds = items.some(({ bookId }, index) => bookId !== planned[index]?.bookId)
  useEffect(() => {
    if (hasOldIds) update({ plan: { date: today, items } })
  })

  return (
    <div className="mb-5 grid grid-cols-[repeat(auto-fit,minmax(min(100%,19rem),1fr))] gap-4">
      {settings.showToday && (
        <ReadingToday
          {...props}
          planned={planProgress(items, books, today)}
          onPlan={({ id }, amount) =>
            update((now) => ({ ...now, plan: withPlanned(now, id, amount, today) }))
          }
          onUnplan={({ id }) => update((now) => ({ ...now, plan: withoutPlanned(now, id, today) }))}
        />
      )}
      <ReadingGoals
        goals={settings.readingGoals}
        books={books}
        locked={locked}
        onChange={(change) => update((now) => ({ ...now, readingGoals: change(now.readingGoals) }))}
      />
    </div>
  )
}
