import { ArrowRightLeft } from 'lucide-react'
import { useEffect, useState, type ReactNode } from 'react'
import { typeIntoNew } from '@/lib/input/earlyKeys'
import { isKeyboardInUse } from '@/lib/input/focusedByKey'
import type { MenuItem } from '@/lib/menu'
import { errorMessage } from '@/lib/server/api'
import { useHistoryStatus, usePageHistory } from '@/workspace/history'
import type { Revert } from '@/workspace/historyStore'
import { pagesOfType, targetItems } from '@/workspace/placedPages'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import type { RowIds } from '@/workspace/records/ids'
import type { Records } from '@/workspace/records/records'
import type { Patch, RecordRow } from '@/workspace/records/types'
import { useReveal } from '@/workspace/revealBus'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'
import { useExampleDataGate, type ExampleDataGate } from './useExampleDataGate'
import type { PageMenuData, PageMenuHistory } from './PageDetailsButton'
import { focusPanel } from './panel/PanelFrame'
import { orderAfterDrop } from './rows/orderAfterDrop'
import { keepRowInPlace } from './rows/keepRowInPlace'
import { useEditedCell, type EditedCell } from './rows/useEditedCell'
import { useFreshRows } from './rows/useFreshRows'
import { useFullWidth } from './rows/useFullWidth'
import { useFrozenOrder, type FrozenOrder } from './rows/useFrozenOrder'
import { useOpenRow, type OpenRow } from './rows/useOpenRow'
import { deleteTitle, useQuestions, type Questions } from './rows/useQuestions'
import type { RowFile } from './rows/rowFile'
import { useRowFile } from './rows/useRowFile'
import { changesNothing, updateOf, type Adjust } from './rows/updateOf'

interface RowsPageOptions<Row extends RecordRow> {
  page: Page
  records: Records<Row>
  titleOf: (row: Row) => string
  /** How rows are exported and imported. Without it, the page menu offers neither. */
  file?: RowFile<Row> | undefined
  adjust?: Adjust<Row> | undefined
  /** The undo label for clearing the example rows; "clear tasks" by default. */
  clearLabel?: string | undefined
  /** The text of the question that is asked before the example rows are cleared. */
  clearDescription?: string | undefined
  /** Runs when the example rows are deleted. */
  onClear?: ((rows: readonly Row[]) => void) | undefined
  /** Runs when example rows are added. */
  onFill?: (() => void) | undefined
  /** Opens a row on a page of its own instead of in the detail panel. */
  onOpen?: ((id: string) => void) | undefined
  /**
   * Runs when another page or the search opens a row here. `show` selects the row, opens it and scrolls to it, which is
   * also the default.
   */
  onReveal?: ((row: Row, show: () => void) => void) | undefined
}

interface EditOptions {
  /** Rows keep their places, even if the change would sort them differently. */
  keepOrder?: boolean | undefined
  /** Make the change even if the user answers the question about example rows by clearing them. */
  keepOnClear?: boolean | undefined
  /** Make the change even if the user closes the question about example rows. */
  keepOnClose?: boolean | undefined
  /** Consecutive edits with the same `undoGroup`, such as those of one visit to a field, are undone together. */
  undoGroup?: unknown
  /** Updates the screen together with the change. Like the change, it waits for the question about example rows. */
  onApply?: (() => void) | undefined
}

interface AddOptions extends EditOptions {
  /** Lets the user fill in the new row in the table, beginning with this column. */
  column?: string | undefined
  /** Opens the new row in the detail panel. */
  panel?: boolean | undefined
  /** Keeps the new row even if the user enters nothing, for example because it has content already. */
  keepUntouched?: boolean | undefined
  /** Runs once the server has stored the row. */
  onStored?: (() => void) | undefined
  /** The start of the title, if the user has begun to type it already. */
  typed?: string | undefined
  /** Runs when the user finishes the title with Enter. */
  onNamed?: (() => void) | undefined
}

interface RemoveOptions {
  /** Whether to ask for confirmation, which is a setting of the page. */
  ask: boolean
  description?: string | undefined
}

export interface RowsPage<Row extends RecordRow>
  extends Omit<Questions, 'dialogs'>, FrozenOrder<Row>, EditedCell, Omit<OpenRow<Row>, 'panelId' | 'forget'> {
  page: Page
  /** The page type. The keys of the tab's state begin with it, such as "tasks:<pageId>:selected". */
  name: string
  /** What one row is called, for undo labels, questions and toasts. */
  noun: string
  /** A row's title, or the noun while it has none. */
  nameOf: (row: Row) => string
  locked: boolean
  /** All rows of the page in its own order; empty until they are loaded. */
  all: readonly Row[]
  /** Returns the current state of a row, by its id or any earlier id. */
  find: (id: string) => Row | undefined
  ids: RowIds
  state: 'loading' | 'failed' | 'ready'
  error: unknown
  retry: () => void

  /**
   * All changes to rows go through here: it ignores them on a locked page, asks about example rows first, and adds an
   * undo entry.
   */
  edit: (label: string, run: () => void, options?: EditOptions) => void
  /** Only asks about example rows, for actions that don't change any rows yet. */
  gate: ExampleDataGate['gate']
  /** Creates a row, selects it and scrolls to it, without waiting for the server. */
  add: (row: Row, options?: AddOptions) => void
  /** Adds the copy of a row, selects it and scrolls to it. */
  duplicate: (copy: Row) => void
  /** Changes fields of a row. In lists and maps, only the entries change that differ from the row on screen. */
  patch: (id: string, fields: Patch<Row>, label?: string, options?: EditOptions) => void
  remove: (id: string, options: RemoveOptions) => void
  /**
   * Moves a row next to another one. `shown`: the rows as they are sorted on screen, if that becomes the page's own
   * order. `otherChange` is undone together with the new order, see `usePageHistory`.
   */
  reorder: (
    draggedId: string,
    targetId: string,
    after: boolean,
    options?: { shown?: readonly Row[] | undefined; otherChange?: (() => Revert) | undefined },
  ) => void
  /** The menu entry that moves a row to another page of this type; undefined if there is no other. */
  moveItem: (row: Row) => MenuItem | undefined
  fill: () => void

  /** The row to scroll to; a new object for every request. */
  reveal: { id: string } | null
  scrollTo: (id: string) => void
  fullWidth: boolean
  toggleFullWidth: () => void
  history: PageMenuHistory
  /** Undefined until the rows are loaded. */
  data: PageMenuData | undefined
  /** Must be rendered by the page. */
  dialogs: ReactNode
}

const NONE: readonly never[] = []

/**
 * The state and the actions that all pages with rows share.
 *
 * `useRowView` adds search, filters and sorting, and `useRowGestures` what users do with rows. `RowsPageFrame` and
 * `RowsBody` render the page around its table or cards. A detail panel is a `PanelFrame` whose text fields come from
 * `useDraft`. The tasks page shows how all of them work together.
 */
export function useRowsPage<Row extends RecordRow>(options: RowsPageOptions<Row>): RowsPage<Row> {
  const { page, records, titleOf, file, adjust } = options
  const { name, noun } = records
  const { id: pageId, locked } = page
  const plural = `${noun}s`

  const query = useRows(records, pageId)
  const [retrying, setRetrying] = useState(false)
  const ids = useRowIds(records, pageId)
  const writes = records.page(pageId)
  // After a failed refetch, the earlier rows are still there.
  const ready = query.data !== undefined
  const all: readonly Row[] = query.data ?? NONE
  const isSample = all.length > 0 && all.every((row) => row.isSample)
  const read = writes.rows
  const find = (id: string) => read().find((row) => row.id === ids.current(id))

  const { dialogs, ...questions } = useQuestions()
  const { isNew, noteNew, thawFor, ...order } = useFrozenOrder<Row>(ids)
  const { panelId, forget, ...open } = useOpenRow({ name, pageId, ids, rows: all, onOpen: options.onOpen })
  const fresh = useFreshRows({
    name,
    ids,
    writes,
    panelId,
    onDrop(id) {
      history.forget(ids.key(id))
      forget([id])
    },
  })
  const { editNew, ...cell } = useEditedCell({ ids, thaw: thawFor, dropUntouched: fresh.dropUntouched })
  const [fullWidth, toggleFullWidth] = useFullWidth()
  const [reveal, setReveal] = useState<{ id: string } | null>(null)
  const scrollTo = (id: string) => setReveal({ id })

  const history = usePageHistory({ scopeId: ready ? pageId : null, rows: writes })
  const status = useHistoryStatus(ready ? pageId : null)

  const examples = useExampleDataGate({ pageId, isSample, onClear: clearExamples, noun })

  function change(
    label: string,
    run: () => void,
    { keepOrder = false, undoGroup, onApply }: EditOptions = {},
    otherChange?: () => Revert,
  ) {
    if (locked || !ready) return
    if (!keepOrder) order.thaw()
    onApply?.()
    history.record(label, run, undoGroup, otherChange)
  }

  function edit(
    label: string,
    run: (typed: string) => void,
    options: EditOptions = {},
    otherChange?: () => Revert,
  ) {
    if (locked || !ready) return
    examples.gate((typed) => change(label, () => run(typed), options, otherChange), options)
  }

  /** Uses `change` instead of `edit`: a user who clears the example rows need not be asked about them. */
  function clearExamples() {
    const clear = () => {
      const examples = read().filter((row) => row.isSample)
      writes.rewrite.mutate({ before: examples, after: [] })
      forget(examples.map(({ id }) => id))
      options.onClear?.(examples)
    }
    const { clearOtherExamples } = records
    change(
      options.clearLabel ?? `clear ${plural}`,
      clear,
      {},
      clearOtherExamples && (() => clearOtherExamples(pageId)),
    )
  }

  const show = (id: string) => {
    open.select(id)
    scrollTo(id)
  }

  const add: RowsPage<Row>['add'] = (
    row,
    { column, panel = false, keepUntouched = false, onStored, typed = '', onNamed, ...editOptions } = {},
  ) => {
    // Read at once: by the time the row is created, the question about example rows may have the focus.
    const opener = document.activeElement
    edit(
      `add ${noun}`,
      (typedSince) => {
        fresh.create(row, !keepUntouched && (panel || column !== undefined), onStored)
        show(row.id)
        noteNew(row.id)
        if (panel) open.openPanel(row.id)
        if (column !== undefined) editNew(row.id, column, opener, onNamed)
        if (!titleOf(row)) typeIntoNew(typed + typedSince, onNamed)
      },
      // The user wants the new row, whatever happens to the example rows.
      { undoGroup: ids.key(row.id), keepOnClear: true, ...editOptions },
    )
  }

  const deleteNow = (id: string) =>
    edit(`delete ${noun}`, () => {
      writes.delete.mutate(id)
      forget([id])
    })

  const fill = async () => {
    try {
      const rows = await records.sample()
      // The user may have added a row in the meantime.
      if (read().length > 0) return
      const fillNow = () => {
        writes.rewrite.mutate({ before: [], after: rows })
        options.onFill?.()
      }
      const { restoreOtherExamples } = records
      edit(
        'fill with example data',
        fillNow,
        {},
        restoreOtherExamples && (() => restoreOtherExamples(pageId)),
      )
    } catch (error) {
      questions.explain(
        'Could not fetch the example data',
        errorMessage(error, 'Could not reach the server. Check your connection.'),
      )
    }
  }

  const { chooser, ...rowFile } = useRowFile<Row>({
    file,
    pageName: page.name,
    name,
    noun,
    read,
    replace(mergeInto, callbacks) {
      const run = () => {
        // Read again: the user may have cleared the example rows since the file was read.
        const before = read()
        const known = new Set(before.map(({ id }) => id))
        const after = mergeInto(before).map((row) => (known.has(row.id) ? row : { ...row, isImported: true }))
        writes.rewrite.mutate({ before, after }, callbacks)
      }
      edit(`import ${plural}`, run, { keepOnClear: true })
    },
    questions,
  })

  /**
   * A new object whenever another page or the search opens a row here. The focus then moves to the detail panel if the
   * keyboard is in use.
   */
  const [focusRequest, setFocusRequest] = useState<object | null>(null)
  useEffect(() => {
    if (focusRequest && isKeyboardInUse()) focusPanel()
  }, [focusRequest])
  useReveal(pageId, ready, (rowId) => {
    const row = find(rowId)
    if (!row) return
    const reveal = () => {
      show(row.id)
      open.openPanel(row.id)
      setFocusRequest({})
    }
    if (options.onReveal) options.onReveal(row, reveal)
    else reveal()
  })
  const others = pagesOfType(useSpaces().spaces, page.typeId).filter(({ id }) => id !== pageId)
  const move = (row: Row, toPageId: string) =>
    edit(`move ${noun}`, () => writes.move.mutate({ row, toPageId }))

  return {
    ...open,
    ...order,
    ...cell,
    ...questions,
    page,
    name,
    noun,
    nameOf: (row) => titleOf(row) || noun,
    openPanel(id) {
      keepRowInPlace(id)
      open.openPanel(id)
    },
    closePanel() {
      if (panelId) keepRowInPlace(panelId)
      open.closePanel()
    },
    locked,
    all,
    find,
    ids,
    state: ready ? 'ready' : query.isError && !retrying ? 'failed' : 'loading',
    error: query.error,
    retry() {
      setRetrying(true)
      void query.refetch().finally(() => setRetrying(false))
    },
    edit,
    gate: examples.gate,
    add,
    duplicate: (copy) =>
      edit(`duplicate ${noun}`, () => {
        writes.create.mutate(copy)
        show(copy.id)
      }),
    patch(id, fields, label, editOptions) {
      const update = updateOf(all, id, fields, adjust)
      // A change without effect must not bring up the question about example rows.
      const apply = isSample && changesNothing(update) ? change : edit
      apply(label ?? `edit ${noun}`, () => writes.update.mutate(update), {
        keepOrder: isNew(id),
        ...editOptions,
      })
    },
    remove(id, { ask, description }) {
      if (!ask) {
        deleteNow(id)
        return
      }
      const row = find(id)
      questions.ask({
        title: deleteTitle(row && titleOf(row), noun),
        description: description ?? 'It will be removed from this page. You can undo it.',
        confirmLabel: 'Delete',
        onConfirm: () => deleteNow(id),
      })
    },
    reorder(draggedId, targetId, after, { shown, otherChange } = {}) {
      const idsOf = (rows: readonly Row[]) => rows.map(({ id }) => id)
      const order = idsOf(read())
      const next = orderAfterDrop(order, draggedId, targetId, after, shown && idsOf(shown))
      if (!next) return
      const isMoved = next.some((id, index) => id !== order[index])
      edit(`reorder ${plural}`, () => isMoved && writes.reorder.mutate(next), {}, otherChange)
    },
    moveItem: (row) =>
      others.length > 0
        ? {
            id: 'move',
            label: 'Move to',
            icon: ArrowRightLeft,
            items: targetItems(others, ({ id }) => move(row, id)),
          }
        : undefined,
    fill: () => void fill(),
    reveal,
    scrollTo,
    fullWidth,
    toggleFullWidth() {
      toggleFullWidth()
      open.closePanel()
    },
    history: { ...status, onUndo: history.undo, onRedo: history.redo },
    data: ready
      ? {
          isEmpty: all.length === 0,
          hasSamples: all.some((row) => row.isSample),
          ...rowFile,
          onFill: () => void fill(),
          onClear: () =>
            questions.ask({
              title: 'Clear the example data?',
              description:
                options.clearDescription ??
                `The example ${plural} will be removed so you can start with your own. You can undo it.`,
              confirmLabel: 'Clear',
              onConfirm: clearExamples,
            }),
        }
      : undefined,
    dialogs: (
      <>
        {examples.dialog}
        {dialogs}
        {chooser}
      </>
    ),
  }
}
