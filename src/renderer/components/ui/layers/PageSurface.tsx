import { DismissableLayer } from 'radix-ui/internal'
import { useLayoutEffect } from 'react'

interface PageSurfaceProps {
  page: HTMLDivElement | null
}

/** Lets a click anywhere on `page` close open popovers and menus, even if its handler stops the event. */
export function PageSurface({ page }: PageSurfaceProps): null {
  const register = DismissableLayer.useDismissableLayerSurface()
  useLayoutEffect(() => register(page), [register, page])
  return null
}
