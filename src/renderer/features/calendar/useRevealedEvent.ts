import { useEffect } from 'react'
import { scrollersAround } from '@/lib/input/drag'

/** The two edges of something in px. */
type Span = readonly [start: number, end: number]

const lengthOf = ([start, end]: Span) => end - start

/** Whether something is completely in view. If it is longer than the view, a part is enough. */
const isIn = (view: Span, span: Span, isLonger: boolean) =>
  isLonger ? span[0] < view[1] && span[1] > view[0] : span[0] >= view[0] - 1 && span[1] <= view[1] + 1

/** Scrolls an event into view whenever `reveal` is a new object. If the event is in view already, nothing moves. */
export function useRevealedEvent(reveal: { id: string } | null): void {
  useEffect(() => {
    const event = reveal && document.querySelector(`[data-event="${CSS.escape(reveal.id)}"]`)
    if (!event) return
    const { top, bottom, left, right } = event.getBoundingClientRect()
    const { scrollMarginTop, scrollMarginLeft } = getComputedStyle(event)
    const [above = 0, beside = 0] = [scrollMarginTop, scrollMarginLeft].map((size) => parseFloat(size) || 0)
    const views = scrollersAround(event, 'y').map((box) => {
      const { x, y } = box.getBoundingClientRect()
      return { height: [y + above, y + box.clientHeight], width: [x + beside, x + box.clientWidth] } as const
    })
    const [grid] = views
    const isTall = grid !== undefined && bottom - top > lengthOf(grid.height)
    const isWide = grid !== undefined && right - left > lengthOf(grid.width)
    const isSeen = views.every(
      ({ height, width }) => isIn(height, [top, bottom], isTall) && isIn(width, [left, right], isWide),
    )
    if (!isSeen) event.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [reveal])
}
