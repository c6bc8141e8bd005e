import { useEffect } from 'react'
import { scrollersAround } from '@/lib/input/drag'

/** Scrolls an event into view, once for every new object. One that can be seen stays where it is, under the pointer. */
export function useRevealedEvent(reveal: { id: string } | null): void {
  useEffect(() => {
    const event = reveal && document.querySelector(`[data-event="${CSS.escape(reveal.id)}"]`)
    if (!event) return
    const { top, bottom } = event.getBoundingClientRect()
    const covered = Number.parseFloat(getComputedStyle(event).scrollMarginTop) || 0
    const isSeen = scrollersAround(event, 'y').every((box) => {
      const view = box.getBoundingClientRect()
      return top < view.bottom && bottom > view.top + covered
    })
    if (!isSeen) event.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [reveal])
}
