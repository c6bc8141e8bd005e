import { useEffect } from 'react'
import { scrollersAround } from '@/lib/input/drag'

/** Scrolls an event into view, once for every new object. One that is there as a whole stays under the pointer. */
export function useRevealedEvent(reveal: { id: string } | null): void {
  useEffect(() => {
    const event = reveal && document.querySelector(`[data-event="${CSS.escape(reveal.id)}"]`)
    if (!event) return
    const { top, bottom, left, right } = event.getBoundingClientRect()
    const { scrollMarginTop, scrollMarginLeft } = getComputedStyle(event)
    const [above, beside] = [scrollMarginTop, scrollMarginLeft].map((size) => Number.parseFloat(size) || 0)
    const isWhole = scrollersAround(event, 'y').every((box) => {
      const view = box.getBoundingClientRect()
      const isInHeight = top >= view.top + (above ?? 0) && bottom <= view.top + box.clientHeight + 1
      return isInHeight && left >= view.left + (beside ?? 0) && right <= view.left + box.clientWidth + 1
    })
    if (!isWhole) event.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [reveal])
}
