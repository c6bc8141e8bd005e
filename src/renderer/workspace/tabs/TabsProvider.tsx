import { createContext, useContext, useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import type { ReactNode } from 'react'
import { NavigationType, useLocation, useNavigate, useNavigationType } from 'react-router'
import type { Location } from 'react-router'
import { pageRoute } from '../routes'
import { useActiveBackHandler } from '@/lib/input/closeOnBack'
import { blurField } from '@/lib/saveOnClose'
import { useSpaces } from '../spaces/SpacesProvider'
import { createTabsStore } from './store'
import * as strips from './strip'
import type { OpenPathOptions, Tab } from './strip'
import { iconOf, titleOf } from './titles'
import type { TabIcon } from './titles'

interface TabsActions {
  setActiveId: (id: string) => void
  openPage: (pageId: string, options?: { newTab?: boolean | undefined }) => void
  openPath: (path: string, options?: OpenPathOptions) => void
  /** Opens a home tab; nothing happens at the limit. */
  newTab: () => void
  closeTab: (id: string) => void
  goBack: () => void
  goForward: () => void
  moveTab: (id: string, toIndex: number) => void
  /** Updates the path of an item that got another id, in all tabs or in one. */
  movePath: (from: string, to: string, tabId?: string) => void
  /** Sets the title of the item at a path, for the tabs that show it. */
  setTabTitleOverride: (path: string, title: string) => void
}

/** The tabs control the navigation: components call these functions, and the router follows. */
export interface Tabs extends TabsActions {
  tabs: readonly Tab[]
  activeId: string
  active: Tab
  canGoBack: boolean
  canGoForward: boolean
  titleOf: (tab: Tab) => string
  iconOf: (tab: Tab) => TabIcon
}

const TabsContext = createContext<Tabs | null>(null)

function createTabs() {
  const store = createTabsStore()
  const { change } = store
  const show: typeof change = (update) => {
    blurField()
    change(update)
  }
  const actions: TabsActions = {
    setActiveId: (id) => show((strip) => strips.activate(strip, id)),
    openPage: (pageId, { newTab = false } = {}) =>
      show((strip) => strips.openPage(strip, pageRoute(pageId), newTab)),
    openPath: (path, options = {}) => show((strip) => strips.openPath(strip, path, options)),
    newTab: () => show(strips.openHome),
    closeTab: (id) => show((strip) => strips.closeTab(strip, id)),
    goBack: () => show(strips.goBack),
    goForward: () => show(strips.goForward),
    moveTab: (id, toIndex) => change((strip) => strips.moveTab(strip, id, toIndex)),
    // The browser must not go back to a path that no longer exists.
    movePath: (from, to, tabId) =>
      change((strip) => strips.movePath(strip, from, to, tabId), { replace: true }),
    setTabTitleOverride: (path, title) => change((strip) => strips.nameItem(strip, path, title)),
  }
  return { store, actions }
}

/** Whether the router has caught up with the browser's address, and does not show an older location. */
const isSettled = (location: Location) =>
  (window.history.state as { key?: unknown } | null)?.key === location.key

export function TabsProvider({ children }: { children?: ReactNode }) {
  const { spaces, resolvePage, touchPage } = useSpaces()
  const [{ store, actions }] = useState(createTabs)
  const strip = useSyncExternalStore(store.subscribe, store.get)
  const active = strips.activeTab(strip)
  const backHandler = useActiveBackHandler()
  const location = useLocation()
  const navigationType = useNavigationType()
  const navigate = useNavigate()

  // The router starts to listen in its own layout effect, which runs after the layout effects here. So this is an
  // ordinary effect, which runs later.
  useEffect(() => store.connect((path, options) => void navigate(path, options)), [store, navigate])
  useLayoutEffect(() => {
    const arrival = { settled: isSettled(location), redirected: navigationType === NavigationType.Replace }
    if (!store.follow(location.pathname, arrival)) return
    const pageId = strips.pageIdFromPath(location.pathname)
    if (pageId) touchPage(pageId)
  }, [store, location, navigationType, active, touchPage])
  useEffect(() => store.showStartView(spaces), [store, spaces])

  return (
    <TabsContext
      value={{
        ...actions,
        tabs: strip.tabs,
        activeId: strip.activeId,
        active,
        goBack: backHandler ?? actions.goBack,
        canGoBack: backHandler !== null || strips.canGoBack(strip),
        canGoForward: strips.canGoForward(strip),
        titleOf: (tab) => titleOf(tab, strip.tabs, resolvePage),
        iconOf: (tab) => iconOf(tab, resolvePage),
      }}
    >
      {children}
    </TabsContext>
  )
}

export function useTabs(): Tabs {
  const tabs = useContext(TabsContext)
  if (!tabs) throw new Error('useTabs must be used inside <TabsProvider>')
  return tabs
}
