import { useEffect, useState, type ReactNode } from 'react'
import { useFreshRows } from '@/components/page/rows/useFreshRows'
import { useKeptOrder } from '@/components/page/rows/useKeptOrder'
import { updateOf, type Adjust } from '@/components/page/rows/updateOf'
import { deleteTitle, useQuestions } from '@/components/page/rows/useQuestions'
import type { RowsQuery } from '@/components/page/states'
import type { RowView } from '@/components/page/rows/useRowView'
import type { RowQuery } from '@/components/table/toolbar/rowQuery'
import type { SortRule } from '@/components/table/types'
import type { VocabularyItem } from '@/components/ui/Pill'
import { useWeekStartsOn } from '@/lib/settings/AppSettingsProvider'
import { useToday } from '@/lib/today'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import type { RowIds } from '@/workspace/records/ids'
import type { Records } from '@/workspace/records/records'
import type { Patch, RecordRow } from '@/workspace/records/types'
import { useTabState } from '@/workspace/tabState'
import type { WidgetProps } from './widgetProps'

interface WidgetRowsOptions<Row extends RecordRow, Filters extends object> {
  records: Records<Row>
  query: RowQuery<Row, Filters>
  /** The values that a search finds by their names. */
  vocabulary?: readonly VocabularyItem[] | undefined
  titleOf: (row: Row) => string
  adjust?: Adjust<Row> | undefined
  /** What is lost with a row: "its 3 steps". */
  belongings?: ((row: Row) => string | false) | undefined
  /** A new row stays although it was left as it was made. */
  keepUntouched?: boolean | undefined
  /** The rows that the widget is about; by default all of the page. */
  scope?: ((row: Row, today: string) => boolean) | undefined
  /** How rows stand while no sort is chosen; by default in the page's order. */
  rank?: ((rows: readonly Row[], today: string, weekStartsOn: number) => readonly Row[]) | undefined
}

interface WidgetRows<Row extends RecordRow, Filters> {
  /** What `WidgetCard` is given. */
  card: { rows: RowsQuery<readonly Row[]>; locked: boolean; dialogs: ReactNode }
  /** Every row of the page. */
  all: readonly Row[]
  /** Those that search and filters leave, in their order. */
  visible: readonly Row[]
  ids: RowIds
  locked: boolean
  /** What the page's toolbar shows and changes. */
  toolbar: RowView<Row, Filters>['toolbar'] & { locked: boolean }
  /** What `WidgetList` is given. */
  list: {
    items: readonly Row[]
    keyOf: (row: Row) => string
    reveal: { id: string } | null
    onLeave: () => void
  }
  patch: (id: string, fields: Patch<Row>) => void
  /** A change in the list itself: the row stays under the pointer, wherever it belongs by now. */
  patchInPlace: (id: string, fields: Patch<Row>) => void
  /**
   * Clears away what would hide the new row, and opens it in the panel, unless `onStored` shows it once it is saved. Of
   * tasks, habits and goals the defaults hold for those that are made on their own page.
   */
  add: (row: Row, onStored?: (row: Row) => void) => void
  open: (id: string) => void
  /** The row in the side panel, while this widget has the panel. Give the panel `ids.key(row.id)` as its key. */
  panelRow: Row | undefined
  /** What every panel is given. */
  panel: { locked: boolean; onDelete: () => void; onClose: () => void }
}

const NONE: readonly never[] = []

/**
 * The rows of a widget's page. Widgets write without an undo entry, so whatever is lost for good is asked about first.
 * The tasks widget shows all of it.
 */
export function useWidgetRows<Row extends RecordRow, Filters extends object>(
  { page, widgetId, panelOpen, onPanelOpen, onPanelClose }: WidgetProps,
  options: WidgetRowsOptions<Row, Filters>,
): WidgetRows<Row, Filters> {
  const {
    records,
    query: type,
    vocabulary = NONE,
    titleOf,
    adjust,
    belongings,
    keepUntouched,
    scope,
    rank,
  } = options
  const { locked } = page
  const { data, isError, refetch } = useRows(records, page.id)
  const ids = useRowIds(records, page.id)
  const writes = records.page(page.id)
  const all: readonly Row[] = data ?? NONE
  const today = useToday()
  const weekStartsOn = useWeekStartsOn()
  const { ask, dialogs } = useQuestions()

  const [text, setText] = useState('')
  const [filters, setFilters] = useState(type.emptyFilters)
  const [sorts, setSorts] = useState<readonly SortRule[]>([])
  const { freeze, thaw, inPlace } = useKeptOrder<Row>(ids)
  /** Changed in the list since it was entered: no filter takes them from under the pointer. */
  const [held, setHeld] = useState<readonly string[]>([])

  const inScope = scope ? all.filter((row) => scope(row, today)) : all
  const isNarrowed = text.trim() !== '' || type.countFilters(filters) > 0
  const matching = isNarrowed
    ? inScope.filter(
        (row) =>
          held.includes(ids.key(row.id)) ||
          (type.matchesQuery(row, text, vocabulary) &&
            type.matchesFilters(row, filters, today, weekStartsOn)),
      )
    : inScope
  const sorted =
    rank && sorts.length === 0
      ? rank(matching, today, weekStartsOn)
      : type.sort(matching, sorts, true, today, weekStartsOn)
  const visible = inPlace(sorted)
  const settle = () => {
    thaw()
    setHeld(NONE)
  }

  /** The row to scroll to; a new object for every request. */
  const [reveal, setReveal] = useState<{ id: string } | null>(null)

  const [panel, setPanel] = useTabState<string | null>(`dashboard:${widgetId}:${records.noun}`, null)
  const panelId = panel && ids.current(panel)
  const panelRow = panelOpen ? all.find(({ id }) => id === panelId) : undefined
  // The next start knows a new row only by the id that the server gave it.
  useEffect(() => {
    if (panel !== panelId) setPanel(panelId)
  })

  const fresh = useFreshRows({
    name: records.name,
    ids,
    writes,
    panelId: panelOpen ? panelId : null,
  })

  const open = (id: string) => {
    setPanel(id)
    onPanelOpen()
  }
  const patch = (id: string, fields: Patch<Row>) => {
    if (!locked) writes.update.mutate(updateOf(all, id, fields, adjust))
  }

  return {
    card: { rows: { data, isError, refetch }, locked, dialogs },
    all,
    visible,
    ids,
    locked,
    toolbar: {
      query: text,
      onQuery(next) {
        settle()
        setText(next)
      },
      filters,
      onFilters(partial) {
        settle()
        setFilters((now) => ({ ...now, ...partial }))
      },
      sorts,
      onSorts(rules) {
        settle()
        setSorts(rules)
      },
      vocabulary,
      locked,
    },
    list: { items: visible, keyOf: (row) => ids.key(row.id), reveal, onLeave: settle },
    patch,
    patchInPlace(id, fields) {
      if (locked) return
      freeze(visible)
      setHeld((now) => [...now, ids.key(id)])
      patch(id, fields)
    },
    add(row, onStored) {
      if (locked) return
      settle()
      setText('')
      setFilters(type.emptyFilters)
      fresh.make(row, !keepUntouched && !onStored, onStored)
      setReveal({ id: row.id })
      if (!onStored) open(row.id)
    },
    open,
    panelRow,
    panel: {
      locked,
      onDelete() {
        if (!panelRow || locked) return
        const { id } = panelRow
        const along = belongings?.(panelRow)
        ask({
          title: deleteTitle(titleOf(panelRow), records.noun),
          description: `It will be removed from ${page.name} for good${along ? `, with ${along}` : ''}.`,
          confirmLabel: 'Delete',
          onConfirm() {
            writes.delete.mutate(id)
            onPanelClose()
          },
        })
      },
      onClose: onPanelClose,
    },
  }
}
