import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { createAutosave, type Autosave, type AutosaveOptions } from './records/autosave'
import type { RecordRow } from './records/types'
import { useTabId, useTabStateAccess, type TabStateAccess } from './tabState'
import { useTabs } from './tabs/TabsProvider'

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
  const { id, stored, pathOf } = options
  const { movePath } = useTabs()
  const tabId = useTabId()
  const tab = useTabStateAccess()

  const open = () =>
    createAutosave<Row>({
      ...options,
      onMove(from, to) {
        options.onMove?.(from, to, tab)
        // Other tabs may be about to make rows of their own.
        movePath(pathOf(from), pathOf(to), from === null || to === null ? tabId : undefined)
      },
    })
  const [now, setNow] = useState(() => ({ draft: open(), key: 0, id, tabId }))
  let { draft, key } = now
  if (now.id !== id || now.tabId !== tabId) {
    if (!draft.is(id) || (id === null && now.tabId !== tabId)) {
      draft = open()
      key += 1
    }
    setNow({ draft, key, id, tabId })
  }

  useEffect(() => draft.attend(), [draft])
  useLayoutEffect(() => {
    if (stored) draft.follow(stored)
  }, [draft, stored])
  return { draft, key }
}

/** A part of the draft. The caller is drawn again when that changes, not at every key. */
export const useDraftPart = <Row, Part>(
  { subscribe, row }: Autosave<Row>,
  read: (row: Row | undefined) => Part,
): Part => useSyncExternalStore(subscribe, () => read(row()))
