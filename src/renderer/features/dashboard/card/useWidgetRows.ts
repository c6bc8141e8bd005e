import { useEffect, useState, type ReactNode } from 'react'
import { useFreshRows } from '@/components/page/rows/useFreshRows'
import { useFrozenOrder } from '@/components/page/rows/useFrozenOrder'
import { updateOf, type Adjust } from '@/components/page/rows/updateOf'
import { deleteTitle, useQuestions } from '@/components/page/rows/useQuestions'
import type { RowsQuery } from '@/components/page/states'
import type { RowView } from '@/components/page/rows/useRowView'
import type { RowQuery } from '@/components/table/toolbar/rowQuery'
import type { SortRule } from '@/components/table/types'
import type { VocabularyItem } from '@/components/ui/Pill'
import { useWeekStartsOn } from '@/lib/settings/AppSettingsProvider'
import { useToday } from '@/lib/useToday'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import type { RowIds } from '@/workspace/records/ids'
import type { Records } from '@/workspace/records/records'
import type { Patch, RecordRow } from '@/workspace/records/types'
import { useTabState } from '@/workspace/tabState'
import type { WidgetProps } from './widgetProps'

interface WidgetRowsOptions<Row extends RecordRow, Filters extends object> {
  records: Records<Row>
  query: RowQuery<Row, Filters>
  /** The page's tags or categories, which the search finds by their names. */
  vocabulary?: readonly VocabularyItem[] | undefined
  titleOf: (row: Row) => string
  adjust?: Adjust<Row> | undefined
  /** Names what is deleted together with a row, such as "its 3 steps". */
  describeContents?: ((row: Row) => string | false) | undefined
  /** Keeps a new row even if the user enters nothing. */
  keepUntouched?: boolean | undefined
  /** Whether the widget shows a row; by default it shows all rows of the page. */
  scope?: ((row: Row, today: string) => boolean) | undefined
  /** The order while the user has chosen no sort; by default that of the page. */
  rank?: ((rows: readonly Row[], today: string, weekStartsOn: number) => readonly Row[]) | undefined
}

interface WidgetRows<Row extends RecordRow, Filters> {
  /** Props for `WidgetCard`. */
  card: { rows: RowsQuery<readonly Row[]>; locked: boolean; dialogs: ReactNode }
  /** All rows of the page. */
  all: readonly Row[]
  /** The rows that match the search and the filters, sorted. */
  visible: readonly Row[]
  ids: RowIds
  locked: boolean
  /** Props for the page's toolbar. */
  toolbar: RowView<Row, Filters>['toolbar'] & { locked: boolean }
  /** Props for `WidgetList`. */
  list: {
    items: readonly Row[]
    keyOf: (row: Row) => string
    reveal: { id: string } | null
    onLeave: () => void
  }
  patch: (id: string, fields: Patch<Row>) => void
  /** Like `patch`, for controls in the list: the row stays under the pointer until the user leaves the list. */
  patchInPlace: (id: string, fields: Patch<Row>) => void
  /**
   * Creates a row, and clears the search and the filters, which might hide it. Opens it in the panel, unless there is
   * an `onStored` callback, which is called once the row is saved.
   *
   * The defaults in the settings of a tasks, habits or goals page apply to rows that are created on that page, but not
   * to those that its widget creates (except for a goal's diagram).
   */
  add: (row: Row, onStored?: (row: Row) => void) => void
  open: (id: string) => void
  /**
   * The row in the side panel, if the panel belongs to this widget. Use `ids.key(row.id)` as the React key of the
   * panel.
   */
  panelRow: Row | undefined
  /** Props for the detail panel. */
  panel: { locked: boolean; onDelete: () => void; onClose: () => void }
}

const NONE: readonly never[] = []

/**
 * Reads and edits the rows of a widget's page. These edits can't be undone, so a deletion has to be confirmed.
 * `TasksWidget` is a complete example.
 */
export function useWidgetRows<Row extends RecordRow, Filters extends object>(
  { page, widgetId, panelOpen, onPanelOpen, onPanelClose }: WidgetProps,
  options: WidgetRowsOptions<Row, Filters>,
): WidgetRows<Row, Filters> {
  const {
    records,
    query: rowQuery,
    vocabulary = NONE,
    titleOf,
    adjust,
    describeContents,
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
  const [filters, setFilters] = useState(rowQuery.emptyFilters)
  const [sorts, setSorts] = useState<readonly SortRule[]>([])
  const { freeze, thaw, inPlace } = useFrozenOrder<Row>(ids)
  /**
   * Keys of the rows that were changed since the user entered the list. Filters don't hide them until the user leaves
   * it.
   */
  const [changedKeys, setChangedKeys] = useState<readonly string[]>([])

  const inScope = scope ? all.filter((row) => scope(row, today)) : all
  const isNarrowed = text.trim() !== '' || rowQuery.countFilters(filters) > 0
  const matching = isNarrowed
    ? inScope.filter(
        (row) =>
          changedKeys.includes(ids.key(row.id)) ||
          (rowQuery.matchesQuery(row, text, vocabulary) &&
            rowQuery.matchesFilters(row, filters, today, weekStartsOn)),
      )
    : inScope
  const sorted =
    rank && sorts.length === 0
      ? rank(matching, today, weekStartsOn)
      : rowQuery.sort(matching, sorts, true, today, weekStartsOn)
  const visible = inPlace(sorted)
  const sortAgain = () => {
    thaw()
    setChangedKeys(NONE)
  }

  /** The row to scroll to; a new object for every request. */
  const [reveal, setReveal] = useState<{ id: string } | null>(null)

  const [panel, setPanel] = useTabState<string | null>(`dashboard:${widgetId}:${records.noun}`, null)
  const panelId = panel && ids.current(panel)
  const panelRow = panelOpen ? all.find(({ id }) => id === panelId) : undefined
  // After a restart, a new row is known only by the id from the server.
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
        sortAgain()
        setText(next)
      },
      filters,
      onFilters(partial) {
        sortAgain()
        setFilters((now) => ({ ...now, ...partial }))
      },
      sorts,
      onSorts(rules) {
        sortAgain()
        setSorts(rules)
      },
      vocabulary,
      locked,
    },
    list: { items: visible, keyOf: (row) => ids.key(row.id), reveal, onLeave: sortAgain },
    patch,
    patchInPlace(id, fields) {
      if (locked) return
      freeze(visible)
      setChangedKeys((now) => [...now, ids.key(id)])
      patch(id, fields)
    },
    add(row, onStored) {
      if (locked) return
      sortAgain()
      setText('')
      setFilters(rowQuery.emptyFilters)
      fresh.create(row, !keepUntouched && !onStored, onStored)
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
        const contents = describeContents?.(panelRow)
        ask({
          title: deleteTitle(titleOf(panelRow), records.noun),
          description: `It will be removed from ${page.name} for good${contents ? `, with ${contents}` : ''}.`,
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
