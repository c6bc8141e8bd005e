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
import { enterPanel } from './panel/PanelFrame'
import { besideTarget } from './rows/besideTarget'
import { holdRow } from './rows/holdRow'
import { useEditedCell, type EditedCell } from './rows/useEditedCell'
import { useFreshRows } from './rows/useFreshRows'
import { useFullWidth } from './rows/useFullWidth'
import { useKeptOrder, type KeptOrder } from './rows/useKeptOrder'
import { useOpenRow, type OpenRow } from './rows/useOpenRow'
import { deleteTitle, useQuestions, type Questions } from './rows/useQuestions'
import type { RowFile } from './rows/rowFile'
import { useRowFile } from './rows/useRowFile'
import { changesNothing, updateOf, type Adjust } from './rows/updateOf'

interface RowsPageOptions<Row extends RecordRow> {
  page: Page
  records: Records<Row>
  titleOf: (row: Row) => string
  /** Without it the page's menu neither exports nor imports. */
  file?: RowFile<Row> | undefined
  adjust?: Adjust<Row> | undefined
  /** Names the removal of the example rows in the page menu; "clear tasks" by default. */
  clearLabel?: string | undefined
  /** What the question before clearing example rows says. */
  clearDescription?: string | undefined
  /** Runs with the removal of the example rows. */
  onClear?: ((rows: readonly Row[]) => void) | undefined
  /** Runs when example rows have been put in. */
  onFill?: (() => void) | undefined
  /** Shows a row on a page of its own, in place of the detail panel. */
  onOpen?: ((id: string) => void) | undefined
  /** Another page asks to see this row; it is selected, opened and scrolled to unless told otherwise. */
  onReveal?: ((row: Row, show: () => void) => void) | undefined
}

interface EditOptions {
  /** Rows stay where they are although the change would move them. */
  keepOrder?: boolean | undefined
  /** Still wanted when the user answers the question about example rows by clearing them. */
  keepOnClear?: boolean | undefined
  /** Still wanted when the user closes that question. */
  keepOnClose?: boolean | undefined
  /** Edits in a row that name the same thing here, such as one stay in a field, are undone together. */
  undoGroup?: unknown
  /** What the change brings along on screen. Like the change itself, it waits for the question about example rows. */
  onMade?: (() => void) | undefined
}

interface AddOptions extends EditOptions {
  /** The new row is filled in in the table, from this column on. */
  column?: string | undefined
  /** The new row opens in the detail panel. */
  panel?: boolean | undefined
  /** Stays when it is left untouched, since it came with a content of its own. */
  own?: boolean | undefined
  /** Runs once the server has the row. */
  onStored?: (() => void) | undefined
  /** Begins its name. */
  typed?: string | undefined
  /** Runs when Enter ends its name. */
  onNamed?: (() => void) | undefined
}

interface RemoveOptions {
  /** The page's setting that deleting asks first. */
  ask: boolean
  description?: string | undefined
}

export interface RowsPage<Row extends RecordRow>
  extends Omit<Questions, 'dialogs'>, KeptOrder<Row>, EditedCell, Omit<OpenRow<Row>, 'panelId' | 'forget'> {
  page: Page
  /** Begins the keys of what the tab keeps: "tasks" makes "tasks:<pageId>:selected". */
  name: string
  /** What one row is called; it stands in undo labels, questions and toasts. */
  noun: string
  /** A row's title, or the noun while it has none. */
  nameOf: (row: Row) => string
  locked: boolean
  /** Every row of the page in its own order; none while the list has not arrived. */
  all: readonly Row[]
  /** The row as it is at this moment, by any id that it ever had. */
  find: (id: string) => Row | undefined
  ids: RowIds
  state: 'loading' | 'failed' | 'ready'
  error: unknown
  retry: () => void

  /** The road of every change: not on a locked page, after the question about examples, with an undo entry. */
  edit: (label: string, run: () => void, options?: EditOptions) => void
  /** The question about examples alone, for what changes no rows yet. */
  gate: ExampleDataGate['gate']
  /** Makes a row, selects it and scrolls to it, all without waiting for the server. */
  add: (row: Row, options?: AddOptions) => void
  /** Likewise for the copy of a row. */
  duplicate: (copy: Row) => void
  /** Of lists and maps, only those entries change in which `fields` differs from the row on screen. */
  patch: (id: string, fields: Patch<Row>, label?: string, options?: EditOptions) => void
  remove: (id: string, options: RemoveOptions) => void
  /** Puts a row beside another one. With `shown`, the order on screen becomes the page's own. */
  reorder: (
    draggedId: string,
    targetId: string,
    after: boolean,
    options?: EditOptions & { shown?: readonly Row[] | undefined },
  ) => void
  /** The menu entry that moves a row to another page of this type, where there is one. */
  moveItem: (row: Row) => MenuItem | undefined
  fill: () => void

  /** The row to scroll to; a new object for every request. */
  reveal: { id: string } | null
  scrollTo: (id: string) => void
  fullWidth: boolean
  toggleFullWidth: () => void
  history: PageMenuHistory
  /** Nothing until the list has loaded. */
  data: PageMenuData | undefined
  /** Belongs into the page's tree. */
  dialogs: ReactNode
}

const NONE: readonly never[] = []

/**
 * What all pages that keep rows have in common: the rows, and the one road of every change to them. `useRowView` adds
 * the search, the filters and the sort; `RowsPageFrame` and `RowsBody` draw the page around its table or cards; a
 * detail panel is a `PanelFrame` whose texts are kept by `useDraft`. The tasks page shows all of it together.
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
  // A list that could not be read again is still there.
  const ready = query.data !== undefined
  const all: readonly Row[] = query.data ?? NONE
  const isSample = all.length > 0 && all.every((row) => row.isSample)
  const read = writes.rows
  const find = (id: string) => read().find((row) => row.id === ids.current(id))

  const { dialogs, ...questions } = useQuestions()
  const { isNew, noteNew, thawFor, ...order } = useKeptOrder<Row>(ids)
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
    { keepOrder = false, undoGroup, onMade }: EditOptions = {},
    beside?: () => Revert,
  ) {
    if (locked || !ready) return
    if (!keepOrder) order.thaw()
    onMade?.()
    history.record(label, run, undoGroup, beside)
  }

  function edit(
    label: string,
    run: (typed: string) => void,
    options: EditOptions = {},
    beside?: () => Revert,
  ) {
    if (locked || !ready) return
    examples.gate((typed) => change(label, () => run(typed), options, beside), options)
  }

  /** Whoever asks for it has no need of the question about examples. */
  function clearExamples() {
    const clear = () => {
      const gone = read().filter((row) => row.isSample)
      writes.rewrite.mutate({ before: gone, after: [] })
      forget(gone.map(({ id }) => id))
      options.onClear?.(gone)
    }
    const { clearRest } = records
    change(options.clearLabel ?? `clear ${plural}`, clear, {}, clearRest && (() => clearRest(pageId)))
  }

  const show = (id: string) => {
    open.select(id)
    scrollTo(id)
  }

  const add: RowsPage<Row>['add'] = (
    row,
    { column, panel = false, own = false, onStored, typed = '', onNamed, ...how } = {},
  ) => {
    // A question about examples would have the focus by the time that the row is made.
    const opener = document.activeElement
    edit(
      `add ${noun}`,
      (typedSince) => {
        fresh.make(row, !own && (panel || column !== undefined), onStored)
        show(row.id)
        noteNew(row.id)
        if (panel) open.openPanel(row.id)
        if (column !== undefined) editNew(row.id, column, opener, onNamed)
        if (!titleOf(row)) typeIntoNew(typed + typedSince, onNamed)
      },
      // It is asked for whatever becomes of the examples.
      { undoGroup: ids.key(row.id), keepOnClear: true, ...how },
    )
  }

  const deleteNow = (id: string) =>
    edit(`delete ${noun}`, () => {
      writes.delete.mutate(id)
      forget([id])
    })

  const reorderTo = (next: readonly string[], how?: EditOptions) =>
    edit(`reorder ${plural}`, () => writes.reorder.mutate(next), how)

  const fill = async () => {
    try {
      const rows = await records.sample()
      // The user may have begun without them.
      if (read().length > 0) return
      const fillNow = () => {
        writes.rewrite.mutate({ before: [], after: rows })
        options.onFill?.()
      }
      const { restoreRest } = records
      edit('fill with example data', fillNow, {}, restoreRest && (() => restoreRest(pageId)))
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
    replace(join, callbacks) {
      const run = () => {
        // The question about examples may have emptied the page since the file was read.
        const before = read()
        const known = new Set(before.map(({ id }) => id))
        const after = join(before).map((row) => (known.has(row.id) ? row : { ...row, isImported: true }))
        writes.rewrite.mutate({ before, after }, callbacks)
      }
      edit(`import ${plural}`, run, { keepOnClear: true })
    },
    questions,
  })

  /** A new object for every row that was asked for from elsewhere. Whoever did that by key goes on in its details. */
  const [asked, setAsked] = useState<object | null>(null)
  useEffect(() => {
    if (asked && isKeyboardInUse()) enterPanel()
  }, [asked])
  useReveal(pageId, ready, (rowId) => {
    const row = find(rowId)
    if (!row) return
    const reveal = () => {
      show(row.id)
      open.openPanel(row.id)
      setAsked({})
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
      holdRow(id)
      open.openPanel(id)
    },
    closePanel() {
      if (panelId) holdRow(panelId)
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
    patch(id, fields, label, how) {
      const update = updateOf(all, id, fields, adjust)
      // Nobody is asked about examples for nothing.
      const make = isSample && changesNothing(update) ? change : edit
      make(label ?? `edit ${noun}`, () => writes.update.mutate(update), { keepOrder: isNew(id), ...how })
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
    reorder(draggedId, targetId, after, { shown, ...how } = {}) {
      const idsOf = (rows: readonly Row[]) => rows.map(({ id }) => id)
      const next = besideTarget(idsOf(read()), draggedId, targetId, after, shown && idsOf(shown))
      if (next) reorderTo(next, how)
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
