import { readJson, readOwnJson, removeOwnJson, writeOwnJson } from '@/lib/storage'
import { randomId } from '@/lib/ids'
import { MAX_TABS, pageIdFromPath, tabPath } from './strip'
import type { Strip, Tab } from './strip'

const KEY = 'nuvra:tabs'

/** Tabs stored by older versions lack some fields; their histories begin where they stand. */
function restoreTab(stored: Partial<Tab>): Tab {
  const path = tabPath(stored)
  const { history = [path], historyIndex = 0 } = stored
  const sound = history[historyIndex] === path
  return {
    ...stored,
    id: stored.id ?? randomId(),
    path,
    pageId: pageIdFromPath(path),
    history: sound ? history : [path],
    historyIndex: sound ? historyIndex : 0,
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

/** The tabs that stood in this window before it was loaded again; null when it is a new one. */
export const readOwnStrip = () => restoreStrip(readOwnJson(KEY))

/** The tabs of the window used last; null when there are none. */
export const readLastStrip = () => restoreStrip(readJson(KEY))

/** How many steps of a tab's history outlast the window. Everything that is kept shares one small storage. */
const MOST_STEPS = 200

/** The tab with the steps nearest to the one that it shows. */
function withNearSteps(tab: Tab): Tab {
  const { history, historyIndex } = tab
  const from = Math.max(0, Math.min(historyIndex - MOST_STEPS / 2, history.length - MOST_STEPS))
  return { ...tab, history: history.slice(from, from + MOST_STEPS), historyIndex: historyIndex - from }
}

export const writeStrip = (strip: Strip) =>
  writeOwnJson(KEY, { ...strip, tabs: strip.tabs.map(withNearSteps) })

/** Tabs name what they show: with an account that is gone for good go its tabs. */
export const forgetStrip = () => removeOwnJson(KEY)
