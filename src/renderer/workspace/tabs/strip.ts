import { randomId } from '@/lib/randomId'
import { HOME_ROUTE } from '../routes'

export interface Tab {
  id: string
  /** The page shown; null on home, capture and settings paths. */
  pageId: string | null
  path: string
  /** The paths shown, oldest first; `historyIndex` points at the current one. */
  history: readonly string[]
  historyIndex: number
  /** The tab this one was opened from, and the path it was opened at. */
  openerId?: string | undefined
  openedPath?: string | undefined
  /** The title of the item that the path shows. */
  titleOverride?: string | undefined
  /** The path before its item got another id. */
  formerPath?: string | undefined
}

/** The open tabs; `activeId` always names one of them. */
export interface Strip {
  tabs: readonly Tab[]
  activeId: string
}

export const MAX_TABS = 6

/** The segment after "/p/". */
export const pageIdFromPath = (pathname: string): string | null => /^\/p\/([^/]+)/.exec(pathname)?.[1] ?? null

/** Tabs that older versions have stored may have no path. */
export const tabPath = (tab: { path?: string | undefined; pageId?: string | null | undefined }): string =>
  tab.path ?? (tab.pageId ? `/p/${tab.pageId}` : HOME_ROUTE)

const createTab = (path: string, opener?: Tab): Tab => ({
  id: randomId(),
  pageId: pageIdFromPath(path),
  path,
  history: [path],
  historyIndex: 0,
  ...(opener && { openerId: opener.id, openedPath: path }),
})

export function freshStrip(path: string): Strip {
  const tab = createTab(path)
  return { tabs: [tab], activeId: tab.id }
}

export function activeTab({ tabs, activeId }: Strip): Tab {
  const tab = tabs.find(({ id }) => id === activeId) ?? tabs[0]
  if (!tab) throw new Error('There is always a tab.')
  return tab
}

/** Moves to the previous or next entry if it has this path. Otherwise the path replaces all entries ahead. */
function advanceHistory(tab: Tab, path: string): Pick<Tab, 'history' | 'historyIndex'> {
  const { history, historyIndex: at } = tab
  if (history[at] === path) return { history, historyIndex: at }
  if (history[at - 1] === path) return { history, historyIndex: at - 1 }
  if (history[at + 1] === path) return { history, historyIndex: at + 1 }
  return { history: [...history.slice(0, at + 1), path], historyIndex: at + 1 }
}

/** Changes the path of the active tab. `formerPath` belongs to the old path, so it is removed if the path changes. */
const updateActive = (strip: Strip, change: Partial<Tab> & Pick<Tab, 'path'>): Strip => ({
  ...strip,
  tabs: strip.tabs.map((tab) => {
    if (tab.id !== strip.activeId) return tab
    return { ...tab, ...change, formerPath: change.path === tab.path ? tab.formerPath : undefined }
  }),
})

export const activate = (strip: Strip, id: string): Strip =>
  strip.tabs.some((tab) => tab.id === id) ? { ...strip, activeId: id } : strip

/** Shows a path in the active tab. */
export const showHere = (strip: Strip, path: string): Strip =>
  updateActive(strip, { path, pageId: pageIdFromPath(path), ...advanceHistory(activeTab(strip), path) })

/**
 * Replaces the path of the active tab after a redirect. If the old path stayed in the history, "Back" would only be
 * redirected again.
 */
export function replaceHere(strip: Strip, path: string): Strip {
  const { history, historyIndex: at } = activeTab(strip)
  const others = history.toSpliced(at, 1)
  const neighbour = [at - 1, at].find((index) => others[index] === path)
  return updateActive(strip, {
    path,
    pageId: pageIdFromPath(path),
    history: neighbour === undefined ? history.with(at, path) : others,
    historyIndex: neighbour ?? at,
  })
}

const showInNewTab = (strip: Strip, path: string): Strip => {
  if (strip.tabs.length >= MAX_TABS) return showHere(strip, path)
  const tab = createTab(path, activeTab(strip))
  return { tabs: [...strip.tabs, tab], activeId: tab.id }
}

/** With `newTab`, opens a new tab even if another one shows the page already. */
export function openPage(strip: Strip, path: string, newTab: boolean): Strip {
  return newTab ? showInNewTab(strip, path) : openPath(strip, path, {})
}

export interface OpenPathOptions {
  newTab?: boolean | undefined
  /** Closes the active tab when another one shows the path already. */
  closeCurrent?: boolean | undefined
}

export function openPath(
  strip: Strip,
  path: string,
  { newTab = false, closeCurrent = false }: OpenPathOptions,
): Strip {
  const existing = strip.tabs.find((tab) => tab.path === path)
  if (!existing) return newTab ? showInNewTab(strip, path) : showHere(strip, path)
  const tabs =
    closeCurrent && existing.id !== strip.activeId
      ? strip.tabs.filter((tab) => tab.id !== strip.activeId)
      : strip.tabs
  return { tabs, activeId: existing.id }
}

export function openHome(strip: Strip): Strip {
  if (strip.tabs.length >= MAX_TABS) return strip
  const tab = createTab(HOME_ROUTE)
  return { tabs: [...strip.tabs, tab], activeId: tab.id }
}

/** When the active tab is closed, the next tab on the right becomes active, or else the one on the left. */
export function closeTab(strip: Strip, id: string): Strip {
  const index = strip.tabs.findIndex((tab) => tab.id === id)
  if (index < 0) return strip
  const tabs = strip.tabs.filter((tab) => tab.id !== id)
  if (id !== strip.activeId) return { ...strip, tabs }
  const successor = tabs[index] ?? tabs.at(-1)
  return successor ? { tabs, activeId: successor.id } : freshStrip(HOME_ROUTE)
}

/** The tab that "Back" returns to: the one from which this tab was opened, as long as this tab shows its first path. */
const openerOf = (strip: Strip, tab: Tab): Tab | undefined =>
  tab.openerId !== undefined && tab.path === tab.openedPath
    ? strip.tabs.find(({ id }) => id === tab.openerId)
    : undefined

function step(strip: Strip, by: 1 | -1): Strip {
  const { history, historyIndex } = activeTab(strip)
  const path = history[historyIndex + by]
  if (path === undefined) return strip
  return updateActive(strip, { path, pageId: pageIdFromPath(path), historyIndex: historyIndex + by })
}

export function goBack(strip: Strip): Strip {
  const tab = activeTab(strip)
  const opener = openerOf(strip, tab)
  if (!opener) return step(strip, -1)
  return { tabs: strip.tabs.filter(({ id }) => id !== tab.id), activeId: opener.id }
}

export const goForward = (strip: Strip): Strip => step(strip, 1)

export function canGoBack(strip: Strip): boolean {
  const tab = activeTab(strip)
  return tab.historyIndex > 0 || openerOf(strip, tab) !== undefined
}

export function canGoForward(strip: Strip): boolean {
  const { history, historyIndex } = activeTab(strip)
  return historyIndex < history.length - 1
}

export function moveTab(strip: Strip, id: string, toIndex: number): Strip {
  const from = strip.tabs.findIndex((tab) => tab.id === id)
  const to = Math.min(Math.max(toIndex, 0), strip.tabs.length - 1)
  const tab = strip.tabs[from]
  if (!tab || from === to) return strip
  return { ...strip, tabs: strip.tabs.toSpliced(from, 1).toSpliced(to, 0, tab) }
}

/**
 * Updates the path of an item that got another id. `tabId` is for items that were just created: the path of a new item
 * is the same in all tabs, so only the tab that created it may change.
 */
export function movePath(strip: Strip, from: string, to: string, tabId?: string): Strip {
  const follows = (tab: Tab) => tab.history.includes(from) && (tabId ?? tab.id) === tab.id
  if (!strip.tabs.some(follows)) return strip
  const tabs = strip.tabs.map((tab) => {
    if (!follows(tab)) return tab
    const history = tab.history.map((path) => (path === from ? to : path))
    const moved = { ...tab, history, ...(tab.openedPath === from && { openedPath: to }) }
    return tab.path === from ? { ...moved, path: to, formerPath: from } : moved
  })
  return { ...strip, tabs }
}

export function nameItem(strip: Strip, path: string, title: string): Strip {
  const unnamed = (tab: Tab) => tab.path === path && tab.titleOverride !== title
  if (!strip.tabs.some(unnamed)) return strip
  return { ...strip, tabs: strip.tabs.map((tab) => (unnamed(tab) ? { ...tab, titleOverride: title } : tab)) }
}
