import { useEffect, useEffectEvent, useRef } from 'react'
import type { RowIds } from '@/workspace/records/ids'
import type { RecordRow } from '@/workspace/records/types'
import { isRefused } from '@/workspace/records/sending/refused'
import { useTabState } from '@/workspace/tabState'
import { useDraftCheck } from '../panel/useDraft'

export interface OpenRow<Row> {
  selectedId: string | null
  select: (id: string | null) => void
  /** The row in the detail panel. */
  panelRow: Row | undefined
  openPanel: (id: string) => void
  /** A new row that was left as it was made goes with its panel. */
  closePanel: () => void
  /** Clears away what names these rows. */
  forget: (ids: readonly string[]) => void
  /** Remembers a row as it was made, or, where it is remembered, how the server has made it. */
  noteFresh: (row: Row, begin: boolean) => void
  /** Removes a new row that was left as it was made, unless the panel shows it; answers whether it did. */
  dropUntouched: (id: string) => boolean
}

interface OpenRowOptions<Row> {
  /** Begins the tab's keys: "tasks". */
  name: string
  pageId: string
  ids: RowIds
  rows: readonly Row[]
  /** The rows at this moment. */
  read: () => readonly Row[]
  /** Removes a row that nobody wrote anything into. */
  discard: (id: string) => void
  /** Shows a row elsewhere than in the panel. */
  onOpen?: ((id: string) => void) | undefined
}

/** Which row is selected and which is open; both belong to the tab. */
export function useOpenRow<Row extends RecordRow>({
  name,
  pageId,
  ids,
  rows,
  read,
  discard,
  onOpen,
}: OpenRowOptions<Row>): OpenRow<Row> {
  const [selected, select] = useTabState<string | null>(`${name}:${pageId}:selected`, null)
  const [panel, setPanel] = useTabState<string | null>(`${name}:${pageId}:panel`, null)
  const isTyping = useDraftCheck(name, ids)
  const fresh = useRef(new Map<string, string>())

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

  const drop = (id: string) => {
    const key = ids.key(id)
    const asMade = fresh.current.get(key)
    fresh.current.delete(key)
    const row = read().find((each) => each.id === ids.current(id))
    if (!asMade || !row || isTyping(row.id) || isRefused(row.id) || JSON.stringify(row) !== asMade)
      return false
    discard(id)
    forget([id])
    return true
  }

  const dropUnseen = (id: string) => ids.current(id) !== panelId && drop(id)
  const dropLast = useEffectEvent(dropUnseen)
  const panelKey = panelId && ids.key(panelId)
  useEffect(() => {
    if (panelKey) return () => void dropLast(panelKey)
  }, [panelKey])
  const dropAll = useEffectEvent(() => [...fresh.current.keys()].forEach(drop))
  useEffect(() => {
    const leave = () => dropAll()
    addEventListener('pagehide', leave)
    return () => {
      removeEventListener('pagehide', leave)
      // The fields that go with the page write first what was typed in them.
      setTimeout(leave)
    }
  }, [])

  return {
    selectedId,
    select,
    panelRow: rows.find(({ id }) => id === panelId),
    openPanel: onOpen ?? setPanel,
    closePanel: () => setPanel(null),
    forget,
    noteFresh(row, begin) {
      const key = ids.key(row.id)
      if (begin || fresh.current.has(key)) fresh.current.set(key, JSON.stringify(row))
    },
    dropUntouched: dropUnseen,
  }
}
