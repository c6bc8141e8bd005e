import { useEffect, useEffectEvent, useRef, type MouseEvent, type ReactNode } from 'react'
import { cx } from '@/lib/cx'
import { SidebarFooter } from './SidebarFooter'

interface DrawerSidebarProps {
  open: boolean
  onClose: () => void
  body: ReactNode
}

/** The sidebar of narrow windows. It slides in over the page. */
export function DrawerSidebar({ open, onClose, body }: DrawerSidebarProps) {
  const panel = useRef<HTMLElement>(null)
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // A menu or dialog on top has already handled the key.
    if (event.key === 'Escape' && !event.defaultPrevented) onClose()
  })
  useEffect(() => {
    if (!open) return
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    window.addEventListener('keydown', listener)
    const origin = document.activeElement
    panel.current?.focus()
    return () => {
      window.removeEventListener('keydown', listener)
      if (origin instanceof HTMLElement) origin.focus()
    }
  }, [open])

  // The drawer closes when another page opens. It should also close when the user chooses the page that is already
  // open, here in the list or in the help dialog, whose clicks bubble up to the sidebar.
  const onClick = ({ target }: MouseEvent) => {
    if (!(target instanceof Element)) return
    if (target.closest('[aria-current]') ?? target.closest('li')?.querySelector('[aria-current]')) onClose()
  }

  return (
    <div data-drawer inert={!open} className={cx('fixed inset-0 z-drawer', !open && 'pointer-events-none')}>
      <div
        onClick={onClose}
        className={cx('absolute inset-0 bg-black/45 transition-opacity duration-200', !open && 'opacity-0')}
      />
      <aside
        ref={panel}
        tabIndex={-1}
        aria-label="Pages"
        onClick={onClick}
        className={cx(
          'absolute inset-y-0 left-0 flex w-[min(86%,300px)] flex-col bg-chrome pt-[env(safe-area-inset-top)] pb-[env(safe-area-inset-bottom)] shadow-dialog transition-[translate] duration-200 ease-out outline-none [--ground:var(--chrome)]',
          !open && '-translate-x-full shadow-none',
        )}
      >
        {body}
        <SidebarFooter />
      </aside>
    </div>
  )
}
