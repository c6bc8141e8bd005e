/*
 * Shows one note for editing and ties its parts to a single draft. Each change, whether from the
 * header, the blocks, the sheet bar or the cover, goes into that draft, which handles saving and
 * history. What must follow typing at once is read from the draft part by part; the rest uses a
 * copy that may lag behind. The sheet on screen is state of the tab and not of the note. Anything
 * that computes a change must therefore start from `read()` or the draft, not from the lagging
 * `note`.
 */
import { useDeferredValue, useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { Breadcrumbs } from '@/components/page/Breadcrumbs'
import { deleteTitle } from '@/components/page/rows/useQuestions'
import { PageShell } from '@/components/page/PageShell'
import { ConfirmDialog } from '@/components/ui/layers/ConfirmDialog'
import { coverSun } from '@/components/ui/scenery/sunPlace'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'
import { AddToCalendar } from '@/features/links/AddToCalendar'
import { useOpenCalendar } from '@/features/links/calendarLink'
import { cx } from '@/lib/cx'
import { asDateOnly } from '@/lib/dates'
import { DEFAULT_BANNER } from '@/workspace/banners'
import { useCanEdit } from '@/workspace/focusMode'
import type { Autosave } from '@/workspace/writing/types'
import { stageReveal } from '@/workspace/revealBus'
import { itemRoute, NEW_ITEM, pageRoute } from '@/workspace/routes'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useTabState } from '@/workspace/tabState'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { PageProps } from '@/workspace/types'
import { useDraftPart, useDelayedDraft } from '@/workspace/writing/useAutosave'
import { useWritingHistory } from '@/workspace/writing/useWritingHistory'
import { notes } from '../data'
import { coverOwner, emptyNote, SHEET_FIELDS, sheetOf, type Note } from '../model'
import { useNoteSettings } from '../settings'
import { BackToPage } from './BackToPage'
import { patchBlock } from './blocks/blockEdits'
import { BlockEditor } from './blocks/BlockEditor'
import { createBlockStore } from './blocks/blockStore'
import { placeCaret } from './blocks/placeCaret'
import { NoteHeader } from './NoteHeader'
import { changedPlace, reshapes } from './noteHistory'
import { noteMenu } from './noteMenu'
import { SaveStatus } from './SaveStatus'
import { SheetBar } from './sheets/SheetBar'
import { sheetKey } from './sheetKey'

/**
 * Loads the dialog's code through a dynamic import, so it is not part of the editor's own bundle.
 */
const ShortcutsDialog = lazyDialog(
  'The list of shortcuts',
  async () => (await import('./ShortcutsDialog')).ShortcutsDialog,
)

interface NoteEditorProps extends Pick<PageProps, 'page' | 'space'> {
  /**
   * Either the id of a note or `NEW_ITEM` for one that has not been created yet.
   */
  itemId: string
  draft: Autosave<Note>
}

/** An open note: its cover, its header, the blocks of the active sheet, and the sheet bar. */
export function NoteEditor({ page, space, itemId, draft: stored }: NoteEditorProps) {
  const { id: pageId, locked } = page
  const isNew = itemId === NEW_ITEM
  const { settings, update } = useNoteSettings(pageId)
  const { openPath, setTabTitleOverride } = useTabs()
  const { openPageSettings } = usePageSettingsDialog()
  const openCalendar = useOpenCalendar()
  const canEdit = useCanEdit()
  const [confirmingDelete, setConfirmingDelete] = useState(false)
  const [showsShortcuts, setShowsShortcuts] = useState(false)
  // Null until a sheet has been chosen; `sheetOf` then picks the one to show.
  const [sheetId, setSheetId] = useTabState<string | null>(sheetKey(pageId, itemId), null)
  // Wraps the stored draft with undo and redo. The code below uses this draft, since an edit made
  // directly on `stored` would bypass the history.
  const draft = useWritingHistory(stored, {
    fields: { title: 'value', sheets: SHEET_FIELDS },
    reshapes,
    texts: '[data-block], [data-row]',
    locked,
    // Moves the view to where an undo or redo took effect. If that is on another sheet,
    // `flushSync` renders it at once, because `placeCaret` needs the block to be on the page
    // already.
    onStep(before, after) {
      const { sheetId: changed, caret } = changedPlace(before, after)
      if (changed) flushSync(() => setSheetId(changed))
      if (caret) placeCaret(caret)
    },
  })

  // Gives the newest state of the note, or an empty one while the draft has no row.
  const read = () => draft.row() ?? emptyNote()
  // These parts are read separately from `note`, so the title field, the cover and the active
  // sheet do not wait for the delayed copy.
  const title = useDraftPart(draft, (note) => note?.title ?? '')
  const coverOff = useDraftPart(draft, (note) => note?.coverOff ?? false)
  const cover = useDraftPart(draft, (note) => note?.cover ?? null)
  // The id of the sheet really shown, even while `sheetId` is null. It is also the key of the
  // block editor, so changing sheets mounts a fresh editor instead of reusing the state of the
  // last one.
  const shownId = useDraftPart(draft, (note) => sheetOf(note, sheetId).id)
  // Counts, names and the like may lag behind the typed text, so that typing stays fast.
  const note = useDeferredValue(useDelayedDraft(draft)) ?? read()
  // A title of nothing but spaces counts as empty and is shown as “Untitled”.
  const name = title.trim() || 'Untitled'
  const deferredName = useDeferredValue(name)
  // Names the tab after the note. It uses the deferred name, so the tabs need not update in step
  // with each key.
  useEffect(
    () => setTabTitleOverride(itemRoute(pageId, itemId), deferredName),
    [setTabTitleOverride, pageId, itemId, deferredName],
  )

  const patch = (fields: Partial<Note>) => {
    // Checks for the key and not for a value, so clearing the date to null passes through
    // `asDateOnly` too, and a patch without a date does not gain one.
    if (!locked) draft.edit('date' in fields ? { ...fields, date: asDateOnly(fields.date) } : fields)
  }
  const column = cx('mx-auto w-full px-4 md:px-20', settings.editorWidth === 'narrow' && 'max-w-3xl')
  const breadcrumbs = <Breadcrumbs space={space} page={page} extra={[{ id: 'note', label: name }]} />
  // A new note can be decorated even where `canEdit` is false. The lock is checked separately for
  // the cover and still applies.
  const canDecorate = isNew || canEdit

  return (
    <PageShell
      heading={name}
      width="bleed"
      className="flex flex-1 flex-col p-0 md:px-0"
      pageId={pageId}
      bannerFor={
        coverOff
          ? null
          : {
              id: coverOwner(note.id),
              banner: cover ?? DEFAULT_BANNER,
              sun: coverSun(notes.page(pageId).ids.key(note.id)),
            }
      }
      onBannerChange={(next) => patch({ cover: next })}
      bannerEditable={!locked && canDecorate}
      breadcrumbs={breadcrumbs}
      bannerFooter={<BackToPage page={page} />}
    >
      {coverOff && (
        <div className="flex items-center justify-between gap-3 px-4 pt-3 md:px-6">
          {breadcrumbs}
          <BackToPage page={page} />
        </div>
      )}
      <div className="sticky top-0 z-10 border-b border-border bg-background">
        <div className={column}>
          <NoteHeader
            note={{ ...note, title }}
            tags={settings.tags}
            locked={locked}
            isNew={isNew}
            onPatch={patch}
            onLeaveTitle={(text) => {
              // Reads the sheet from the draft itself, as the delayed `note` could lack the latest
              // blocks and the change would then write old ones back.
              const { id: sheet, blocks } = sheetOf(read(), shownId)
              const [first] = blocks
              if (!first) return
              // Text brought along from the title is written to the first block before the caret
              // moves there. With empty text, only the caret moves.
              if (text) createBlockStore(draft, sheet).change(patchBlock(blocks, first.id, { text }).blocks)
              placeCaret({ id: first.id, at: 0 })
            }}
            onOpenSettings={() => openPageSettings(pageId, 'categories')}
            calendarControl={
              <AddToCalendar
                note={note}
                locked={locked}
                onLinked={(calendar) => patch({ calendar })}
                onOpen={() => note.calendar && openCalendar(note.calendar)}
              />
            }
            menuItems={noteMenu({
              read,
              pinned: note.pinned,
              coverOff,
              locked,
              canDecorate,
              onPatch: patch,
              onShortcuts: () => setShowsShortcuts(true),
              onDelete: () => setConfirmingDelete(true),
            })}
          />
        </div>
      </div>
      <div className={cx(column, 'flex flex-1 flex-col')}>
        <BlockEditor
          key={shownId}
          draft={draft}
          sheetId={shownId}
          locked={locked}
          zoom={settings.editorZoom}
          onOpen={(target) => {
            // The row is staged before the page opens, so the reveal is already waiting when that
            // page appears. A target without `rowId` is the page itself.
            if (target.rowId) stageReveal(target.pageId, target.rowId)
            openPath(pageRoute(target.pageId), { newTab: true })
          }}
        />
      </div>
      <SheetBar
        sheets={note.sheets}
        active={sheetOf(note, shownId)}
        onActivate={setSheetId}
        onChange={(edit) => {
          // Applies the edit to the sheets in the draft and not to `note.sheets` shown in the bar,
          // which may lag behind what was typed.
          if (!locked) draft.edit(({ sheets }) => ({ sheets: edit(sheets) }))
        }}
        zoom={settings.editorZoom}
        onZoom={(editorZoom) => update({ editorZoom })}
        locked={locked}
        status={<SaveStatus draft={draft} locked={locked} />}
      />
      <ConfirmDialog
        open={confirmingDelete}
        onOpenChange={setConfirmingDelete}
        title={deleteTitle(title, 'untitled note')}
        description={
          note.sheets.length > 1
            ? `All ${note.sheets.length} sheets go with it.`
            : 'It will be removed from this page.'
        }
        onConfirm={() => {
          // Removes the note first and then leaves for its page, so the editor does not stay open
          // on a note that is gone.
          draft.remove()
          openPath(pageRoute(pageId))
        }}
      />
      <ShortcutsDialog open={showsShortcuts} onOpenChange={setShowsShortcuts} />
    </PageShell>
  )
}
