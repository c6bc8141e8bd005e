import { capabilities, isMac } from '@platform'
import { HOME_ROUTE, isCaptureRoute } from '@/workspace/routes'
import type { PageEntry } from '@/workspace/spaces/SpacesProvider'
import { createTips } from './createTips'

export const TIPS = createTips(isMac ? '⌘' : 'Ctrl', capabilities.windowControls)

/** The same tips, worded for touch screens. */
export const PHONE_TIPS = createTips('', false, true)

/** Returns the place to which an address leads, as in `TIPS`. */
export function placeOf(
  pathname: string,
  resolvePage: (pageId: string) => PageEntry | undefined,
): string | undefined {
  if (pathname === HOME_ROUTE) return 'home'
  if (isCaptureRoute(pathname)) return 'quick-capture'
  const [, pageId] = /^\/p\/([^/]+)/.exec(pathname) ?? []
  return pageId && resolvePage(pageId)?.page.typeId
}
