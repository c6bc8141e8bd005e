import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { RowsTable } from '@/components/page/rows/RowsTable'
import { useRowGestures } from '@/components/page/rows/useRowGestures'
import { useRowView } from '@/components/page/rows/useRowView'
import { FirstRows } from '@/components/page/states'
import { useRowsPage, type RowsPage } from '@/components/page/useRowsPage'
import { TableSkeleton } from '@/components/table/TableSkeleton'
import { BookshelfIcon } from '@/workspace/pageGlyphs'
import type { PageProps } from '@/workspace/types'
import { bookMenu } from './bookMenu'
import { books } from './data'
import { BOOK_QUERY, duplicateOf, emptyBook, withSession, withStatusEffects, type Book } from './model'
import { useLogReading } from './parts'
import { useBookshelfSettings } from './settings'
import { BOOK_COLUMNS } from './table/columns'
import { BookToolbar } from './toolbar'

const describeRemoval = ({ sessions }: Book) => {
  const along = sessions.length === 1 ? 'session' : 'sessions'
  return sessions.length > 0
    ? `It will be removed from this page, along with ${sessions.length} logged reading ${along}. You can undo it — the cover image cannot be brought back.`
    : 'It will be removed from this page. You can undo it.'
}

export function BookshelfPage({ page, space, bare = false }: PageProps) {
  const { settings, update: updateSettings } = useBookshelfSettings(page.id)

  const rows = useRowsPage<Book>({ page, records: books, titleOf: ({ title }) => title })
  const { locked } = rows
  const view = useRowView({ rows, query: BOOK_QUERY, ranked: settings.sinkFinished })

  const gestures = useRowGestures({
    rows,
    view,
    make: (fields) => emptyBook({ ...settings.defaults, ...fields }),
    copy: duplicateOf,
    confirmDelete: settings.confirmDelete,
    describeRemoval,
    nameColumn: 'title',
    bare,
  })

  /** Books stay where they are while reading moves them on. */
  const patch: RowsPage<Book>['patch'] = (id, fields, label, how) => {
    const keepOrder = typeof fields === 'function' || 'status' in fields || 'dateFinished' in fields
    if (keepOrder) rows.freeze(view.visible)
    rows.patch(id, fields, label, { keepOrder, ...how })
  }
  const toggleRead = ({ id, status }: Book) =>
    status === 'read'
      ? patch(id, (book) => withStatusEffects('reading', book), 'reopen book')
      : patch(id, (book) => withStatusEffects('read', book), 'finish book')

  const { logReading, logDialog } = useLogReading(rows.all, rows.ids, ({ id }, amount, day) =>
    patch(id, (book) => withSession(book, amount, day) ?? {}, 'log reading'),
  )

  return (
    <RowsPageFrame rows={rows} space={space} bare={bare}>
      <RowsBody
        rows={rows}
        skeleton={<TableSkeleton />}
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
          toolbar={(width) => (
            <BookToolbar {...view.toolbar} {...gestures.toolbar} width={width} genres={settings.genres} />
          )}
        />
      </RowsBody>
      {logDialog}
    </RowsPageFrame>
  )
}
