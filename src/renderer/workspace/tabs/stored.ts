import { readJson, writeJson } from '@/lib/storage'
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

/** The tabs of the last run; null when there are none. */
export function readStrip(): Strip | null {
  const stored = readJson(KEY) as { tabs?: unknown; activeId?: unknown } | null | undefined
  if (!Array.isArray(stored?.tabs)) return null
  const entries = stored.tabs.filter((tab): tab is Partial<Tab> => typeof tab === 'object' && tab !== null)
  const tabs = entries.slice(0, MAX_TABS).map(restoreTab)
  const active = tabs.find((tab) => tab.id === stored.activeId) ?? tabs[0]
  return active ? { tabs, activeId: active.id } : null
}

export const writeStrip = (strip: Strip) => void writeJson(KEY, strip)
