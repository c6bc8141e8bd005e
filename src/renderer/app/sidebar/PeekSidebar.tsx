import { useState, type ReactNode } from 'react'

const SHOW = 'opacity 200ms cubic-bezier(0, 0, 0.2, 1), translate 200ms cubic-bezier(0, 0, 0.2, 1)'
/** The way back to the left is made unseen, after the fade. */
const HIDE = 'opacity 150ms cubic-bezier(0.4, 0, 1, 1), translate 0s 150ms'

interface PeekSidebarProps {
  peek: boolean
  onEnter: () => void
  onLeave: () => void
  body: ReactNode
}

/** The collapsed sidebar as a panel over the page, for as long as the pointer stays near it. */
export function PeekSidebar({ peek, onEnter, onLeave, body }: PeekSidebarProps) {
  const [built, setBuilt] = useState(peek)
  if (peek && !built) setBuilt(true)
  return (
    <div
      onPointerEnter={onEnter}
      onPointerLeave={onLeave}
      // The inset counts as well, so that the way down from the title bar's button has no gap.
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
        {built && body}
      </aside>
    </div>
  )
}
