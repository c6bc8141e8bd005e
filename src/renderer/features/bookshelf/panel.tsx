/*
 * Renders the panel in which one book is viewed and edited. Text fields go through a shared draft
 * from `useDraft`, whose `write` callbacks turn typed text into a patch, while choices such as
 * status, unit, days, rating and colour patch the book at once. Both routes meet in `patch`, which
 * adds the book's id and calls `onPatch` of the caller. Covers, deletion and the reading log have
 * callbacks of their own. Changes that depend on other fields are passed as functions, so that
 * they are computed from the book handed to them and not from the one last rendered.
 */
import { useState } from 'react'
import { DayField } from '@/components/page/panel/DayField'
import {
  GrowingText,
  LineText,
  NotesText,
  PanelField,
  PanelPair,
  VocabularyField,
  borderlessStyles,
} from '@/components/page/panel/panelFields'
import { PanelBoundary } from '@/components/page/panel/PanelBoundary'
import { PanelFrame, usePanelLocked } from '@/components/page/panel/PanelFrame'
import { useDraft } from '@/components/page/panel/useDraft'
import { Button } from '@/components/ui/Button'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { ColorSwatches } from '@/components/ui/fields/ColorSwatches'
import { ProgressBar } from '@/components/ui/ProgressBar'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import type { Patch } from '@/workspace/records/types'
import { books } from './data'
import { AmountField } from './details/AmountField'
import { CoverField } from './details/CoverField'
import { SessionLog } from './details/SessionLog'
import { BookLookup } from './lookup/BookLookup'
import { looksUnidentified } from './lookup/candidates'
import {
  formatAmount,
  progressOf,
  remainingOf,
  sanitiseLink,
  STATUSES,
  unitMeta,
  UNITS,
  withFinishDay,
  withLength,
  withPosition,
  withStatusEffects,
  type Book,
} from './model'
import { EbookLink } from './parts'
import { BookQuotes } from './quotes/BookQuotes'
import type { BookshelfSettings } from './settings'

interface BookDetailPanelProps {
  /** Use `ids.key(book.id)` as the React key of the panel, so that it stays mounted when the book's id changes. */
  book: Book
  /**
   * Scopes the drafts together with the book's id. The lookup also uses it to ask for the book's
   * current id when it needs it, because the id may have changed since the render.
   */
  pageId: string
  /**
   * `lookup` decides whether a book that looks unidentified gets the lookup at all, and `genres`
   * is the vocabulary for both the lookup and the genre field.
   */
  settings: BookshelfSettings
  /**
   * Not the final answer: `usePanelLocked` turns it into the value that the cover and the quotes
   * receive.
   */
  locked?: boolean | undefined
  /** Every new number focuses the title. */
  titleFocusKey?: number | undefined
  /**
   * `fields` may be a function of the current book as well as a plain object, so an implementation
   * has to handle both.
   */
  onPatch: (bookId: string, fields: Patch<Book>) => void
  /**
   * A null file asks for the removal of the present cover.
   */
  onCover: (book: Book, picked: File | null) => Promise<void>
  onDelete: (bookId: string) => void
  /**
   * Gets no amount. The Log button and the session list both just name the book, so the caller has
   * to find out how much was read.
   */
  onLog: (book: Book) => void
  onUnlog: (book: Book, sessionId: string) => void
  onClose: () => void
  /** Opens the genres in the settings of the page. */
  onOpenSettings: () => void
}

/**
 * Both null and 0 become an empty text, so that the field shows its placeholder instead of a zero;
 * 120 becomes "120".
 */
const amountText = (amount: number | null) => (amount ? String(amount) : '')

/**
 * The body is a component of its own so that its hooks, among them `usePanelLocked` and
 * `useDraft`, run below `PanelBoundary` in the tree.
 */
export const BookDetailPanel = (props: BookDetailPanelProps) => (
  <PanelBoundary {...props} records={books} id={props.book.id}>
    <BookPanel {...props} />
  </PanelBoundary>
)

/**
 * `titleFocusKey` is also the React key of the title field. A new number therefore remounts that
 * field, which lets `autoFocus` act again on a panel that is already open. The default of 0 does
 * not ask for focus, but a book without a title gets it anyway.
 */
function BookPanel(props: BookDetailPanelProps) {
  const { book, pageId, settings, titleFocusKey = 0, onLog, onClose, onOpenSettings } = props
  // These are the stored values. The lookup is given the drafted title, author, publisher and
  // length instead, so that it works with what is on the screen. An empty or unreadable length
  // becomes null there, because `Number` yields 0 or NaN for it.
  const { id, title, author, publisher, notes, link, unit, length, position } = book
  const locked = usePanelLocked(props.locked)
  // Uses the id of this render, so after the book has got another id, the next render patches
  // under the new one.
  const patch = (fields: Patch<Book>) => props.onPatch(id, fields)
  // Holds the refused text itself rather than a flag, so that the warning can be tied to exactly
  // that text.
  const [refusedLink, setRefusedLink] = useState<string | null>(null)
  // Each entry pairs the stored text with the way to write it back. Title, author and publisher
  // are trimmed, but notes are kept as typed, including blank lines at the end. `quote` and
  // `quotePage` have no `write`, because they belong to no field of the book: `BookQuotes` turns
  // them into a quote when the user saves.
  const draft = useDraft(books, pageId, id, {
    title: { stored: title, write: (text) => patch({ title: text.trim() }) },
    author: { stored: author, write: (text) => patch({ author: text.trim() }) },
    publisher: { stored: publisher, write: (text) => patch({ publisher: text.trim() }) },
    link: { stored: link ?? '', write: (text) => patch({ link: sanitiseLink(text).link }), exact: true },
    notes: { stored: notes, write: (text) => patch({ notes: text }), limit: 'text' },
    position: {
      stored: amountText(position),
      // The new position has to be worked out against the book as it is at the time of writing,
      // hence the function. `withLength` below gets by with the text alone.
      write: (text) => patch((now) => withPosition(text, now)),
      always: true,
      number: true,
    },
    length: {
      stored: amountText(length),
      write: (text) => patch(withLength(text)),
      always: true,
      number: true,
    },
    quote: { stored: '' },
    quotePage: { stored: '' },
  })
  const isRefused = refusedLink === draft.link.value
  // A fraction and not a percentage: 0.25 fills the bar to 25. Null leaves the bar empty.
  const progress = progressOf(book)
  // Null makes the hint say that no length is set. Check for null and not for falsiness, since 0
  // left is a proper result for a finished book.
  const remaining = remainingOf(book)
  // The suffix of both amounts. The position shows it only when the field has text, so that it
  // does not follow the placeholder; the length shows it even when empty.
  const { short } = unitMeta(unit)
  // Every unit other than minutes reads "On page". The text is both the accessible name and the
  // placeholder of the position.
  const placeName = unit === 'minutes' ? 'Minutes in' : 'On page'

  return (
    <PanelFrame records={books} locked={props.locked} onDelete={() => props.onDelete(id)} onClose={onClose}>
      <div className="flex gap-4">
        <CoverField
          book={book}
          locked={locked}
          onPick={(file) => props.onCover(book, file)}
          onRemove={() => void props.onCover(book, null)}
          onRate={(rating) => patch({ rating })}
        />
        <div className="flex min-w-0 flex-1 flex-col">
          <GrowingText
            {...draft.title}
            key={titleFocusKey}
            aria-label="Title"
            placeholder="Title"
            autoFocus={titleFocusKey > 0 || !title || draft.title.autoFocus}
            className="font-display text-dialog"
          />
          <GrowingText
            {...draft.author}
            aria-label="Author"
            placeholder="Author"
            className="mt-0.5 text-muted-foreground"
          />
          <ColorSwatches value={book.color} onChange={(color) => patch({ color })} className="mt-auto pt-3" />
        </div>
      </div>
      {settings.lookup && looksUnidentified(book) && (
        <BookLookup
          book={{
            ...book,
            title: draft.title.value,
            author: draft.author.value,
            publisher: draft.publisher.value,
            length: Number(draft.length.value) || null,
          }}
          idOf={() => books.page(pageId).ids.current(id)}
          genres={settings.genres}
          onPatch={patch}
        />
      )}
      <PanelField
        label="Progress"
        hint={
          remaining === null
            ? 'No length set'
            : `${asPercent(progress)}% · ${formatAmount(remaining, unit)} left`
        }
      >
        <ProgressBar
          percent={100 * (progress ?? 0)}
          ink={book.status === 'abandoned' ? 'bg-muted-foreground/50' : undefined}
          className="mt-1.5 h-2"
        />
        <div className="mt-2.5 flex items-center gap-2 text-small text-muted-foreground">
          <AmountField
            {...draft.position}
            aria-label={placeName}
            placeholder={placeName}
            suffix={draft.position.value && short}
          />
          of
          <AmountField {...draft.length} aria-label="Length" placeholder="—" suffix={short} />
          <Button
            variant="secondary"
            size="sm"
            title="Add to the reading log and move the bookmark"
            onClick={() => onLog(book)}
            className="ml-auto"
          >
            Log
          </Button>
        </div>
      </PanelField>
      <PanelPair>
        <PanelField label="Status">
          <ChoiceField
            aria-label="Status"
            className={borderlessStyles}
            options={STATUSES}
            value={book.status}
            onChange={(status) => patch((now) => withStatusEffects(status, now))}
          />
        </PanelField>
        <PanelField
          label={
            <span
              title="Changing this reinterprets the length, the bookmark and every logged session."
              className="cursor-help decoration-dotted underline-offset-2 hover:underline"
            >
              Measured in
            </span>
          }
        >
          <ChoiceField
            aria-label="Measured in"
            className={borderlessStyles}
            options={UNITS}
            value={unitMeta(unit).id}
            onChange={(next) => patch({ unit: unitMeta(next).id })}
          />
        </PanelField>
      </PanelPair>
      <PanelPair>
        <PanelField label="Started">
          <DayField
            label="Started"
            empty="Not started"
            value={book.dateStarted}
            onChange={(dateStarted) => patch({ dateStarted })}
          />
        </PanelField>
        <PanelField label="Finished">
          <DayField
            label="Finished"
            empty="Not finished"
            value={book.dateFinished}
            onChange={(day) => patch((now) => withFinishDay(day, now))}
          />
        </PanelField>
      </PanelPair>
      <VocabularyField
        label="Genre"
        noun="genres"
        placeholder="No genre"
        options={settings.genres}
        value={book.genres}
        onChange={(genres) => patch({ genres })}
        onOpenSettings={onOpenSettings}
      />
      <PanelField label="Publisher">
        <LineText {...draft.publisher} aria-label="Publisher" placeholder="Unknown" />
      </PanelField>
      <PanelField label="E-book link">
        <div className="flex items-center gap-1">
          <LineText
            {...draft.link}
            aria-label="E-book link"
            aria-invalid={isRefused || undefined}
            placeholder="https://…"
            onCommit={() => {
              // The check runs on commit and not on each key, because a half-typed address would
              // be refused all the time.
              const { rejected } = sanitiseLink(draft.link.value)
              // A link that passes also clears an earlier refusal. A refused one stays in the
              // field, where the user can correct it.
              setRefusedLink(rejected ? draft.link.value : null)
              // This handler replaces the `onCommit` that the spread of the draft supplies, so the
              // draft's own has to be called here. Leaving it out for a refused text keeps that
              // commit from going through.
              if (!rejected) draft.link.onCommit()
            }}
          />
          <EbookLink link={link} />
        </div>
        <p className={cx('mt-1 text-label', isRefused ? 'text-danger-text' : 'text-muted-foreground')}>
          {isRefused
            ? 'Only http:// and https:// links can be stored — anything else would be handed to the OS to launch.'
            : 'Opens in your browser. Nuvra never fetches anything from it.'}
        </p>
      </PanelField>
      <SessionLog
        book={book}
        onRemove={(sessionId) => props.onUnlog(book, sessionId)}
        onLog={() => onLog(book)}
      />
      <BookQuotes
        book={book}
        pageId={pageId}
        locked={locked}
        draft={{ text: draft.quote, page: draft.quotePage }}
        onPatch={patch}
      />
      <PanelField label="Note">
        <NotesText
          {...draft.notes}
          aria-label="Note"
          placeholder="What you thought, or where you left off."
          rows={2}
        />
      </PanelField>
    </PanelFrame>
  )
}
