/*
 * Asks for an amount and a day and hands both to the caller, without changing the book itself. The
 * dialog shell shows the title, and the form inside holds the typed text and the chosen day. Each
 * keystroke recomputes the amount, which feeds the preview sentence and decides whether the form
 * can be submitted.
 */
import { Calendar as CalendarIcon } from 'lucide-react'
import { useId, useState } from 'react'
import { Button } from '@/components/ui/Button'
import { DayPicker } from '@/components/ui/fields/DayPicker'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/components/ui/layers/Dialog'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { asPercent } from '@/lib/percent'
import { useToday } from '@/lib/useToday'
import { AmountInput } from './AmountInput'
import { formatAmount, progressOf, remainingOf, titleOf, unitMeta, type Book } from '../model'

/**
 * Describes where the bookmark will be. An amount past the end of the book is allowed: the last page may be counted
 * twice.
 */
function describeBookmark(book: Book, amount: number): string {
  const { length, unit } = book
  const next = book.position + amount
  // Without a length, or with 0, there is no end to measure against, so neither a percentage nor a
  // limit is given: 40 + 15 pages is "55 pages in".
  if (!length) return `Leaves you ${formatAmount(next, unit)} in`
  // The position shown stops at the end of the book. From 180 of 300, an amount of 200 reaches 380
  // but is shown as 300.
  const position = Math.min(next, length)
  // Passes the whole book with the new position, because progress depends on more than the
  // position: a book marked as read stays at 100%.
  const percent = asPercent(progressOf({ ...book, position }))
  // Compares the uncapped sum, as the capped one can't exceed the length. The check of the amount
  // keeps the warning away when nothing is typed and the stored position is already past the end.
  const past = amount > 0 && next > length ? ' — that is past the end' : ''
  return `Leaves you at ${formatAmount(position, unit, false)} of ${formatAmount(length, unit)} · ${percent}%${past}`
}

interface LogReadingProps {
  book: Book
  onLog: (book: Book, amount: number, day: string) => void
  onClose: () => void
}

/** Asks how much of a book was read, and when. */
export function LogReadingDialog({ open, ...form }: LogReadingProps & { open: boolean }) {
  // Takes open out of the props, so that the rest can be passed to the form unchanged.
  const { book, onClose } = form
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent className="md:max-w-sm">
        <DialogHeader>
          <DialogTitle>Log reading</DialogTitle>
          <DialogDescription className="pr-6 wrap-break-word">
            {[titleOf(book), book.author].filter(Boolean).join(' · ')}
          </DialogDescription>
        </DialogHeader>
        <LogForm {...form} />
      </DialogContent>
    </Dialog>
  )
}

/** A component of its own, so that its state is new every time the dialog opens. */
function LogForm({ book, onLog, onClose }: LogReadingProps) {
  const today = useToday()
  const [typed, setTyped] = useState('')
  // Null means that the user has not picked a day. The entry then follows today's date instead of
  // fixing the date at which the form was opened.
  const [chosen, setChosen] = useState<string | null>(null)
  const [picking, setPicking] = useState(false)
  const field = useId()
  const { label, short } = unitMeta(book.unit)
  const day = chosen ?? today
  // An empty field gives 0, so "nothing typed" and "0" are treated alike: the preview shows the
  // current position and logging is blocked.
  const amount = Number(typed)
  // Null or 0 hides the shortcut below, for instance when the book has no length or is at its end.
  const rest = remainingOf(book)
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        // Repeats the condition of the disabled button, so that the rule also holds if the form is
        // submitted in another way.
        if (amount === 0) return
        onLog(book, amount, day)
        // Closes at once, without waiting for onLog, so a failure to store the entry has to be
        // reported elsewhere.
        onClose()
      }}
    >
      <label htmlFor={field} className="mb-1 block text-label text-muted-foreground">
        How much did you read?
      </label>
      <div className="flex gap-2">
        <AmountInput
          id={field}
          autoFocus
          placeholder={label}
          suffix={short}
          value={typed}
          onChange={setTyped}
          className="flex-1"
        />
        <Popover open={picking} onOpenChange={setPicking}>
          <PopoverTrigger asChild>
            <Button variant="secondary" aria-label={`Day, ${day === today ? 'Today' : formatDayDate(day)}`}>
              <CalendarIcon className="text-muted-foreground" />
              {day === today ? 'Today' : formatDayDate(day)}
            </Button>
          </PopoverTrigger>
          <PopoverContent align="end" className="w-auto p-3">
            <DayPicker
              value={day}
              required
              onPick={(next) => {
                setChosen(next)
                // The popover is controlled by this state, so picking a day has to close it
                // explicitly.
                setPicking(false)
              }}
            />
          </PopoverContent>
        </Popover>
      </div>
      {rest !== null && rest > 0 && (
        <Button
          variant="link"
          size="sm"
          className="mt-1 h-7 px-0"
          onClick={() => setTyped(String(Math.round(rest)))}
        >
          The rest of it — {formatAmount(rest, book.unit)}
        </Button>
      )}
      <p
        aria-live="polite"
        className={cx('mt-2 text-small tabular-nums', amount === 0 && 'text-muted-foreground')}
      >
        {describeBookmark(book, amount)}
      </p>
      <DialogFooter>
        <Button variant="secondary" size="sm" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" size="sm" disabled={amount === 0}>
          Log it
        </Button>
      </DialogFooter>
    </form>
  )
}
