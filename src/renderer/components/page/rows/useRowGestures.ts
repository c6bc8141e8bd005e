import { useState } from 'react'
import { usePhone } from '@/lib/useMediaQuery'
import type { RecordRow } from '@/workspace/records/types'
import { useHandoff } from '@/workspace/revealBus'
import { pageTableRoute } from '@/workspace/routes'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { RowsPage } from '../useRowsPage'
import { useNextLetter } from './useNextLetter'
import type { RowView } from './useRowView'

interface RowGesturesOptions<Row extends RecordRow> {
  rows: RowsPage<Row>
  view: Pick<RowView<Row, never>, 'makeRoom'>
  /** A new row with the page's defaults and the given fields. */
  make: (fields: Partial<Row>) => Row
  /** A row of its own with the same content. */
  copy: (row: Row) => Row
  /** The page's setting that deleting asks first. */
  confirmDelete: boolean
  /** What deleting a row takes along, for the question. */
  describeRemoval?: ((row: Row) => string | undefined) | undefined
  /** The column in which a new row gets its name. */
  nameColumn?: string | undefined
  /** A new row stays although it was left as it was made. */
  keepUntouched?: boolean | undefined
  /** The table is the whole page. */
  bare?: boolean | undefined
}

/** Where a new row is filled in. On a phone, where the panel covers the rows, it always is the panel. */
export type NewRowPlace = 'row' | 'panel' | 'both'

export interface RowGestures<Row> {
  add: (where: NewRowPlace) => void
  openDetails: (row: Row) => void
  duplicate: (row: Row) => void
  remove: (id: string) => void
  /** A new row stays although it was left as it was made. */
  keepUntouched: boolean
  /** What a page's toolbar needs beside the search, the filters and the sort. */
  toolbar: {
    locked: boolean
    onAdd: () => void
    fullWidth: boolean
    onToggleFullWidth: (() => void) | undefined
    onOpenTableTab: (() => void) | undefined
    onOpenSettings: () => void
  }
}

interface NewRow<Row> {
  /** Handed over by another page. */
  fields?: Partial<Row>
  onStored?: (() => void) | undefined
  /** The letters of its name that were typed before it was there. */
  typed?: string
}

/** What people do to rows on every page, however it shows them. */
export function useRowGestures<Row extends RecordRow>(options: RowGesturesOptions<Row>): RowGestures<Row> {
  const {
    rows,
    view,
    make,
    copy,
    confirmDelete,
    describeRemoval,
    nameColumn = 'name',
    keepUntouched = false,
    bare = false,
  } = options
  const { page, locked } = rows
  const { openPageSettings } = usePageSettingsDialog()
  const { openPath } = useTabs()
  const phone = usePhone()
  /** Where a new row was just named, and what had begun it: the next letter begins another one there. */
  const [named, setNamed] = useState<{ where: NewRowPlace; opener: Element | null } | null>(null)

  const add = (where: NewRowPlace, { fields, onStored, typed }: NewRow<Row> = {}) => {
    if (locked) return
    const row = make(fields ?? {})
    const inRow = where !== 'panel' && !phone
    const opener = document.activeElement
    rows.add(row, {
      onMade: () => view.makeRoom(row, inRow),
      column: inRow ? nameColumn : undefined,
      panel: !inRow || where === 'both',
      keepOrder: true,
      // What another page hands over is the user's own, whatever becomes of the examples around it.
      own: keepUntouched || fields !== undefined,
      keepOnClose: fields !== undefined,
      onStored,
      typed,
      onNamed: fields ? undefined : () => setNamed({ where, opener }),
    })
  }
  useNextLetter(named !== null, (typed) => {
    setNamed(null)
    if (!named || !typed) return
    // The way back from the details leads there.
    if (named.opener instanceof HTMLButtonElement) named.opener.focus({ preventScroll: true })
    add(named.where, { typed })
  })
  useHandoff(page.id, rows.state === 'ready', ({ fields, onStored }) => {
    if (!locked) {
      add('panel', { fields: fields as Partial<Row>, onStored })
      return
    }
    const title = typeof fields['title'] === 'string' ? fields['title'] : ''
    rows.explain(
      'This page is locked',
      `“${title}” was not added. Unlock ${page.name} from the ⋯ menu and send it again — the capture is still in your inbox.`,
    )
  })

  return {
    add: (where) => add(where),
    openDetails({ id }) {
      rows.thaw(id)
      rows.select(id)
      rows.openPanel(id)
    },
    duplicate: (row) => rows.duplicate(copy(row)),
    remove(id) {
      const row = rows.find(id)
      rows.remove(id, { ask: confirmDelete, description: row && describeRemoval?.(row) })
    },
    keepUntouched,
    toolbar: {
      locked,
      onAdd: () => add('panel'),
      fullWidth: rows.fullWidth,
      onToggleFullWidth: bare ? undefined : rows.toggleFullWidth,
      onOpenTableTab: bare ? undefined : () => openPath(pageTableRoute(page.id), { newTab: true }),
      onOpenSettings: () => void openPageSettings(page.id),
    },
  }
}
