import {
  createContext,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import type { ReactNode } from 'react'
import { useLocation } from 'react-router'
import { createTabStateStore } from './tabStateStore'
import type { TabStateStore } from './tabStateStore'
import { useTabs } from './tabs/TabsProvider'

interface TabScope {
  store: TabStateStore
  activeId: string
}

const TabStateContext = createContext<TabScope | null>(null)

export function TabStateProvider({ children }: { children?: ReactNode }) {
  const [store] = useState(createTabStateStore)
  const { tabs, active } = useTabs()
  const { pathname } = useLocation()

  // After another tab has been activated, the old page stays on screen until the router shows the new one. Until then
  // it uses the state of its own tab.
  const [settledId, setSettledId] = useState(active.id)
  if (active.path === pathname && settledId !== active.id) setSettledId(active.id)

  useEffect(() => store.prune(new Set(tabs.map((tab) => tab.id))), [store, tabs, settledId])
  useEffect(() => {
    window.addEventListener('pagehide', store.flush)
    return () => {
      window.removeEventListener('pagehide', store.flush)
      store.flush()
    }
  }, [store])

  return <TabStateContext value={{ store, activeId: settledId }}>{children}</TabStateContext>
}

function useTabScope(hook: string): TabScope {
  const scope = useContext(TabStateContext)
  if (!scope) throw new Error(`${hook} must be used inside <TabStateProvider>`)
  return scope
}

/** The tab whose page is on screen. */
export const useTabId = () => useTabScope('useTabId').activeId

/**
 * A value that is stored for each tab and survives a restart. `initial` is used as long as none is set, and is never
 * stored.
 */
export function useTabState<Value>(
  key: string,
  initial: Value,
): [value: Value, setValue: (next: Value | ((current: Value) => Value)) => void] {
  const { store, activeId } = useTabScope('useTabState')
  const latestInitial = useRef(initial)
  useLayoutEffect(() => {
    latestInitial.current = initial
  })

  // All callers use the same type for a key.
  const stored = useSyncExternalStore(
    (listener) => store.subscribe(activeId, key, listener),
    () => store.get(activeId, key) as Value | undefined,
  )
  const setValue = (next: Value | ((current: Value) => Value)) =>
    store.set(activeId, key, (previous: Value | undefined) =>
      typeof next === 'function'
        ? (next as (current: Value) => Value)(previous === undefined ? latestInitial.current : previous)
        : next,
    )
  return [stored === undefined ? initial : stored, setValue]
}

export const useDropDrafts = () => useTabScope('useDropDrafts').store.dropDrafts

export interface TabStateAccess {
  get: (key: string) => unknown
  set: (key: string, next: unknown) => void
}

/**
 * Reads and writes tab state without rendering the component again. For values that change often, such as scroll
 * offsets.
 */
export function useTabStateAccess(): TabStateAccess {
  const { store, activeId } = useTabScope('useTabStateAccess')
  return useMemo(
    () => ({
      get: (key) => store.get(activeId, key),
      set: (key, next) => store.set(activeId, key, next),
    }),
    [store, activeId],
  )
}
