/*
 * Draws the bookshelf page as a table or as a shelf of covers, with reading boxes above it and a
 * detail panel for one book. `useRowsPage` supplies the records, and the view, the gestures, the
 * edits and the cover writer are all built from that one `rows` object, so both layouts act on the
 * same books. The chosen layout is kept in the page settings, while the component itself holds
 * just the pending request to focus a title. The boxes, the table, the shelf and the panel share
 * one `logReading`, whose dialog is drawn once, after the page frame.
 */
import { Library, Table2 } from 'lucide-react'
import { useState } from 'react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { sharedItems } from '@/components/page/rows/rowMenu'
import { RowsTable } from '@/components/page/rows/RowsTable'
import { useRowGestures } from '@/components/page/rows/useRowGestures'
import { useRowView } from '@/components/page/rows/useRowView'
import { FirstRows, NothingMatches } from '@/components/page/states'
import { useRowsPage } from '@/components/page/useRowsPage'
import { ViewSwitch, type View } from '@/components/page/ViewSwitch'
import { TableSkeleton } from '@/components/table/TableSkeleton'
import { counted } from '@/lib/counted'
import { usePhone } from '@/lib/useMediaQuery'
import { useCanEdit } from '@/workspace/focusMode'
import { BookshelfIcon } from '@/workspace/pageGlyphs'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import type { PageProps } from '@/workspace/types'
import { bookMenu } from './bookMenu'
import { booksFromCsv, booksToCsv } from './csv'
import { books } from './data'
import { BOOK_QUERY, duplicateOf, emptyBook, type Book } from './model'
import { BookDetailPanel } from './panel'
import { useLogReading } from './parts'
import { useBookshelfSettings, type BookshelfSettings } from './settings'
import { ShelfSkeleton } from './shelf/ShelfSkeleton'
import { ShelfView } from './shelf/ShelfView'
import { BOOK_COLUMNS } from './table/columns'
import { ReadingBoxes } from './reading/ReadingBoxes'
import { BookToolbar } from './toolbar'
import { useBookCover } from './useBookCover'
import { useBookEdits } from './useBookEdits'

const VIEWS: readonly View<BookshelfSettings['view']>[] = [
  { id: 'shelf', label: 'Shelf', icon: Library, hint: 'Covers, and what you are reading now' },
  { id: 'table', label: 'Table', icon: Table2, hint: 'Every field, in a grid' },
]

/**
 * Gives the sentence for the delete confirmation. A book with sessions also names their number,
 * because its reading log goes with it.
 */
const describeRemoval = ({ sessions }: Book) =>
  sessions.length > 0
    ? `It will be removed from this page, along with ${counted(sessions.length, 'logged reading session')}. You can undo it — the cover image cannot be brought back.`
    : 'It will be removed from this page. You can undo it.'

/**
 * With `bare` set, the boxes and the switch are left out and the table is shown. Both also need at
 * least one book, so an empty page has just its invitation to add the first one.
 */
export function BookshelfPage({ page, space, bare = false }: PageProps) {
  const { settings, update: updateSettings } = useBookshelfSettings(page.id)
  const { openPageSettings } = usePageSettingsDialog()
  const phone = usePhone()
  const canEdit = useCanEdit()
  /** The book that the user wants to rename. `count` grows with every request, so that each one focuses the title. */
  const [titleRequest, setTitleRequest] = useState<{ key: string; count: number } | null>(null)

  // The hooks below all take this object, so it has to be created before them.
  const rows = useRowsPage<Book>({
    page,
    records: books,
    titleOf: ({ title }) => title,
    file: {
      // Both directions need the settings, because the Genres column is built from the genre list
      // of this page.
      write: (all) => booksToCsv(all, settings),
      read: (text) => booksFromCsv(text, settings),
    },
  })
  const { ids, locked, panelRow } = rows
  // Searching, sorting and filtering happen here, once for both layouts. Switching the layout
  // therefore keeps the same `view.visible`.
  const view = useRowView({
    rows,
    query: BOOK_QUERY,
    vocabulary: settings.genres,
    ranked: settings.sinkFinished,
  })
  // A bare page overrides the saved view without writing to the settings, so the full page still
  // opens in the layout that the user picked.
  const shownView = bare ? 'table' : settings.view

  const gestures = useRowGestures({
    rows,
    view,
    // The order of the spreads matters: `fields` come last and win over the defaults of the page.
    // With a default status of 'tbr', a row created with the status 'reading' starts as 'reading'.
    createRow: (fields) => emptyBook({ ...settings.defaults, ...fields }),
    copyRow: duplicateOf,
    confirmDelete: settings.confirmDelete,
    describeRemoval,
    nameColumn: 'title',
    bare,
  })

  // The table gets this `patch` in place of the one in `rows`, and the panel gets it as `onPatch`,
  // so an edit takes the same path from either place.
  const edits = useBookEdits(rows, view.visible)
  const { patch, toggleRead } = edits
  const writeCover = useBookCover(rows)
  // `logReading` only starts the logging for a book. Nothing would appear without `logDialog`,
  // which has to stay in the output below.
  const { logReading, logDialog } = useLogReading(rows.all, ids, edits.log)

  // A function rather than an element, because the layout that draws the toolbar passes in the
  // width. Both layouts receive the same one.
  const toolbar = (width: number) => <BookToolbar {...view.toolbar} {...gestures.toolbar} width={width} />

  return (
    <>
      <RowsPageFrame rows={rows} space={space} bare={bare}>
        {!bare && rows.all.length > 0 && (
          <ReadingBoxes
            settings={settings}
            update={updateSettings}
            books={rows.all}
            ids={ids}
            locked={locked}
            onLog={logReading}
            onOpen={gestures.openDetails}
            onUnlog={edits.unlog}
          />
        )}
        {!bare && rows.all.length > 0 && (
          <ViewSwitch
            label="Bookshelf view"
            views={VIEWS}
            value={shownView}
            onChange={(next) => {
              // Otherwise the other view would open the title editor of a new book again.
              rows.editCell(null, 'picked')
              updateSettings({ view: next })
            }}
            className="mb-3.5"
          />
        )}
        <RowsBody
          rows={rows}
          skeleton={shownView === 'table' ? <TableSkeleton /> : <ShelfSkeleton />}
          empty={
            <FirstRows
              icon={BookshelfIcon}
              title="No books yet"
              description="Add what you are reading, what you mean to read, and what you have finished. Covers, progress and reading goals all follow from the list."
              locked={locked}
              addLabel="New book"
              onAdd={gestures.toolbar.onAdd}
              onFill={rows.fill}
            />
          }
        >
          {shownView === 'table' ? (
            <RowsTable
              rows={{ ...rows, patch }}
              view={view}
              gestures={gestures}
              columns={BOOK_COLUMNS}
              context={{ settings, onToggleRead: toggleRead, onLog: logReading }}
              menu={bookMenu}
              settings={settings}
              onSettings={updateSettings}
              vocabulary={{ items: settings.genres, noun: 'genres', section: 'genres' }}
              striped
              bare={bare}
              toolbar={toolbar}
            />
          ) : (
            <ShelfView
              books={view.visible}
              ids={ids}
              selectedId={rows.selectedId}
              reveal={rows.reveal}
              toolbar={toolbar}
              empty={
                <NothingMatches
                  description="No book matches the current search and filters."
                  onClear={view.showAll}
                />
              }
              tools={{
                locked,
                onSelect: phone ? gestures.openDetails : ({ id }) => rows.select(id),
                onOpenDetails: gestures.openDetails,
                onLog: logReading,
                // Looks the book up by id when the menu is asked for, so the entries fit its
                // present state. If the book is gone by then, the menu is empty.
                menuOf({ id }) {
                  const book = rows.find(id)
                  if (!book) return []
                  return bookMenu(
                    book,
                    { locked, onLog: logReading, onToggleRead: toggleRead },
                    sharedItems(book, {
                      rows,
                      gestures,
                      onRename:
                        canEdit &&
                        (() => {
                          // A shelf has no title cell to edit, so renaming opens the detail panel
                          // and then asks it to focus the title.
                          gestures.openDetails(book)
                          // The count carries on from the last request, even if that was for
                          // another book. Two requests in a row give 1 and then 2, so
                          // `titleFocusKey` changes although the panel is already open. The key is
                          // made with `ids.key`, as it is where the panel compares it.
                          setTitleRequest((last) => ({
                            key: ids.key(book.id),
                            count: (last?.count ?? 0) + 1,
                          }))
                        }),
                    }),
                  )
                },
              }}
            />
          )}
        </RowsBody>
      </RowsPageFrame>
      {logDialog}

      {panelRow && (
        <BookDetailPanel
          key={ids.key(panelRow.id)}
          book={panelRow}
          pageId={page.id}
          settings={settings}
          locked={locked}
          titleFocusKey={titleRequest?.key === ids.key(panelRow.id) ? titleRequest.count : 0}
          onPatch={patch}
          onCover={writeCover}
          onDelete={gestures.remove}
          onLog={logReading}
          onUnlog={edits.unlog}
          onClose={() => {
            // Without this, opening the panel of the same book later would pass the old count
            // again instead of 0, and so ask for the title to be focused though nobody chose to
            // rename.
            setTitleRequest(null)
            rows.closePanel()
          }}
          onOpenSettings={() => void openPageSettings(page.id, 'genres')}
        />
      )}
    </>
  )
}
