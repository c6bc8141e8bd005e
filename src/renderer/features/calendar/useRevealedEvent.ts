import { useEffect } from 'react'
import { scrollersAround } from '@/lib/input/drag'

/** Scrolls an event into view, once for every new object. One that can be seen stays where it is, under the pointer. */
export function useRevealedEvent(reveal: { id: string } | null): void {
  useEffect(() => {
    const event = reveal && document.querySelector(`[data-event="${CSS.escape(reveal.id)}"]`)
    if (!event) return
    const { top, bottom, left, right } = event.getBoundingClientRect()
    const { scrollMarginTop, scrollMarginLeft } = getComputedStyle(event)
    const [above, beside] = [scrollMarginTop, scrollMarginLeft].map((size) => Number.parseFloat(size) || 0)
    const isSeen = scrollersAround(event, 'y').every((box) => {
      const view = box.getBoundingClientRect()
      const isInHeight = top < view.bottom && bottom > view.top + (above ?? 0)
      return isInHeight && left < view.right && right > view.left + (beside ?? 0)
    })
    if (!isSeen) event.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [reveal])
}
