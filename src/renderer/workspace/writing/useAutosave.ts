import { useEffect, useEffectEvent, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { useLocation } from 'react-router'
import { createAutosave } from './autosave'
import type { Autosave, AutosaveOptions } from './types'
import type { RecordRow } from '../records/types'
import { useTabId, useTabStateAccess, type TabStateAccess } from '../tabState'
import { useTabs } from '../tabs/TabsProvider'

interface Options<Row extends RecordRow> extends Omit<AutosaveOptions<Row>, 'onMove'> {
  /** All stored rows, once they have arrived. */
  stored: readonly Row[] | undefined
  /** The row's address; that of a new one for null. */
  pathOf: (id: string | null) => string
  /** Takes along what the tab keeps under the row's id. */
  onMove?: ((from: string | null, to: string | null, tab: TabStateAccess) => void) | undefined
}

interface Opened<Row> {
  draft: Autosave<Row>
  /** Another one for every draft, whatever ids that has. */
  key: number
}

/** The draft of the row that the address names. Tabs follow it through its ids. */
export function useAutosave<Row extends RecordRow>(options: Options<Row>): Opened<Row> {
  const { id, rows, stored, pathOf } = options
  const { movePath } = useTabs()
  const tabId = useTabId()
  const tab = useTabStateAccess()
  // The address of a new row may be opened once more, for another one.
  const { key: visit } = useLocation()

  const move = (from: string | null, to: string | null) => {
    options.onMove?.(from, to, tab)
    // Other tabs may be about to make rows of their own.
    movePath(pathOf(from), pathOf(to), from === null || to === null ? tabId : undefined)
  }
  const open = () => createAutosave<Row>({ ...options, onMove: move })
  const [now, setNow] = useState(() => ({ draft: open(), key: 0, id, tabId, visit }))
  let { draft, key } = now
  if (now.id !== id || now.tabId !== tabId || now.visit !== visit) {
    if (!draft.is(id) || (id === null && now.tabId !== tabId)) {
      draft = open()
      key += 1
    }
    setNow({ draft, key, id, tabId, visit })
  }

  useEffect(() => draft.attach(), [draft])
  // A row that was made just before a reload gets its id without the draft that it began as.
  const ids = useSyncExternalStore(rows.ids.subscribe, rows.ids.snapshot)
  const current = id === null ? null : ids.current(id)
  const follow = useEffectEvent(move)
  useEffect(() => {
    if (current !== id) follow(id, current)
  }, [id, current])
  useLayoutEffect(() => {
    if (stored) draft.refresh(stored)
  }, [draft, stored, current])
  return { draft, key }
}

/** A part of the draft. The caller is drawn again when that changes, not at every key. */
export const useDraftPart = <Row, Part>(
  { subscribe, row }: Autosave<Row>,
  read: (row: Row | undefined) => Part,
): Part => useSyncExternalStore(subscribe, () => read(row()))

const LAG = 200

/** The whole draft, for what may lag behind while somebody types, such as counts: keys come first. */
export const useLaggingDraft = <Row>({ subscribe, row }: Autosave<Row>): Row | undefined =>
  useSyncExternalStore((listener) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let missed = false
    const rest = () => {
      timer = setTimeout(() => {
        timer = undefined
        if (missed) hear()
      }, LAG)
    }
    const hear = () => {
      missed = timer !== undefined
      if (missed) return
      listener()
      rest()
    }
    const leave = subscribe(hear)
    return () => {
      clearTimeout(timer)
      leave()
    }
  }, row)
