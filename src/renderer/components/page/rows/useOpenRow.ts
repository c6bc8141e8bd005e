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
  /** A new row that was left as it was made goes with its panel. */
  closePanel: () => void
  /** Clears away what names these rows. */
  forget: (ids: readonly string[]) => void
}

interface OpenRowOptions<Row> {
  /** Begins the tab's keys: "tasks". */
  name: string
  pageId: string
  ids: RowIds
  rows: readonly Row[]
  /** Shows a row elsewhere than in the panel. */
  onOpen?: ((id: string) => void) | undefined
}

/** Which row is selected and which is open; both belong to the tab. */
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
  // The next start knows a new row only by the id that the server gave it.
  useEffect(() => {
    if (selected !== selectedId) select(selectedId)
    if (panel !== panelId) setPanel(panelId)
  })
  const forget = (gone: readonly string[]) => {
    const now = gone.map(ids.current)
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
