import { useEffect, useLayoutEffect, type RefObject } from 'react'
import { useFonts } from '@/lib/useFonts'

function fitHeight(area: HTMLTextAreaElement) {
  area.style.height = 'auto'
  area.style.height = `${area.scrollHeight + area.offsetHeight - area.clientHeight}px`
}

/** Keeps a text area as tall as what it holds. It is measured again when its width or `content` changes. */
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
