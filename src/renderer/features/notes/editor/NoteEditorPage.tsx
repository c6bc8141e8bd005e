/*
 * Connects the address of a note to an autosaved draft and shows the editor for it. The item id
 * from the route and the rows of the page go into `useAutosave`, which returns the draft and the
 * key under which the editor is mounted. As long as there is a draft, the editor is shown.
 * Otherwise the state of the query decides between a skeleton, an error with a retry and a message
 * that the note is gone.
 */
import { useParams } from 'react-router'
import { PageShell } from '@/components/page/PageShell'
import { EmptyState, ErrorState } from '@/components/page/states'
import { Button } from '@/components/ui/Button'
import { randomId } from '@/lib/randomId'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { useRows } from '@/workspace/records/hooks'
import { itemRoute, NEW_ITEM, pageRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { PageProps } from '@/workspace/types'
import { useAutosave, useDraftPart } from '@/workspace/writing/useAutosave'
import { notes } from '../data'
import { emptyNote, isBlankNote, type Note } from '../model'
import { useNoteSettings } from '../settings'
import { NoteEditor } from './NoteEditor'
import { NoteSkeleton } from './NoteSkeleton'
import { sheetKey } from './sheetKey'
import { ensureBlocks } from './ensureBlocks'

/** The route that shows a single note in the editor. */
export function NoteEditorPage({ page, space }: PageProps) {
  const { itemId = NEW_ITEM } = useParams()
  const { settings } = useNoteSettings(page.id)
  const { data, isFetching, error, refetch } = useRows(notes, page.id)
  const { openPath } = useTabs()
  // The draft has a null id where the address has `NEW_ITEM`, so ids are converted in both
  // directions.
  const itemOf = (id: string | null) => id ?? NEW_ITEM
  const { draft, key } = useAutosave<Note>({
    rows: notes.page(page.id),
    id: itemId === NEW_ITEM ? null : itemId,
    stored: data,
    pathOf: (id) => itemRoute(page.id, itemOf(id)),
    // An emptied note is deleted. The new one in its place keeps its blocks and fields, so that the caret stays where
    // it is and undo can restore the text.
    createEmpty: (emptied) => emptyNote(emptied ? { ...emptied, id: randomId('tmp-') } : settings.defaults),
    isBlank: isBlankNote,
    complete: ensureBlocks,
    // The active sheet is remembered under a key that contains the item id. Without this copy, a
    // note would lose its active sheet when its address changes from new to its stored id.
    onMove: (from, to, tab) =>
      tab.set(sheetKey(page.id, itemOf(to)), tab.get(sheetKey(page.id, itemOf(from)))),
  })
  // Checked before the query, so a failed or running reload does not replace an editor that
  // already has a draft.
  const exists = useDraftPart(draft, (note) => note !== undefined)
  if (exists) return <NoteEditor key={key} page={page} space={space} itemId={itemId} draft={draft} />

  return (
    <PageShell width="narrow" pageId={page.id}>
      {!data && isFetching ? (
        <NoteSkeleton />
      ) : !data ? (
        <ErrorState error={error} onRetry={() => void refetch()} />
      ) : (
        <EmptyState
          icon={PAGE_ICONS.notes}
          title="This note is gone"
          description="It was deleted, or the link points at something that never existed."
          action={
            <Button variant="secondary" size="sm" onClick={() => openPath(pageRoute(page.id))}>
              {`Back to ${page.name}`}
            </Button>
          }
        />
      )}
    </PageShell>
  )
}
