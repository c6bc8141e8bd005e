import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react'

const SHOW = 'opacity 200ms cubic-bezier(0, 0, 0.2, 1), translate 200ms cubic-bezier(0, 0, 0.2, 1)'
/** The panel moves back to the left only after it has faded out. */
const HIDE = 'opacity 150ms cubic-bezier(0.4, 0, 1, 1), translate 0s 150ms'

interface PeekSidebarProps {
  peek: boolean
  onEnter: () => void
  onLeave: () => void
  body: ReactNode
}

/** Whether the user is typing a name in the panel, or a menu or dialog is open. */
const isInUse = (box: Element) =>
  (document.activeElement instanceof HTMLInputElement && box.contains(document.activeElement)) ||
  document.querySelector('[data-radix-popper-content-wrapper], [role=dialog]') !== null

/** The collapsed sidebar as a panel over the page, while the pointer is near it. */
export function PeekSidebar({ peek, onEnter, onLeave, body }: PeekSidebarProps) {
  const box = useRef<HTMLDivElement>(null)
  const [wasOpened, setWasOpened] = useState(peek)
  if (peek && !wasOpened) setWasOpened(true)

  const cross = useEffectEvent((inside: boolean) => (inside ? onEnter() : onLeave()))
  useEffect(() => {
    if (!peek) return
    let inside = false
    // The box gets no event of its own if the pointer was over a menu when the menu closed.
    const trackPointer = (event: PointerEvent) => {
      const element = box.current
      if (!element) return
      const over = event.type === 'pointermove' && element.contains(event.target as Node)
      const now = over || (inside && isInUse(element))
      if (now === inside) return
      inside = now
      cross(now)
    }
    const root = document.documentElement
    root.addEventListener('pointermove', trackPointer)
    root.addEventListener('pointerleave', trackPointer)
    return () => {
      root.removeEventListener('pointermove', trackPointer)
      root.removeEventListener('pointerleave', trackPointer)
    }
  }, [peek])

  return (
    <div
      ref={box}
      // The padding belongs to the box, so that there is no gap between the panel and the button in the title bar.
      className="absolute top-0 left-0 z-drawer h-[calc(72%+16px)] w-69 p-2"
      style={{ pointerEvents: peek ? 'auto' : 'none' }}
    >
      <aside
        inert={!peek}
        className="flex h-full flex-col overflow-hidden rounded-card bg-chrome shadow-menu ring-1 ring-border [--ground:var(--chrome)]"
        style={{
          opacity: peek ? 1 : 0,
          translate: peek ? '0' : '-8px',
          transition: peek ? SHOW : HIDE,
        }}
      >
        {wasOpened && body}
      </aside>
    </div>
  )
}
