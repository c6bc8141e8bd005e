import { useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { cx } from '@/lib/cx'

const GAP = 8
const EDGE = 8

interface BubbleProps {
  text: string
  /** The box of the element that the text is about. */
  rect: DOMRect
  role: 'tooltip' | 'alert'
}

/** A short text below an element, or above it if there is no room, on top of everything else. */
export function Bubble({ text, rect, role }: BubbleProps) {
  const bubble = useRef<HTMLDivElement>(null)
  const [place, setPlace] = useState<{ left: number; top: number; side: 'bottom' | 'top' } | null>(null)

  // Rendered invisibly first, since its position depends on its own size.
  useLayoutEffect(() => {
    const element = bubble.current
    if (!element) return
    const { offsetWidth: width, offsetHeight: height } = element
    const below = rect.bottom + GAP + height <= window.innerHeight - EDGE
    const top = below ? rect.bottom + GAP : rect.top - GAP - height
    const centred = rect.left + rect.width / 2 - width / 2
    setPlace({
      left: Math.min(Math.max(centred, EDGE), window.innerWidth - width - EDGE),
      // A very tall element may reach beyond the window on both sides.
      top: Math.min(Math.max(top, EDGE), window.innerHeight - height - EDGE),
      side: below ? 'bottom' : 'top',
    })
  }, [text, rect])

  return createPortal(
    <div
      ref={bubble}
      role={role}
      data-side={place?.side ?? 'bottom'}
      className={cx(
        'pointer-events-none fixed z-tooltip w-max max-w-72 rounded-control px-[9px] py-[5px] text-label shadow-menu data-[side=bottom]:origin-top data-[side=top]:origin-bottom',
        role === 'alert' ? 'bg-danger text-white' : 'bg-foreground text-background',
        place && 'animate-pop',
      )}
      style={place ? { left: place.left, top: place.top } : { left: -9999, top: 0, visibility: 'hidden' }}
    >
      <span className="line-clamp-12">{text}</span>
    </div>,
    document.body,
  )
}
