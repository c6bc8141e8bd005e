/*
 * Derives the label and icon of a tab from its path and from the page that `resolve` finds for its
 * id. A page's name comes first, then the view named in the path; tabs without a page are told
 * apart by their route. Pages that cannot be resolved still get a label.
 */
import type { Icon } from '@/lib/menu'
import { QUICK_CAPTURE } from '../pageTypes'
import { CAPTURE_ROUTE, isCaptureRoute, SETTINGS_ROUTE } from '../routes'
import type { Spaces } from '../spaces/SpacesProvider'
import type { Page } from '../types'
import type { Tab } from './strip'

type Resolve = Spaces['resolvePage']

export interface TabIcon {
  page: Page | null
  typeIcon: Icon | undefined
}

const nameOf = (pageId: string, resolve: Resolve) => resolve(pageId)?.page.name ?? 'Untitled'

function pageTitle(pageId: string, tabs: readonly Tab[], resolve: Resolve): string {
  const name = nameOf(pageId, resolve)
  const space = resolve(pageId)?.space
  // Two tabs of the same page do not count as sharing a name, since the space would not tell them
  // apart.
  const shared = tabs.some(
    (tab) => tab.pageId && tab.pageId !== pageId && nameOf(tab.pageId, resolve) === name,
  )
  return shared && space ? `${space.name} / ${name}` : name
}

export function titleOf(tab: Tab, tabs: readonly Tab[], resolve: Resolve): string {
  if (tab.pageId) {
    const name = pageTitle(tab.pageId, tabs, resolve)
    // "/p/1/table" splits into "", "p", "1" and "table", so the view has index 3.
    const view = tab.path.split('/')[3]
    if (view === 'settings') return `${name} · Settings`
    if (view === 'table') return `${name} · Table`
    // If the page is not in this workspace, the title is hidden: it may belong to an account that was signed in before.
    if (view === 'n' && tab.titleOverride && resolve(tab.pageId)) return `${name} · ${tab.titleOverride}`
    return name
  }
  if (tab.path === CAPTURE_ROUTE) return QUICK_CAPTURE.label
  if (isCaptureRoute(tab.path)) return `${QUICK_CAPTURE.label} · Note`
  // Paths that match no route above also end up as "Home".
  return tab.path === SETTINGS_ROUTE ? 'Settings' : 'Home'
}

export function iconOf(tab: Tab, resolve: Resolve): TabIcon {
  if (tab.pageId) {
    const entry = resolve(tab.pageId)
    return { page: entry?.page ?? null, typeIcon: entry?.type?.icon }
  }
  return { page: null, typeIcon: isCaptureRoute(tab.path) ? QUICK_CAPTURE.icon : undefined }
}
