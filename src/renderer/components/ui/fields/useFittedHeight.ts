import { useEffect, useLayoutEffect, type RefObject } from 'react'
import { scrollersAround } from '@/lib/input/drag'
import { useFonts } from '@/lib/useFonts'

function fitHeight(area: HTMLTextAreaElement) {
  // The field is short while it is measured, which would change the scroll positions of the containers around it.
  const places = scrollersAround(area, 'y').map((box) => [box, box.scrollTop] as const)
  area.style.height = 'auto'
  area.style.height = `${area.scrollHeight + area.offsetHeight - area.clientHeight}px`
  for (const [box, top] of places) if (box.scrollTop !== top) box.scrollTop = top
}

/** Keeps a text area as tall as its text. It is measured again when its width or `content` changes. */
export function useFittedHeight(
  field: RefObject<HTMLTextAreaElement | null>,
  content: string,
  active = true,
): void {
  const fonts = useFonts()
  useLayoutEffect(() => {
    if (active && field.current) fitHeight(field.current)
  }, [field, active, content, fonts])
  useEffect(() => {
    if (!active || !field.current) return
    const observer = new ResizeObserver(() => field.current && fitHeight(field.current))
    observer.observe(field.current)
    return () => observer.disconnect()
  }, [field, active])
}
