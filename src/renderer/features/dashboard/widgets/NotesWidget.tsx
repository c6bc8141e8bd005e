/*
 * Shows the notes of one page as a dashboard card. `useWidgetRows` turns the widget props and a
 * description of the records into one row state, whose parts are spread over the card, the toolbar
 * and the list, so that these work on the same rows. Opening a note leads to its own route through
 * the tabs, while pinning patches the note and leaves the dashboard open.
 */
import { Pin } from 'lucide-react'
import { IconButton } from '@/components/ui/IconButton'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { notes } from '@/features/notes/data'
import { emptyNote, NOTE_QUERY, type Note } from '@/features/notes/model'
import { useNoteSettings } from '@/features/notes/settings'
import { NoteToolbar } from '@/features/notes/toolbar'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { itemRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { useWidgetRows } from '../card/useWidgetRows'
import { WidgetCard } from '../card/WidgetCard'
import { WidgetList } from '../card/WidgetList'
import { NOTHING_MATCHES, WidgetNote } from '../card/WidgetNote'
import type { WidgetProps } from '../card/widgetProps'
import { RowTitle, WidgetRow } from '../card/WidgetRow'

export function NotesWidget(props: WidgetProps) {
  const { page } = props
  const { settings } = useNoteSettings(page.id)
  const { openPath } = useTabs()
  const rows = useWidgetRows(props, {
    records: notes,
    query: NOTE_QUERY,
    vocabulary: settings.tags,
    titleOf: ({ title }) => title,
  })
  // The card counts `all` but decides by `visible` whether it is empty. With 4 notes of which 1
  // matches, the summary is “4 total”; if none matches, there is no summary and the body says so.
  // The text for a page without notes needs `all` to be empty too.
  const { all, visible, locked } = rows

  // A new tab stores its address, so the note is opened only when it has its id from the server.
  const add = () =>
    rows.add(emptyNote(settings.defaults), ({ id }) => openPath(itemRoute(page.id, id), { newTab: true }))

  return (
    <WidgetCard
      {...props}
      {...rows.card}
      summary={visible.length > 0 ? `${all.length} total` : null}
      toolbar={(tools) => <NoteToolbar {...rows.toolbar} {...tools} onAdd={add} />}
    >
      {visible.length === 0 ? (
        <WidgetNote>{all.length > 0 ? NOTHING_MATCHES : 'No notes yet.'}</WidgetNote>
      ) : (
        <WidgetList {...rows.list}>
          {(note) => (
            <NoteRow
              note={note}
              locked={locked}
              onOpen={() => openPath(itemRoute(page.id, note.id))}
              onPin={() => rows.patch(note.id, { pinned: !note.pinned })}
            />
          )}
        </WidgetList>
      )}
    </WidgetCard>
  )
}

interface NoteRowProps {
  note: Note
  /**
   * Disables the pin button and explains why in its tooltip. The title can still be clicked, so a
   * note on a locked page can be opened.
   */
  locked: boolean
  onOpen: () => void
  /**
   * Takes no value, because the parent negates `pinned` of the note it rendered.
   */
  onPin: () => void
}

/**
 * The pin button of an unpinned note is transparent until the row is hovered, the button has
 * keyboard focus or the pointer is coarse, as a touch screen has no hover. Just the opacity
 * changes, so the date does not move when the button appears.
 */
function NoteRow({ note, locked, onOpen, onPin }: NoteRowProps) {
  const { title, pinned, updatedAt } = note
  return (
    <WidgetRow>
      {/* In a narrow card, the date is below the title. */}
      <div className="flex min-w-0 flex-1 items-center gap-x-2.5 group-data-narrow/card:flex-wrap">
        <RowTitle
          icon={<PageIcon page={note} typeIcon={PAGE_ICONS.notes} className="size-4 text-soft-foreground" />}
          title={title}
          onOpen={onOpen}
        />
        <IconButton
          size="sm"
          label={`${pinned ? 'Unpin' : 'Pin'} ${title || 'this note'}`}
          title={locked ? 'This page is locked' : pinned ? 'Unpin' : 'Pin to the top'}
          disabled={locked}
          onClick={onPin}
          className={cx(
            !pinned &&
              'opacity-0 group-hover:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-100',
          )}
        >
          <Pin className={cx('size-3.5', pinned && 'fill-current')} />
        </IconButton>
        <span className="min-w-22 shrink-0 text-right text-small text-muted-foreground tabular-nums group-data-narrow/card:basis-full group-data-narrow/card:pl-6.5 group-data-narrow/card:text-left">
          {formatDayDate(updatedAt)}
        </span>
      </div>
    </WidgetRow>
  )
}
