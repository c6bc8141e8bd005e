/*
 * Shows the rows of one page as a searchable list and hands the chosen row to the caller. The
 * outer component owns the search text and its field, and the inner one loads the rows, filters
 * them by that text and renders them, so typing filters rows that are already loaded and sends no
 * search to the server. Rows that are not stored yet are shown but cannot be picked. The option
 * styles and the filter are exported, for the page list that leads here and for the tests.
 */
import { ArrowLeft, Search, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { IconButton } from '@/components/ui/IconButton'
import { LongList } from '@/components/page/LongList'
import { moveInList } from '@/components/ui/layers/listKeys'
import { cx } from '@/lib/cx'
import { useMediaQuery } from '@/lib/useMediaQuery'
import { isStoredId } from '@/workspace/records/ids'
import type { Page } from '@/workspace/types'
import type { LinkKind, LinkRow } from './kinds'

export const optionStyles =
  'flex min-h-menu-row w-full items-center gap-2 rounded-menu px-2 text-left text-small/4 focus-ring -outline-offset-2 transition-colors hover:bg-fill-2'

interface RowPickerProps<Row extends LinkRow> {
  kind: LinkKind<Row>
  page: Pick<Page, 'id' | 'name'>
  onBack: () => void
  /**
   * Called only for rows with a stored id, so the caller may save the id in a link.
   */
  onPick: (row: Row) => void
}

export function RowPicker<Row extends LinkRow>({ kind, page, onBack, onPick }: RowPickerProps<Row>) {
  const [query, setQuery] = useState('')
  const field = useRef<HTMLInputElement>(null)
  useEffect(() => field.current?.focus(), [])
  return (
    <div onKeyDown={moveInList}>
      <div className="mb-1 flex items-center gap-1 border-b border-border pb-1">
        <IconButton size="sm" label="Back to pages" onClick={onBack}>
          <ArrowLeft className="size-4" />
        </IconButton>
        <Search aria-hidden className="size-4 shrink-0 text-muted-foreground" />
        <input
          ref={field}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          placeholder={`Search ${page.name}…`}
          aria-label={`Search ${page.name}`}
          className="h-7 min-w-0 flex-1 bg-transparent text-small outline-none"
        />
        {query && (
          <IconButton
            size="sm"
            label="Clear"
            title=""
            onClick={() => {
              // Clearing the text removes this button, which has the focus after a click, so the
              // focus has to go back to the field.
              setQuery('')
              field.current?.focus()
            }}
          >
            <X className="size-3.5" />
          </IconButton>
        )}
      </div>
      {kind.useRows && (
        <Rows useRows={kind.useRows} pageId={page.id} query={query} noun={kind.noun} onPick={onPick} />
      )}
    </div>
  )
}

/**
 * A row without a status, such as one of a kind that has none, counts as not completed.
 */
const isDone = ({ status }: LinkRow) => status === 'done'

/** Returns the rows whose title contains the text, completed ones last. */
export function matchingRows<Row extends LinkRow>(rows: readonly Row[], query: string): Row[] {
  // A blank query becomes an empty string, which every title includes, so all rows are kept.
  const text = query.trim().toLowerCase()
  const found = rows.filter(({ title }) => title.toLowerCase().includes(text))
  // Both passes keep the given order, so rows 1 (done), 2 and 3 come out as 2, 3, 1.
  return [...found.filter((row) => !isDone(row)), ...found.filter(isDone)]
}

interface RowsProps<Row extends LinkRow> {
  /**
   * A hook that is passed as a prop. It has to stay the same while the component is mounted, and a
   * kind without one never mounts this component, so the hook call below is unconditional.
   */
  useRows: NonNullable<LinkKind<Row>['useRows']>
  pageId: string
  query: string
  noun: string
  onPick: (row: Row) => void
}

function Rows<Row extends LinkRow>({ useRows, pageId, query, noun, onPick }: RowsProps<Row>) {
  const { data, isLoading } = useRows(pageId)
  // With a mouse, a title of 32 characters gives a row of 30 px and one of 33 gives 40 px. With a
  // coarse pointer every row has 40 px.
  const byTouch = useMediaQuery('(pointer: coarse)')
  /** In px. A row is as high as `--menu-row`, or higher if its title may need two lines. */
  const heightOf = ({ title }: Row) => (byTouch || title.length > 32 ? 40 : 30)
  const rows = matchingRows(data ?? [], query)
  // This is false when there are rows to show, so the list is rendered only if neither loading,
  // failure nor an empty result has a message.
  const missing = data ? rows.length === 0 && 'Nothing matches.' : `The ${noun}s could not be loaded.`
  const message = isLoading ? `Loading ${noun}s…` : missing
  if (message) return <p className="px-2 py-1.5 text-small text-muted-foreground">{message}</p>
  return (
    <div data-lenis-prevent className="max-h-64 overflow-y-auto overscroll-contain">
      <LongList items={rows} keyOf={({ id }) => id} heightOf={heightOf}>
        {(row) => {
          // A link to the temporary id of a new row would not work any more after the next start.
          const isSaved = isStoredId(row.id)
          // An unsaved row has `aria-disabled` instead of `disabled`, so it can still take the
          // focus and show its title. The click handler therefore has to check `isSaved` itself.
          return (
            <button
              type="button"
              data-option
              aria-disabled={!isSaved || undefined}
              title={isSaved ? undefined : `This ${noun} is still being saved`}
              className={cx(
                optionStyles,
                'h-full',
                'aria-disabled:opacity-50',
                isDone(row) && 'text-muted-foreground',
                query.trim() && row === rows[0] && 'bg-fill-2',
              )}
              onClick={() => isSaved && onPick(row)}
            >
              {row.title.trim() ? (
                <span className="line-clamp-2">{row.title}</span>
              ) : (
                <em className="truncate">{`Untitled ${noun}`}</em>
              )}
            </button>
          )
        }}
      </LongList>
    </div>
  )
}
