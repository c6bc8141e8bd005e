import { capabilities, isMac } from '@platform'
import { HOME_ROUTE, isCaptureRoute } from '@/workspace/routes'
import type { PageEntry } from '@/workspace/spaces/SpacesProvider'
import { makeTips } from './makeTips'

export const TIPS = makeTips(isMac ? '⌘' : 'Ctrl', capabilities.windowControls)

/** For the same places, in words for a finger. */
export const PHONE_TIPS = makeTips('', false, true)

/** The place with a tip of its own at which an address leads to, if any. */
export function placeOf(
  pathname: string,
  resolvePage: (pageId: string) => PageEntry | undefined,
): string | undefined {
  if (pathname === HOME_ROUTE) return 'home'
  if (isCaptureRoute(pathname)) return 'quick-capture'
  const [, pageId] = /^\/p\/([^/]+)/.exec(pathname) ?? []
  return pageId && resolvePage(pageId)?.page.typeId
}
