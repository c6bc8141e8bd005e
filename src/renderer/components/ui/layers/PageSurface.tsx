import { DismissableLayer } from 'radix-ui/internal'
import { useLayoutEffect } from 'react'

interface PageSurfaceProps {
  page: HTMLDivElement | null
}

/** A click on the page closes what is open over it, also where the page keeps the click from going further. */
export function PageSurface({ page }: PageSurfaceProps): null {
  const register = DismissableLayer.useDismissableLayerSurface()
  useLayoutEffect(() => register(page), [register, page])
  return null
}
