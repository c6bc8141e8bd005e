/*
 * Shows what is planned and what has been logged today, with buttons to plan or log more. Today's
 * sessions are picked out of the books here, while the plan arrives already measured. A planned
 * book has a progress row until its target is met. After that only its logged sessions remain,
 * each with a tick. Logging, planning, opening and removing are passed to callbacks, and the view
 * changes when new props come back. The only state kept here belongs to the planning popover:
 * whether it is open, which book was chosen and what has been typed.
 */
import { BookOpen, Check, ListPlus, X } from 'lucide-react'
import { useRef, useState, type ReactElement, type ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { IconButton } from '@/components/ui/IconButton'
import { ActionsMenu } from '@/components/ui/layers/menu'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/layers/Popover'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { cx } from '@/lib/cx'
import type { Icon } from '@/lib/menu'
import { asPercent } from '@/lib/percent'
import { useToday } from '@/lib/useToday'
import { AmountInput } from './AmountInput'
import { formatAmount, titleOf, unitMeta, type Book } from '../model'
import { Block } from './Block'
import { dayTotals, sessionsOn, type LogRow, type PlanRow } from './dailyPlan'

interface ReadingTodayProps {
  /** All books of the page. */
  books: readonly Book[]
  /**
   * Includes plans that are already met. They are needed for the ticks and to keep their books out
   * of the planning menu.
   */
  planned: readonly PlanRow[]
  locked: boolean
  onLog: (book: Book) => void
  onOpen: (book: Book) => void
  /**
   * Takes the session's id as well, because a book can have several entries on one day.
   */
  onUnlog: (book: Book, sessionId: string) => void
  onPlan: (book: Book, amount: number) => void
  onUnplan: (book: Book) => void
}

/** What the user wants to read today, and what they have read so far. */
export function ReadingToday(props: ReadingTodayProps) {
  const { books, planned, locked, onLog, onPlan } = props
  // Holds sessions of books in any status, so a book finished today still shows what was read.
  const logged = sessionsOn(books, useToday())
  const reading = books.filter(({ status }) => status === 'reading')
  // With nothing logged or planned and no book being read, even the buttons would have nothing to
  // offer, so the whole block is left out.
  if (logged.length + planned.length + reading.length === 0) return null

  // Pages and minutes are summed apart and a zero sum is dropped from the heading. For example, 30
  // pages and 90 minutes give "30 pages · 1h 30m", while 30 pages alone give no separator.
  const totals = dayTotals(logged)
  // A met plan gets no row of its own. It shows as a tick on each of that book's entries instead.
  const left = planned.filter(({ met }) => !met)
  // Decides on the message, the padding and the line above the footer together. The block can be
  // empty and still be shown when a book is being read.
  const isEmpty = logged.length + left.length === 0
  return (
    <Block
      title="Today"
      aside={[
        totals.pages > 0 && formatAmount(totals.pages, 'pages'),
        totals.minutes > 0 && formatAmount(totals.minutes, 'minutes'),
      ]
        .filter(Boolean)
        .join(' · ')}
    >
      <div className={cx('flex-1', !isEmpty && 'py-1.5')}>
        {left.map((row) => (
          <PlannedRow key={row.book.id} {...props} row={row} />
        ))}
        {isEmpty && <p className="px-4 py-3.5 text-small text-muted-foreground">Nothing logged yet today.</p>}
        {logged.map((row) => (
          <LoggedRow
            key={row.session.id}
            {...props}
            row={row}
            met={planned.some(({ book, met }) => met && book.id === row.book.id)}
          />
        ))}
      </div>
      {!locked && reading.length > 0 && (
        <footer
          className={cx(
            'grid shrink-0 grid-cols-2 divide-x divide-border',
            !isEmpty && 'border-t border-border',
          )}
        >
          <PlanFooter
            books={reading.filter(({ id }) => !planned.some(({ book }) => book.id === id))}
            onPlan={onPlan}
          />
          <BookButton books={reading} icon={BookOpen} onPick={onLog}>
            Log reading
          </BookButton>
        </footer>
      )}
    </Block>
  )
}

/**
 * A title that is blank or only spaces is set in muted italics, and titleOf supplies the text.
 */
function TitleButton({ book, onOpen }: { book: Book; onOpen: (book: Book) => void }) {
  return (
    <button
      type="button"
      title="Open this book"
      onClick={() => onOpen(book)}
      className={cx(
        'line-clamp-2 min-w-0 rounded-check text-left font-medium focus-ring hover:underline',
        !book.title.trim() && 'text-muted-foreground italic',
      )}
    >
      {titleOf(book)}
    </button>
  )
}

/** Visible while the pointer or the focus is in its line, and always on touch screens. */
function RemoveButton(props: { label: string; title?: string | undefined; onClick: () => void }) {
  // The hover and focus classes react to the nearest ancestor with the class "group", so this
  // button has to sit inside an element that uses lineStyles.
  return (
    <IconButton
      {...props}
      size="sm"
      className="size-6 opacity-0 group-hover:opacity-100 group-has-focus-visible:opacity-100 pointer-coarse:opacity-100"
    >
      <X className="size-3.5" />
    </IconButton>
  )
}

/**
 * The "group" class is what lets a line reveal its remove button.
 */
const lineStyles = 'group flex items-center gap-2 px-4 py-1'

interface PlannedRowProps extends Pick<ReadingTodayProps, 'locked' | 'onLog' | 'onOpen' | 'onUnplan'> {
  row: PlanRow
}

/**
 * Shows a plan that is not met yet. With 10 of 30 pages read, the bar stands at a third and the
 * text says "10 of 30 pages". With nothing read it says "30 pages planned".
 */
function PlannedRow({ row, locked, onLog, onOpen, onUnplan }: PlannedRowProps) {
  // The caller passes unmet plans only, so done is below amount here and the bar stays short of
  // full.
  const { book, amount, done } = row
  const wanted = formatAmount(amount, book.unit)
  return (
    <div className={lineStyles}>
      <div className="flex min-w-0 flex-1 flex-col items-start gap-0.5">
        <TitleButton book={book} onOpen={onOpen} />
        <span className="flex w-full items-center gap-3 text-label text-muted-foreground tabular-nums">
          <ProgressBar percent={asPercent(done / amount)} ink="bg-info" className="flex-1" />
          {done > 0 ? `${done} of ${wanted}` : `${wanted} planned`}
        </span>
      </div>
      {!locked && (
        <>
          <RemoveButton label="Remove from today's plan" onClick={() => onUnplan(book)} />
          <IconButton size="sm" label="Log what you read" onClick={() => onLog(book)} className="-mr-1.5">
            <BookOpen className="size-4" />
          </IconButton>
        </>
      )}
    </div>
  )
}

interface LoggedRowProps extends Pick<ReadingTodayProps, 'locked' | 'onOpen' | 'onUnlog'> {
  row: LogRow
  /** Whether today's plan for the book has been met. */
  met: boolean
}

/**
 * Shows one session, so a book read twice today takes two lines. The tick belongs to the book's
 * plan and not to the session: entries of 10 and 20 pages that together meet a plan of 30 are both
 * ticked.
 */
function LoggedRow({ row: { book, session }, met, locked, onOpen, onUnlog }: LoggedRowProps) {
  // Also goes into the label of the remove button, which tells entries of different length apart
  // for screen readers.
  const amount = formatAmount(session.amount, book.unit)
  return (
    <div className={cx(lineStyles, 'min-h-8')}>
      <TitleButton book={book} onOpen={onOpen} />
      {met && (
        <Check role="img" aria-label="Met today's target" className="size-3.5 shrink-0 text-success-text" />
      )}
      <span className="flex-1" />
      {!locked && (
        <RemoveButton
          label={`Remove this ${amount} entry`}
          title="Remove — this takes it back off the bookmark too"
          onClick={() => onUnlog(book, session.id)}
        />
      )}
      <span className="shrink-0 text-small tabular-nums">{amount}</span>
    </div>
  )
}

interface BookButtonProps {
  /** If there are several, a menu asks for one of them. */
  books: readonly Book[]
  icon: Icon
  /**
   * Called at once if there is a single book, otherwise when one is chosen from the menu.
   */
  onPick: (book: Book) => void
  children: ReactNode
}

/** Fills one half of the footer. */
function BookButton({ books, icon: Glyph, onPick, children }: BookButtonProps): ReactElement {
  const [only, ...others] = books
  const single = only && others.length === 0 ? only : undefined
  // Has no click handler of its own when there are several books, because the menu around it does
  // the opening.
  const button = (
    <button
      type="button"
      onClick={single && (() => onPick(single))}
      className="flex h-10 w-full items-center justify-center gap-2 text-small text-muted-foreground focus-ring -outline-offset-2 transition-colors hover:text-foreground data-[state=open]:text-foreground"
    >
      <Glyph className="size-4" />
      {children}
    </button>
  )
  if (single) return button
  return (
    <ActionsMenu
      align="center"
      items={books.map((book) => ({
        id: book.id,
        label: titleOf(book),
        icon: Glyph,
        onSelect: () => onPick(book),
      }))}
    >
      {button}
    </ActionsMenu>
  )
}

/**
 * Asks first for the book and then for the amount. The two steps use different layers: the choice
 * comes from BookButton, the amount from a popover that this component opens itself.
 */
function PlanFooter({ books, onPlan }: Pick<ReadingTodayProps, 'books' | 'onPlan'>) {
  const [open, setOpen] = useState(false)
  // Stays set after closing, so the form is not taken out of the popover while it closes.
  const [chosen, setChosen] = useState<Book | null>(null)
  // The element is there even when no book is left to plan. It holds the left half of the footer,
  // so the log button stays in the right one.
  const anchor = useRef<HTMLDivElement>(null)
  // Sets the book together with the open state, so the popover has a form to show as soon as it
  // opens.
  const choose = (book: Book) => {
    setChosen(book)
    setOpen(true)
  }
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverAnchor asChild>
        <div ref={anchor}>
          {books.length > 0 && (
            <BookButton books={books} icon={ListPlus} onPick={choose}>
              Plan today
            </BookButton>
          )}
        </div>
      </PopoverAnchor>
      <PopoverContent
        aria-label="Plan today"
        className="w-56"
        onCloseAutoFocus={() => {
          // Planning the last available book removes the "Plan today" button, and the focus would
          // be lost to the page body. In that case the first button left in the footer gets it. If
          // the focus is already on another element, it stays there.
          if (document.activeElement === document.body)
            anchor.current?.parentElement?.querySelector('button')?.focus()
        }}
      >
        {chosen && (
          <AmountForm
            key={chosen.id}
            book={chosen}
            onSave={(amount) => {
              setOpen(false)
              onPlan(chosen, amount)
            }}
          />
        )}
      </PopoverContent>
    </Popover>
  )
}

/**
 * Passes on an amount only if it is above zero. Its text starts empty for each chosen book,
 * because the caller uses the book's id as key.
 */
function AmountForm({ book, onSave }: { book: Book; onSave: (amount: number) => void }) {
  // Kept as text, so that an empty field differs from a zero. The unit appears as the placeholder
  // while the field is empty and as a suffix once something is typed.
  const [typed, setTyped] = useState('')
  const { label, short } = unitMeta(book.unit)
  return (
    <form
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would reload the page.
        event.preventDefault()
        // Repeats the condition of the disabled button, so a submit by any route is checked. An
        // empty text converts to 0 and unreadable text to NaN, and neither is above zero.
        if (Number(typed) > 0) onSave(Number(typed))
      }}
    >
      <p className="mb-1.5 line-clamp-2 text-label text-muted-foreground">{titleOf(book)}</p>
      <div className="flex gap-2">
        <AmountInput
          autoFocus
          aria-label={`How many ${label.toLowerCase()}`}
          placeholder={short}
          suffix={typed && short}
          value={typed}
          onChange={setTyped}
          className="flex-1"
        />
        <Button type="submit" disabled={!(Number(typed) > 0)}>
          Plan
        </Button>
      </div>
    </form>
  )
}
