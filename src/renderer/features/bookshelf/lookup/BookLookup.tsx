/*
 * Lets the user search the online catalogue for a book and copy one result into its empty fields.
 * The hook holds the search status and results; the component adds the picked result and any error
 * from storing its cover. A pick loads the cover first, then compares the candidate with the book
 * as it is by then, sends one patch to the parent and closes the list. Each result uses the same
 * matching to announce beforehand what it would fill.
 */
import { LoaderCircle, Search } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { Button } from '@/components/ui/Button'
import type { VocabularyItem } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import type { Patch } from '@/workspace/records/types'
import { storeCover } from '../covers'
import type { Book } from '../model'
import {
  applyCandidate,
  describeFill,
  fetchCandidateCover,
  findBooks,
  hasCover,
  type BookCandidate,
} from './candidates'

/**
 * 'done' covers an empty result list as well; 'failed' means that findBooks resolved to null.
 */
type State = 'idle' | 'loading' | 'done' | 'failed'

/**
 * Loading keeps the label 'Find', so the button's accessible name does not change during the
 * search; the spinner shows the progress.
 */
const LABELS = { idle: 'Find', loading: 'Find', done: 'Close', failed: 'Try again' }

/** Searches the catalogue. A late response is ignored if the user has started another search or closed this one. */
function useBookLookup() {
  // Status and results share one state value, so no render can pair a new status with the results
  // of an earlier search.
  const [state, setState] = useState<{ status: State; results: readonly BookCandidate[] }>({
    status: 'idle',
    results: [],
  })
  // Counts searches and cancellations. It is a ref because a waiting search must read the newest
  // number after its await, and a change to it needs no render.
  const latestSearch = useRef(0)
  // Unmounting also raises the number, so a response that arrives afterwards no longer matches.
  // `void` keeps the cleanup from returning the number.
  useEffect(() => () => void (latestSearch.current += 1), [])
  return {
    ...state,
    search: async ({ title, author }: Book) => {
      // If search 1 is still waiting when search 2 starts, the ref holds 2, so the answer to
      // search 1 fails the comparison below and is dropped.
      const searchId = ++latestSearch.current
      setState({ status: 'loading', results: [] })
      const results = await findBooks(title, author)
      if (searchId === latestSearch.current)
        setState({ status: results ? 'done' : 'failed', results: results ?? [] })
    },
    reset: () => {
      // Without this step, a search still in progress could reopen the list after it was closed.
      latestSearch.current += 1
      setState({ status: 'idle', results: [] })
    },
  }
}

interface BookLookupProps {
  /** Includes text that the user is still typing. */
  book: Book
  /** Returns the current id of the book. */
  idOf: () => string
  /**
   * Candidates' subjects are matched against the labels of these; the patch receives their ids.
   */
  genres: readonly VocabularyItem[]
  onPatch: (fields: Patch<Book>) => void
}

/**
 * Fills the empty fields of a book from the online catalogue. Nothing is sent there before the user presses the button.
 */
export function BookLookup(props: BookLookupProps) {
  const { book, genres } = props
  const { status, results, search, reset } = useBookLookup()
  const [picked, setPicked] = useState<BookCandidate | null>(null)
  const [error, setError] = useState<string | null>(null)
  // Gives `pick` the newest props after its awaits. Its own `book` stays the one from the render
  // in which the user clicked.
  const now = useRef(props)
  // Has no dependency list, so it runs after every render and the ref follows each keystroke.
  useEffect(() => {
    now.current = props
  })
  const isLoading = status === 'loading'
  // The two trimmed lengths are added together: the author 'Li' alone is enough, and so are 'A'
  // and 'B', but ' A ' with no author counts as 1 and is not.
  const canSearch = book.title.trim().length + book.author.trim().length >= 2

  // While `picked` is set, every result is disabled, so a second pick cannot start before this one
  // ends.
  async function pick(candidate: BookCandidate) {
    setPicked(candidate)
    // Only a new pick clears the message. It therefore stays visible after the reset at the end
    // has removed the results.
    setError(null)
    // A book that already has a cover skips the download. A failed download gives null, and the
    // text fields are still filled.
    const picture = book.cover ? null : await fetchCandidateCover(candidate)
    // The user may have filled in fields or a cover while the picture was loading.
    let cover = picture !== null && !now.current.book.cover
    // A cover that cannot be stored must not cost the user the other fields, so the failure is
    // shown as a message and the patch goes ahead without `cover`.
    try {
      if (picture && cover) await storeCover(now.current.idOf, picture)
    } catch (reason) {
      cover = false
      setError(reason instanceof Error ? reason.message : 'That image could not be read.')
    }
    // Built after the awaits, so a publisher typed in the meantime is kept. `cover: true` is
    // included only once the picture has been stored; spreading `false` adds no key.
    const patch = { ...applyCandidate(now.current.book, candidate, genres), ...(cover && { cover }) }
    // The book may have been completed during the wait, which leaves nothing to send.
    if (Object.keys(patch).length > 0) now.current.onPatch(patch)
    setPicked(null)
    reset()
  }

  return (
    <section aria-label="Catalogue" className="rounded-box border border-border bg-fill-1 text-small">
      <div className="flex items-center gap-2 py-1.5 pr-1.5 pl-3">
        <span aria-live="polite" className="min-w-0 flex-1 text-muted-foreground">
          {isLoading ? 'Looking…' : 'Fill this in from the catalogue'}
        </span>
        <Button
          variant="secondary"
          size="sm"
          className="h-7"
          title={
            canSearch
              ? 'Searches openlibrary.org for this title and author'
              : 'Type a title or an author first'
          }
          aria-disabled={isLoading || (!canSearch && status !== 'done') || undefined}
          onClick={() => {
            // In 'done' the button closes the list, which is why it stays enabled then even if the
            // title and author have since been cleared. After a failure it searches again with the
            // current text.
            if (status === 'done') reset()
            else void search(book)
          }}
        >
          {isLoading ? <LoaderCircle className="animate-spin" /> : status === 'idle' && <Search />}
          {LABELS[status]}
        </Button>
      </div>
      {status === 'done' && results.length === 0 && (
        <p className="border-t border-border px-3 py-2.5 text-muted-foreground">
          Nothing found. Open Library is thin outside English-language trade publishing — fill the fields in
          by hand, and add a cover from the image above.
        </p>
      )}
      {status === 'failed' && (
        <p role="alert" className="border-t border-border px-3 py-2.5 text-danger-text">
          The catalogue could not be reached. Check your connection, or fill the fields in by hand.
        </p>
      )}
      {results.length > 0 && (
        <ul
          data-lenis-prevent
          className="max-h-64 overflow-y-auto overscroll-contain border-t border-border p-1"
        >
          {results.map((candidate) => (
            <li key={candidate.id}>
              <Candidate
                candidate={candidate}
                book={book}
                genres={genres}
                busy={candidate === picked}
                disabled={picked !== null}
                onPick={() => void pick(candidate)}
              />
            </li>
          ))}
        </ul>
      )}
      {error && (
        <p role="alert" className="border-t border-border px-3 py-2.5 text-danger-text">
          {error}
        </p>
      )}
    </section>
  )
}

interface CandidateProps extends Pick<BookLookupProps, 'book' | 'genres'> {
  candidate: BookCandidate
  /**
   * True for the one candidate being applied, found by object identity. `disabled` is true for all
   * of them during that time.
   */
  busy: boolean
  disabled: boolean
  onPick: () => void
}

function Candidate({ candidate, book, genres, busy, disabled, onPick }: CandidateProps) {
  const { title, author, publisher, year, pages, thumb } = candidate
  // Recomputed from the live book, so the text shrinks as the user types. The cover is promised on
  // the strength of its id alone, before any download, and may still be left out by `pick`.
  const fill = describeFill(applyCandidate(book, candidate, genres), !book.cover && hasCover(candidate))
  // Gives, for example, '1984 · Harbour Press · 320 pp'. A null year, an empty publisher and a
  // page count of null or 0 are filtered out, so no stray separators remain.
  const edition = [year, publisher, pages && pages > 0 && `${pages} pp`].filter(Boolean).join(' · ')
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onPick}
      className="flex w-full gap-3 rounded-menu p-2 text-left focus-ring -outline-offset-2 transition-colors enabled:hover:bg-fill-2"
    >
      <span className="relative grid aspect-2/3 w-10 shrink-0 place-items-center self-start overflow-hidden rounded-check bg-fill-3">
        {thumb && <img src={thumb} alt="" className="size-full object-cover" />}
        {busy && (
          <span className="absolute inset-0 grid place-items-center bg-black/45 text-white">
            <LoaderCircle className="size-4 animate-spin" />
          </span>
        )}
      </span>
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 font-medium">{title || 'Untitled'}</span>
        {author && <span className="block truncate text-soft-foreground">{author}</span>}
        {edition && (
          <span className="block truncate text-label text-muted-foreground tabular-nums">{edition}</span>
        )}
        <span className={cx('block text-label', fill ? 'text-primary-strong' : 'text-muted-foreground')}>
          {fill ? `Fills ${fill}` : 'Nothing left to fill from this one'}
        </span>
      </span>
    </button>
  )
}
