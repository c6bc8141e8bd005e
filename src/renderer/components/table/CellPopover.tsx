import { useRef, type KeyboardEvent, type ReactNode, type SyntheticEvent } from 'react'
import { useScrollLock } from '@/components/ui/menu'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/popover'

interface CellPopoverProps {
  label: string
  className?: string | undefined
  /** The element that takes the focus first: the first selector that finds one. */
  focus: readonly string[]
  /** A plain list: the arrow keys lead through it, and Tab goes on to the next cell at once. */
  list?: boolean | undefined
  onClose: () => void
  onMove?: ((delta: 1 | -1) => void) | undefined
  children: ReactNode
}

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** An editor that stands open over its cell for as long as it exists. */
export function CellPopover({
  label,
  className,
  focus,
  list = false,
  onClose,
  onMove,
  children,
}: CellPopoverProps) {
  const panel = useRef<HTMLDivElement>(null)
  const anchor = useRef<HTMLDivElement>(null)
  const cell = useRef<HTMLElement | null>(null)
  useScrollLock(true)

  const press = (event: KeyboardEvent) => {
    // What is pressed in here is not meant for the row or the page.
    event.stopPropagation()
    const stops = [
      ...(panel.current?.querySelectorAll<HTMLElement>('button:not(:disabled, [tabindex="-1"])') ?? []),
    ]
    const at = stops.findIndex((button) => button === document.activeElement)
    if (list && (event.key === 'ArrowDown' || event.key === 'ArrowUp')) {
      event.preventDefault()
      stops[event.key === 'ArrowDown' ? at + 1 : Math.max(0, at - 1)]?.focus()
    }
    if (event.key !== 'Tab' || !onMove) return
    const last = event.shiftKey ? at <= 0 : at === stops.length - 1
    if (!list && !last) return
    event.preventDefault()
    onMove(event.shiftKey ? -1 : 1)
  }

  return (
    <Popover open onOpenChange={(open) => !open && onClose()}>
      <PopoverAnchor ref={anchor} className="pointer-events-none absolute inset-0" />
      <PopoverContent
        ref={panel}
        align="start"
        aria-label={label}
        className={className}
        onOpenAutoFocus={(event) => {
          cell.current = anchor.current?.closest<HTMLElement>('[tabindex], [role=cell]') ?? null
          const found = focus
            .map((selector) => panel.current?.querySelector<HTMLElement>(selector))
            .find(Boolean)
          if (!found) return
          event.preventDefault()
          found.focus({ preventScroll: true })
        }}
        onCloseAutoFocus={(event) => {
          event.preventDefault()
          // Unless the next cell's editor has it already.
          if (document.activeElement === document.body) cell.current?.focus({ preventScroll: true })
        }}
        onKeyDown={press}
        onClick={stop}
        onPointerDown={stop}
      >
        {children}
      </PopoverContent>
    </Popover>
  )
}
