import { readJson, readOwnJson, removeOwnJson, writeOwnJson } from '@/lib/storage'
import { randomId } from '@/lib/randomId'
import { MAX_TABS, pageIdFromPath, tabPath } from './strip'
import type { Strip, Tab } from './strip'

const KEY = 'nuvra:tabs'

/**
 * Tabs that older versions have stored lack some fields. If the history is missing, it begins with the current path.
 */
function restoreTab(stored: Partial<Tab>): Tab {
  const path = tabPath(stored)
  const { history = [path], historyIndex = 0 } = stored
  const isValid = history[historyIndex] === path
  return {
    ...stored,
    id: stored.id ?? randomId(),
    path,
    pageId: pageIdFromPath(path),
    history: isValid ? history : [path],
    historyIndex: isValid ? historyIndex : 0,
  }
}

function restoreStrip(record: unknown): Strip | null {
  const stored = record as { tabs?: unknown; activeId?: unknown } | null | undefined
  if (!Array.isArray(stored?.tabs)) return null
  const entries = stored.tabs.filter((tab): tab is Partial<Tab> => typeof tab === 'object' && tab !== null)
  const tabs = entries.slice(0, MAX_TABS).map(restoreTab)
  const active = tabs.find((tab) => tab.id === stored.activeId) ?? tabs[0]
  return active ? { tabs, activeId: active.id } : null
}

/** The tabs that this window had before it was reloaded; null for a new window. */
export const readOwnStrip = () => restoreStrip(readOwnJson(KEY))

/** The tabs of the window that was used last; null when there are none. */
export const readLastStrip = () => restoreStrip(readJson(KEY))

/** How many steps of a tab's history are stored. Local storage is small, and all features share it. */
const MAX_STEPS = 200

/** Limits the history of a tab to the steps nearest to the current one. */
function withNearSteps(tab: Tab): Tab {
  const { history, historyIndex } = tab
  const from = Math.max(0, Math.min(historyIndex - MAX_STEPS / 2, history.length - MAX_STEPS))
  return { ...tab, history: history.slice(from, from + MAX_STEPS), historyIndex: historyIndex - from }
}

export const writeStrip = (strip: Strip) =>
  writeOwnJson(KEY, { ...strip, tabs: strip.tabs.map(withNearSteps) })

/** Removes the stored tabs of a deleted account, since they contain titles of its items. */
export const forgetStrip = () => removeOwnJson(KEY)
