export const HOME_ROUTE = '/'
/** Redirects to home. */
export const SETTINGS_ROUTE = '/settings'

export const pageRoute = (pageId: string) => `/p/${pageId}`
export const pageTableRoute = (pageId: string) => `/p/${pageId}/table`

/** The item id in the path of a new item. */
export const NEW_ITEM = 'new'
export const itemRoute = (pageId: string, itemId: string) => `/p/${pageId}/n/${itemId}`
export const isItemRoute = (pathname: string) => /^\/p\/[^/]+\/n\//.test(pathname)
export const newItemRoute = (pageId: string) => itemRoute(pageId, NEW_ITEM)

export const CAPTURE_ROUTE = '/quick-capture'
/** The capture id in the path of a new capture. */
export const NEW_CAPTURE = 'new'
export const captureRoute = (captureId: string) => `${CAPTURE_ROUTE}/${captureId}`
export const NEW_CAPTURE_ROUTE = captureRoute(NEW_CAPTURE)

/** The capture inbox and every capture. */
export const isCaptureRoute = (pathname: string) =>
  pathname === CAPTURE_ROUTE || pathname.startsWith(`${CAPTURE_ROUTE}/`)
