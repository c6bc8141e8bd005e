/*
 * Shows the notes of one page as a wall of cards, with search, import and export, menus and
 * keyboard control. The row state from `useRowsPage` feeds `useRowView`, which picks the visible
 * notes, and both feed `useRowGestures`, which creates, copies, opens and removes them. Changes to
 * a single note go through `rows.patch`, while a calendar link is written straight to the notes
 * records. New notes are not created here by the button: it leads to the editor's route for a new
 * item. A locked page still lets notes be opened, but the handlers here for adding and deleting by
 * key stop early.
 */
import { useState } from 'react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { useRowGestures } from '@/components/page/rows/useRowGestures'
import { useRowView } from '@/components/page/rows/useRowView'
import { FirstRows, NothingMatches } from '@/components/page/states'
import { usePageKeys } from '@/components/page/usePageKeys'
import { useRowsPage } from '@/components/page/useRowsPage'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/components/ui/layers/Dialog'
import { CalendarForNote } from '@/features/links/CalendarForNote'
import { useOpenCalendar } from '@/features/links/calendarLink'
import { counted } from '@/lib/counted'
import { catchKeys } from '@/lib/input/earlyKeys'
import { focusedByKey } from '@/lib/input/focusedByKey'
import { NotesIcon } from '@/workspace/pageGlyphs'
import { itemRoute, newItemRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { PageProps } from '@/workspace/types'
import { notesFromCsv, notesToCsv } from './csv'
import { notes } from './data'
import { duplicateOf, emptyNote, isBlankNote, NOTE_QUERY, type Note } from './model'
import { useNoteSettings } from './settings'
import { NoteToolbar } from './toolbar'
import { cardMenu } from './cardMenu'
import { NotesSkeleton } from './wall/NotesSkeleton'
import { NotesWall } from './wall/NotesWall'

/**
 * Gives the extra line for the delete question: three sheets give “All 3 sheets go with it. You
 * can undo it.” With a single sheet there is nothing to add and the result is undefined.
 */
const describeRemoval = ({ sheets }: Note) =>
  sheets.length > 1 ? `All ${sheets.length} sheets go with it. You can undo it.` : undefined

export function NotesPage({ page, space }: PageProps) {
  const { settings } = useNoteSettings(page.id)
  const { openPath } = useTabs()
  const openCalendar = useOpenCalendar()
  /** The note for which the "Add to calendar" dialog is open. */
  const [noteForCalendar, setNoteForCalendar] = useState<Note | null>(null)

  const rows = useRowsPage<Note>({
    page,
    records: notes,
    titleOf: ({ title }) => title,
    file: {
      // Writing and reading both take the settings, because the categories column is built from
      // this page's tags.
      write: (all) => notesToCsv(all, settings),
      read: (text) => notesFromCsv(text, settings),
    },
    // Opening a note is a change of route, so it goes through the tabs rather than through state
    // on this page.
    onOpen: (id) => openPath(itemRoute(page.id, id)),
  })
  const { all, ids, locked } = rows
  // The page's tags serve as the vocabulary of the view, and `pinFirst` decides whether it is
  // ranked.
  const view = useRowView({ rows, query: NOTE_QUERY, vocabulary: settings.tags, ranked: settings.pinFirst })
  const gestures = useRowGestures({
    rows,
    view,
    // Other pages send the text of a new note as `notes`.
    createRow: ({ notes: body, ...fields }: Partial<Note> & { notes?: string }) =>
      emptyNote({ ...settings.defaults, ...fields, body }),
    copyRow: duplicateOf,
    confirmDelete: settings.confirmDelete,
    describeRemoval,
  })
  /** Opens the editor, which creates the note as soon as it has content. */
  const add = () => {
    // The same function serves the toolbar and the empty page, so the lock is checked here for
    // both.
    if (locked) return
    // The typed text is passed to `catchKeys` before the route changes, so it is already stored
    // when the editor's route opens.
    const open = (typed: string) => {
      catchKeys('note', typed)
      openPath(newItemRoute(page.id))
    }
    rows.gate(open, { keepOnClear: true })
  }

  // Delete and Backspace act on the card reached with the keyboard or, failing that, on the
  // selected note. With the focus on card A and note B selected, A is the one removed.
  usePageKeys((event) => {
    const focused = document.activeElement
    // The focus may be on a button inside the card, so the note's id is looked up on the nearest
    // element with `data-note`. Focus that did not come from the keyboard is ignored, and the
    // selection decides.
    const reached = focusedByKey(focused) ? focused?.closest('[data-note]')?.getAttribute('data-note') : null
    const target = reached ?? rows.selectedId
    // Escape also works on a locked page, because clearing the selection changes no note. The next
    // line then ends the handler.
    if (event.key === 'Escape') rows.select(null)
    if (!['Delete', 'Backspace'].includes(event.key) || !target || locked) return
    // Reached only when there is a note to remove, so in other cases the keys keep their normal
    // effect.
    event.preventDefault()
    gestures.remove(target)
  })

  return (
    <>
      <RowsPageFrame rows={rows} space={space} aside={all.length > 0 && counted(all.length, 'note')}>
        <RowsBody
          rows={rows}
          skeleton={<NotesSkeleton size={settings.cardSize} />}
          empty={
            <FirstRows
              icon={NotesIcon}
              title="No notes yet"
              description="A note is somewhere to think. Write in headings, lists, tables and to-dos, link out to a task or a goal, and keep several sheets in one note."
              locked={locked}
              addLabel="New note"
              onAdd={add}
              onFill={rows.fill}
            />
          }
        >
          <NotesWall
            notes={view.visible}
            reveal={rows.reveal}
            toolbar={(width) => (
              <NoteToolbar
                {...view.toolbar}
                {...gestures.toolbar}
                onOpenTableTab={undefined}
                onAdd={add}
                width={width}
              />
            )}
            empty={
              <NothingMatches
                description="No note matches the current search and filters."
                onClear={view.showAll}
              />
            }
            tools={{
              size: settings.cardSize,
              showCovers: settings.showCovers,
              locked,
              tags: settings.tags,
              keyOf: ids.key,
              onSelect: ({ id }) => rows.select(id),
              onOpen: gestures.openDetails,
              // Looks the note up by id when the menu is built, so labels and actions use the
              // current row and not the one the card was drawn with. A note that has gone gets an
              // empty menu.
              menuOf({ id }) {
                const note = rows.find(id)
                if (!note) return []
                return cardMenu(note, {
                  locked,
                  move: rows.moveItem(note),
                  onOpen: gestures.openDetails,
                  onOpenTab: ({ id }) => openPath(itemRoute(page.id, id), { newTab: true }),
                  // `pinned` is the state before the click: a pinned note is patched to false
                  // under the label “unpin note”. The cover action below follows the same pattern.
                  onPin: ({ id, pinned }) =>
                    rows.patch(id, { pinned: !pinned }, pinned ? 'unpin note' : 'pin note'),
                  onCover: ({ id, coverOff }) =>
                    rows.patch(id, { coverOff: !coverOff }, coverOff ? 'show cover' : 'remove cover'),
                  // A linked note opens its event, and an unlinked one opens the dialog. A blank
                  // note without a link does nothing, as there is no content to put in a calendar.
                  onCalendar(target) {
                    if (target.calendar) openCalendar(target.calendar)
                    else if (!isBlankNote(target)) setNoteForCalendar(target)
                  },
                  onDuplicate: gestures.duplicate,
                  onDelete: gestures.remove,
                })
              },
            }}
          />
        </RowsBody>
      </RowsPageFrame>

      <Dialog open={noteForCalendar !== null} onOpenChange={() => setNoteForCalendar(null)}>
        <DialogContent className="md:max-w-sm" aria-describedby={undefined}>
          <DialogHeader>
            <DialogTitle>Add to calendar</DialogTitle>
          </DialogHeader>
          {noteForCalendar && (
            <CalendarForNote
              note={noteForCalendar}
              onLinked={(calendar) => {
                // Uses the note this callback was created for, so the link goes to that note even
                // if the dialog has moved on to another.
                notes.page(page.id).update.mutate({ id: noteForCalendar.id, patch: { calendar } })
                // The dialog may have been opened for another note in the meantime.
                setNoteForCalendar((now) => (now === noteForCalendar ? null : now))
              }}
            />
          )}
        </DialogContent>
      </Dialog>
    </>
  )
}
