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
  view: Pick<RowView<Row, never>, 'ensureVisible'>
  /** Returns a new row with the page's defaults and the given fields. */
  createRow: (fields: Partial<Row>) => Row
  /** Returns a new row with the same content. */
  copyRow: (row: Row) => Row
  /** The page's setting to ask before a row is deleted. */
  confirmDelete: boolean
  /** What else is lost with a row, for the question before it is deleted. */
  describeRemoval?: ((row: Row) => string | undefined) | undefined
  /** The column whose editor opens first in a new row. */
  nameColumn?: string | undefined
  /** Keeps a new row even if the user enters nothing. */
  keepUntouched?: boolean | undefined
  /** The page consists of the table only. */
  bare?: boolean | undefined
}

/** Where the user fills in a new row. On a phone it is always the panel, which covers the rows. */
export type NewRowPlace = 'row' | 'panel' | 'both'

export interface RowGestures<Row> {
  add: (where: NewRowPlace) => void
  openDetails: (row: Row) => void
  duplicate: (row: Row) => void
  remove: (id: string) => void
  /** Keeps a new row even if the user enters nothing. */
  keepUntouched: boolean
  /** The props of the page's toolbar that `RowView.toolbar` does not contain. */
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
  /** The content of a row that another page has sent. */
  fields?: Partial<Row>
  onStored?: (() => void) | undefined
  /** The start of the title, typed before the row existed. */
  typed?: string
}

/** What users do with rows on every page, in a table or any other view. */
export function useRowGestures<Row extends RecordRow>(options: RowGesturesOptions<Row>): RowGestures<Row> {
  const {
    rows,
    view,
    createRow,
    copyRow,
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
  /**
   * Set when the user has finished the title of a new row with Enter. The next letter then starts another row in the
   * same place.
   */
  const [named, setNamed] = useState<{ where: NewRowPlace; opener: Element | null } | null>(null)

  const add = (where: NewRowPlace, { fields, onStored, typed }: NewRow<Row> = {}) => {
    if (locked) return
    const row = createRow(fields ?? {})
    const inRow = where !== 'panel' && !phone
    const opener = document.activeElement
    rows.add(row, {
      onApply: () => view.ensureVisible(row, inRow),
      column: inRow ? nameColumn : undefined,
      panel: !inRow || where === 'both',
      keepOrder: true,
      // A row that another page has sent is the user's own, whatever happens to the example rows.
      keepUntouched: keepUntouched || fields !== undefined,
      keepOnClose: fields !== undefined,
      onStored,
      typed,
      onNamed: fields ? undefined : () => setNamed({ where, opener }),
    })
  }
  useNextLetter(named !== null, (typed) => {
    setNamed(null)
    if (!named || !typed) return
    // When the details close, the focus returns to this button.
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
    duplicate: (row) => rows.duplicate(copyRow(row)),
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
