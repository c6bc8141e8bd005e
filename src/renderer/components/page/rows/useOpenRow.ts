import { useEffect } from 'react'
import type { RowIds } from '@/workspace/records/ids'
import type { RecordRow } from '@/workspace/records/types'
import { useTabState } from '@/workspace/tabState'

export interface OpenRow<Row> {
  selectedId: string | null
  select: (id: string | null) => void
  panelId: string | null
  /** The row in the detail panel. */
  panelRow: Row | undefined
  openPanel: (id: string) => void
  /** A new row in which the user has entered nothing is then deleted. */
  closePanel: () => void
  /** Deselects these rows, and closes the panel if it shows one of them. */
  forget: (ids: readonly string[]) => void
}

interface OpenRowOptions<Row> {
  /** The page type. The keys of the tab's state begin with it. */
  name: string
  pageId: string
  ids: RowIds
  rows: readonly Row[]
  /** Opens a row somewhere else than in the panel. */
  onOpen?: ((id: string) => void) | undefined
}

/** The selected row and the row in the detail panel. The tab stores both. */
export function useOpenRow<Row extends RecordRow>({
  name,
  pageId,
  ids,
  rows,
  onOpen,
}: OpenRowOptions<Row>): OpenRow<Row> {
  const [selected, select] = useTabState<string | null>(`${name}:${pageId}:selected`, null)
  const [panel, setPanel] = useTabState<string | null>(`${name}:${pageId}:panel`, null)

  const selectedId = selected && ids.current(selected)
  const panelId = panel && ids.current(panel)
  // Replaces the temporary id of a new row by the one from the server, the only one that is valid after a restart.
  useEffect(() => {
    if (selected !== selectedId) select(selectedId)
    if (panel !== panelId) setPanel(panelId)
  })
  const forget = (deletedIds: readonly string[]) => {
    const now = deletedIds.map(ids.current)
    if (panelId && now.includes(panelId)) setPanel(null)
    if (selectedId && now.includes(selectedId)) select(null)
  }

  return {
    selectedId,
    select,
    panelId,
    panelRow: rows.find(({ id }) => id === panelId),
    openPanel: onOpen ?? setPanel,
    closePanel: () => setPanel(null),
    forget,
  }
}
