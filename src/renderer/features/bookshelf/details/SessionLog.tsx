/*
 * Lists what was read on which day, with a button to log more and one on each row to delete that
 * entry. The rows come from a reversed copy of `book.sessions`, so the order is that of logging
 * and not of the dates, and the book's own array is left untouched. Both actions go to the parent,
 * which has to supply the changed book.
 */
import { BookOpenCheck } from 'lucide-react'
import { PanelField } from '@/components/page/panel/panelFields'
import { RemoveLine } from '@/components/page/panel/RemoveLine'
import { Button } from '@/components/ui/Button'
import { counted } from '@/lib/counted'
import { formatDayDate } from '@/lib/dates'
import { formatAmount, type Book } from '../model'

interface SessionLogProps {
  book: Book
  /**
   * Gets the id of the session and not its row position, which would be counted from the wrong end
   * in the reversed list.
   */
  onRemove: (sessionId: string) => void
  onLog: () => void
}

/** The reading sessions of a book, the last entry first. */
export function SessionLog({ book, onRemove, onLog }: SessionLogProps) {
  const { sessions, unit } = book
  // Adds up the full amounts, even where a session ran past the end of the book. A session of 200
  // pages that moved the bookmark only from 180 to 300 still counts as 200 here.
  const total = sessions.reduce((sum, { amount }) => sum + amount, 0)
  const count = counted(sessions.length, 'session')
  return (
    <PanelField label="Reading log" hint={sessions.length > 0 && `${count} · ${formatAmount(total, unit)}`}>
      {sessions.length === 0 ? (
        <p className="py-1 text-small text-muted-foreground">
          Nothing logged. The bookmark above can be set directly — the log is for tracking what you read when.
        </p>
      ) : (
        <ul data-lenis-prevent className="-mx-1.5 max-h-48 overflow-y-auto overscroll-contain">
          {sessions.toReversed().map(({ id, date, amount }) => (
            <li
              key={id}
              className="group flex h-8 items-center gap-2 rounded-control px-1.5 text-small hover:bg-fill-2"
            >
              <span className="flex-1 text-soft-foreground">{formatDayDate(date)}</span>
              <span className="tabular-nums">{formatAmount(amount, unit)}</span>
              <RemoveLine
                aria-label={`Remove the ${formatDayDate(date)} entry`}
                title="Remove — this takes it back off the bookmark too"
                onClick={() => onRemove(id)}
                className="-mr-1"
              />
            </li>
          ))}
        </ul>
      )}
      <Button variant="secondary" size="sm" onClick={onLog} className="mt-1.5">
        <BookOpenCheck />
        Log some reading
      </Button>
    </PanelField>
  )
}
