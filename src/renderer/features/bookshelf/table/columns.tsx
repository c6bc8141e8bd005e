/*
 * Defines the columns of the book table: how each cell looks, how it is sorted and how it is
 * edited. In the `edit` entries, `read` turns a book into the value for the editor, and `write`
 * turns the editor's value into a patch of the book. Simple fields patch only themselves, while
 * status, position, length and finish day go through functions of the model. The check, rating and
 * link cells have no `edit` entry and handle clicks themselves.
 */
import { ArrowUpRight } from 'lucide-react'
import { CellCheckbox } from '@/components/table/cells/CellCheckbox'
import { Empty } from '@/components/table/cells/cells'
import { ChosenPills } from '@/components/table/cells/ChosenPills'
import { RowName } from '@/components/table/cells/RowName'
import { CHECK_COLUMN, NOTE_COLUMN } from '@/components/table/columns/commonColumns'
import type { RowColumn } from '@/components/table/columns/rowColumn'
import type { FieldSpec } from '@/components/table/types'
import { Rating } from '@/components/ui/fields/Rating'
import { Pill } from '@/components/ui/Pill'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import {
  formatAmount,
  sanitiseAmount,
  STATUSES,
  statusMeta,
  unitMeta,
  withFinishDay,
  withLength,
  withPosition,
  withStatusEffects,
  titleOf,
  type Book,
} from '../model'
import { BookCover } from '../parts'
import type { BookshelfSettings } from '../settings'
import { BookProgress } from './BookProgress'

/** What the cells and the menu of a book need besides the book. */
interface BookContext {
  /**
   * The genre cell needs these, since a book holds only the ids of its genres.
   */
  settings: BookshelfSettings
  onToggleRead: (book: Book) => void
  onLog: (book: Book) => void
}

/**
 * Used in the title cell and again in front of its text field, so the cover stays when editing
 * starts.
 */
const smallCover = (book: Book) => (
  <BookCover book={book} rounded="rounded-[2px]" className="mr-2.5 w-5 max-md:hidden" />
)

const textOrEmpty = (text: string) => (text ? <span className="truncate">{text}</span> : <Empty />)
const mutedTextOrEmpty = (text: string) =>
  text ? <span className="truncate text-muted-foreground">{text}</span> : <Empty />
const day = (date: string | null) => textOrEmpty(formatDayDate(date))

/**
 * Takes the book because the suffix depends on its unit. The columns spread this first and add
 * their own `read` and `write`.
 */
const amount = (book: Book, placeholder: string): Partial<FieldSpec<Book>> => ({
  sanitise: sanitiseAmount,
  placeholder,
  inputMode: 'numeric',
  suffix: unitMeta(book.unit).short,
  align: 'tabular',
})

export const BOOK_COLUMNS: readonly RowColumn<Book, BookContext>[] = [
  {
    ...CHECK_COLUMN,
    // The label names what a click will do, while the tooltip of a read book names its state.
    cell(book, { locked, onToggleRead }) {
      const read = book.status === 'read'
      return (
        <CellCheckbox
          label={`Mark "${titleOf(book)}" ${read ? 'unread' : 'read'}`}
          title={read ? 'Read' : 'Mark as read'}
          checked={read}
          locked={locked}
          onToggle={() => onToggleRead(book)}
        />
      )
    },
  },
  {
    id: 'title',
    label: 'Title',
    width: 'minmax(15rem, 2fr)',
    min: 15,
    sort: 'title',
    cell: (book) => (
      <RowName name={book.title} faded={book.status === 'read'}>
        {smallCover(book)}
      </RowName>
    ),
    edit: {
      // A function and not a plain object, because the cover in front of the field differs from
      // book to book.
      text: (book) => ({
        read: ({ title }) => title,
        // A title of spaces is stored as an empty string, which the cards show as "Untitled book".
        write: (text) => ({ title: text.trim() }),
        placeholder: 'Title',
        before: smallCover(book),
      }),
    },
  },
  {
    id: 'author',
    label: 'Author',
    width: '11rem',
    min: 9,
    phone: 1,
    sort: 'author',
    cell: ({ author }) => textOrEmpty(author),
    edit: {
      text: {
        read: ({ author }) => author,
        write: (text) => ({ author: text.trim() }),
        placeholder: 'Author',
      },
    },
  },
  {
    id: 'status',
    label: 'Status',
    width: '8rem',
    min: 7.5,
    phone: 2,
    sort: 'status',
    cell: ({ status }) => <Pill color={statusMeta(status).color}>{statusMeta(status).label}</Pill>,
    edit: {
      choice: {
        options: STATUSES,
        // The `write` below is the function that `toggleRead` in `useBookEdits` also uses, so both
        // ways of changing the status yield the same patch.
        read: ({ status }) => status,
        write: withStatusEffects,
      },
    },
  },
  {
    id: 'progress',
    label: 'Progress',
    width: '11rem',
    min: 10,
    phone: false,
    sort: 'progress',
    cell: (book) => <BookProgress book={book} />,
    edit: {
      // The unit decides the wording as well: a book measured in minutes asks for "Minutes in",
      // any other for "Page".
      text: (book) => ({
        ...amount(book, book.unit === 'minutes' ? 'Minutes in' : 'Page'),
        // A position of 0 opens as an empty field with its placeholder, so the user need not
        // delete a zero first.
        read: ({ position }) => (position > 0 ? String(position) : ''),
        write: withPosition,
      }),
    },
  },
  {
    id: 'length',
    label: 'Length',
    width: '7rem',
    min: 6,
    align: 'tabular',
    phone: false,
    // Null and 0 both count as no length.
    cell: ({ length, unit }) =>
      length ? (
        <span title={`Measured in ${unitMeta(unit).label.toLowerCase()}`} className="truncate">
          {formatAmount(length, unit)}
        </span>
      ) : (
        <Empty />
      ),
    edit: {
      text: (book) => ({
        ...amount(book, book.unit === 'minutes' ? 'Runtime' : 'Pages'),
        // Mirrors the cell: what is shown as empty also opens as empty.
        read: ({ length }) => (length ? String(length) : ''),
        write: withLength,
      }),
    },
  },
  {
    id: 'dateStarted',
    label: 'Date started',
    width: '9rem',
    min: 9,
    phone: false,
    sort: 'started',
    cell: ({ dateStarted }) => day(dateStarted),
    edit: {
      day: {
        // The editor works with strings, so a missing date becomes an empty one here, and
        // `asDateOnly` converts the text on the way back.
        read: ({ dateStarted }) => dateStarted ?? '',
        write: (text) => ({ dateStarted: asDateOnly(text) }),
      },
    },
  },
  {
    id: 'dateFinished',
    label: 'Date finished',
    width: '9rem',
    min: 9,
    phone: false,
    sort: 'finished',
    cell: ({ dateFinished }) => day(dateFinished),
    edit: {
      day: {
        read: ({ dateFinished }) => dateFinished ?? '',
        // Unlike the start date, this passes the book along, since the patch is made by the model
        // and not just from the date.
        write: (text, book) => withFinishDay(asDateOnly(text), book),
      },
    },
  },
  {
    id: 'genres',
    label: 'Genre',
    width: '10rem',
    min: 9,
    phone: false,
    cell: ({ genres }, { settings }) => <ChosenPills ids={genres} items={settings.genres} />,
    edit: { choices: { read: ({ genres }) => genres, write: (genres) => ({ genres }) } },
  },
  {
    id: 'publisher',
    label: 'Publisher',
    width: '10rem',
    min: 8,
    phone: false,
    cell: ({ publisher }) => mutedTextOrEmpty(publisher),
    edit: {
      text: {
        read: ({ publisher }) => publisher,
        write: (text) => ({ publisher: text.trim() }),
        placeholder: 'Publisher',
      },
    },
  },
  {
    id: 'rating',
    label: 'Rating',
    width: '7.5rem',
    min: 7.5,
    phone: 3,
    sort: 'rating',
    // On a phone an unrated book leaves this cell out.
    hideOnPhone: ({ rating }) => rating === null,
    // Patches the book directly on a click. On a locked page `onChange` is undefined, so the stars
    // have nothing to call.
    cell: ({ id, rating }, { locked, patch }) => (
      <Rating
        value={rating}
        size={15}
        onChange={locked ? undefined : (next) => patch(id, { rating: next })}
      />
    ),
  },
  {
    id: 'link',
    label: 'E-book link',
    width: '7rem',
    min: 6,
    align: 'center',
    phone: false,
    // The click must not bubble, or opening the link would also trigger the click handlers of the
    // elements around it.
    cell: ({ link }) =>
      link ? (
        <a
          href={link}
          title={link}
          target="_blank"
          rel="noreferrer"
          onClick={(event) => event.stopPropagation()}
          className="inline-flex items-center gap-1 rounded-menu px-1 text-small text-soft-foreground focus-ring hover:text-foreground"
        >
          Open
          <ArrowUpRight className="size-3.5" />
        </a>
      ) : (
        <Empty />
      ),
  },
  NOTE_COLUMN,
]
