import { parsePath } from 'react-router'
import { getSettings, startupRoute } from '@/lib/settings/appSettings'
import { HOME_ROUTE } from '../routes'
import type { Space } from '../types'
import { readLastStrip, readOwnStrip, writeStrip } from './stored'
import { activeTab, freshStrip, openPath, replaceHere, showHere } from './strip'
import type { Strip } from './strip'

/**
 * Opens the path of the address, with which the browser may have been started. It gets a new tab unless the active one
 * is at home.
 */
function followAddress(strip: Strip): Strip {
  const { pathname = HOME_ROUTE } = parsePath(window.location.hash.slice(1))
  const { path, formerPath } = activeTab(strip)
  // If an item was created while the window was closing, its tab has the new path, but the address still has the old
  // one.
  if (pathname === HOME_ROUTE || pathname === formerPath) return strip
  return openPath(strip, pathname, { newTab: path !== HOME_ROUTE })
}

type Navigate = (path: string, options?: { replace: boolean }) => void

/** Stores the open tabs, and sends the router to the path of the active one. */
export function createTabsStore() {
  const own = readOwnStrip()
  const restored = own ?? ((getSettings().restoreTabs && readLastStrip()) || freshStrip(HOME_ROUTE))
  let strip = followAddress(restored)
  let navigate: Navigate = () => undefined
  /** The path that the router was sent to and does not show yet. At the start, this is the path of the restored tab. */
  let pending = activeTab(strip).path === HOME_ROUTE ? null : activeTab(strip).path
  let started = false
  let startViewShown = own !== null || strip !== restored
  const listeners = new Set<() => void>()

  const setStrip = (next: Strip) => {
    if (next === strip) return
    strip = next
    writeStrip(strip)
    for (const listener of [...listeners]) listener()
  }
  const sendRouter = (path: string, options?: { replace: boolean }) => {
    pending = path
    navigate(path, options)
  }

  const subscribe = (listener: () => void) => {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }

  const change = (update: (strip: Strip) => Strip, options?: { replace: boolean }) => {
    const from = activeTab(strip).path
    setStrip(update(strip))
    const to = activeTab(strip).path
    if (to !== from) sendRouter(to, options)
  }

  /** Connects the store to the router. */
  const connect = (go: Navigate) => {
    navigate = go
    if (started) return
    started = true
    writeStrip(strip)
    if (pending !== null) navigate(pending)
  }

  /**
   * Called when the router shows a path. `settled`: the router is not on its way to another path. `redirected`: the
   * path has replaced the one before. Returns whether the active tab is now at this path. A path that the router only
   * passes on its way to the tab's path does not count.
   */
  const follow = (
    pathname: string,
    { settled, redirected }: { settled: boolean; redirected: boolean },
  ): boolean => {
    if (pending !== null && pathname !== pending && !(started && settled)) return false
    pending = null
    if (activeTab(strip).path !== pathname) setStrip((redirected ? replaceHere : showHere)(strip, pathname))
    return true
  }

  /**
   * Shows the start view in a new window as soon as the pages are loaded, unless a restored tab shows something other
   * than home.
   */
  const showStartView = (spaces: readonly Space[]) => {
    if (startViewShown || spaces.length === 0) return
    startViewShown = true
    const { restoreTabs, startupView } = getSettings()
    const path = startupRoute(startupView, spaces)
    if (path === HOME_ROUTE) return
    if (restoreTabs && strip.tabs.some((tab) => tab.path !== HOME_ROUTE)) return
    setStrip(freshStrip(path))
    sendRouter(path)
  }

  return { get: () => strip, subscribe, change, connect, follow, showStartView }
}
