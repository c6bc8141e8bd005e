import { parsePath } from 'react-router'
import { getSettings, startupRoute } from '@/lib/settings/appSettings'
import { HOME_ROUTE } from '../routes'
import type { Space } from '../types'
import { readLastStrip, readOwnStrip, writeStrip } from './stored'
import { activeTab, freshStrip, openPath, replaceHere, showHere } from './strip'
import type { Strip } from './strip'

/** Shows what the address names, which a browser may have been opened with; another place keeps its tab. */
function followAddress(strip: Strip): Strip {
  const { pathname = HOME_ROUTE } = parsePath(window.location.hash.slice(1))
  const { path, formerPath } = activeTab(strip)
  // An item that was made as the window closed has a path of its own, which the address could not follow any more.
  if (pathname === HOME_ROUTE || pathname === formerPath) return strip
  return openPath(strip, pathname, { newTab: path !== HOME_ROUTE })
}

type Navigate = (path: string, how?: { replace: boolean }) => void

/** Keeps the open tabs, in memory and stored, and sends the router to whatever the active one shows. */
export function createTabsStore() {
  const own = readOwnStrip()
  const found = own ?? ((getSettings().restoreTabs && readLastStrip()) || freshStrip(HOME_ROUTE))
  let strip = followAddress(found)
  let navigate: Navigate = () => undefined
  /** Where the router was sent and has not reported from yet; at the start, restored tabs send it. */
  let pending = activeTab(strip).path === HOME_ROUTE ? null : activeTab(strip).path
  let started = false
  let startViewShown = own !== null || strip !== found
  const listeners = new Set<() => void>()

  const keep = (next: Strip) => {
    if (next === strip) return
    strip = next
    writeStrip(strip)
    for (const listener of [...listeners]) listener()
  }
  const send = (path: string, how?: { replace: boolean }) => {
    pending = path
    navigate(path, how)
  }

  const subscribe = (listener: () => void) => {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }

  const change = (update: (strip: Strip) => Strip, how?: { replace: boolean }) => {
    const from = activeTab(strip).path
    keep(update(strip))
    const to = activeTab(strip).path
    if (to !== from) send(to, how)
  }

  /** Hands over the router. */
  const connect = (go: Navigate) => {
    navigate = go
    if (started) return
    started = true
    writeStrip(strip)
    if (pending !== null) navigate(pending)
  }

  /**
   * The router shows a path; `settled` when it is not on its way to another one, `redirected` when it was sent on
   * from the one before. Answers whether the active tab stands there now: a place that the router passes on its way
   * to the active tab's path is none of the tab's.
   */
  const follow = (
    pathname: string,
    { settled, redirected }: { settled: boolean; redirected: boolean },
  ): boolean => {
    if (pending !== null && pathname !== pending && !(started && settled)) return false
    pending = null
    if (activeTab(strip).path !== pathname) keep((redirected ? replaceHere : showHere)(strip, pathname))
    return true
  }

  /** Once there are pages, the start view takes the place of a new window's tabs when they only stand at home. */
  const showStartView = (spaces: readonly Space[]) => {
    if (startViewShown || spaces.length === 0) return
    startViewShown = true
    const { restoreTabs, startupView } = getSettings()
    const path = startupRoute(startupView, spaces)
    if (path === HOME_ROUTE) return
    if (restoreTabs && strip.tabs.some((tab) => tab.path !== HOME_ROUTE)) return
    keep(freshStrip(path))
    send(path)
  }

  return { get: () => strip, subscribe, change, connect, follow, showStartView }
}
