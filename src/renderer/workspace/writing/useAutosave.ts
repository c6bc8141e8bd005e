import { useEffect, useEffectEvent, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { useLocation } from 'react-router'
import { createAutosave } from './autosave'
import type { Autosave, AutosaveOptions } from './types'
import { useResumedId } from '../records/resumedRows'
import type { RecordRow } from '../records/types'
import { useTabId, useTabStateAccess, type TabStateAccess } from '../tabState'
import { useTabs } from '../tabs/TabsProvider'

interface Options<Row extends RecordRow> extends Omit<AutosaveOptions<Row>, 'onMove'> {
  /** All stored rows, once they are loaded. */
  stored: readonly Row[] | undefined
  /** Returns the path of a row; for null, the path of a new row. */
  pathOf: (id: string | null) => string
  /** Moves the tab state that is stored under the row's id. */
  onMove?: ((from: string | null, to: string | null, tab: TabStateAccess) => void) | undefined
}

interface Opened<Row> {
  draft: Autosave<Row>
  /** A React key for the editor. It changes with the draft, but not with the id of its row. */
  key: number
}

/**
 * Returns the draft of the row in the current path. When the id of the row changes, the path is updated in all tabs.
 */
export function useAutosave<Row extends RecordRow>(options: Options<Row>): Opened<Row> {
  const { id, rows, stored, pathOf } = options
  const { movePath } = useTabs()
  const tabId = useTabId()
  const tab = useTabStateAccess()
  // The path of a new row may be opened again for another new row. Only `visit` tells them apart.
  const { key: visit } = useLocation()

  const move = (from: string | null, to: string | null) => {
    options.onMove?.(from, to, tab)
    // The path of a new row is the same in all tabs, and only this tab has created the row.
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
  // A row that was created just before a reload gets its id from the server when the draft that created it no longer
  // exists. So its path is updated here as well.
  const ids = useSyncExternalStore(rows.ids.subscribe, rows.ids.snapshot)
  const current = useResumedId(id === null ? null : ids.current(id))
  const follow = useEffectEvent(move)
  useEffect(() => {
    if (current !== id) follow(id, current)
  }, [id, current])
  useLayoutEffect(() => {
    if (stored) draft.refresh(stored)
  }, [draft, stored, current])
  return { draft, key }
}

/** Reads a part of the draft. The component renders again only when this part changes, not at every keystroke. */
export const useDraftPart = <Row, Part>(
  { subscribe, row }: Autosave<Row>,
  read: (row: Row | undefined) => Part,
): Part => useSyncExternalStore(subscribe, () => read(row()))

const DELAY = 200

/** Returns the whole draft, with a delay while the user types, so that typing stays fast. For counts and the like. */
export const useDelayedDraft = <Row>({ subscribe, row }: Autosave<Row>): Row | undefined =>
  useSyncExternalStore((listener) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let missed = false
    const startDelay = () => {
      timer = setTimeout(() => {
        timer = undefined
        if (missed) onChange()
      }, DELAY)
    }
    const onChange = () => {
      missed = timer !== undefined
      if (missed) return
      listener()
      startDelay()
    }
    const unsubscribe = subscribe(onChange)
    return () => {
      clearTimeout(timer)
      unsubscribe()
    }
  }, row)
