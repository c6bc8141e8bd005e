import { useLayoutEffect, useRef, type KeyboardEvent, type ReactNode, type SyntheticEvent } from 'react'
import { setOrigin, wayBackTo } from '@/components/ui/layers/focusPlace'
import { useScrollLock } from '@/components/ui/layers/menu'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/layers/Popover'
import { showCell } from './showCell'

interface CellPopoverProps {
  label: string
  className?: string | undefined
  /** Finds the element that takes the focus first. */
  focus: (panel: HTMLElement) => HTMLElement | null
  onClose: () => void
  onMove?: ((delta: 1 | -1) => void) | undefined
  children: ReactNode
}

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** The places at which Tab stops. A list of options, like a month of days, is one: arrow keys lead through it. */
function tabStops(panel: HTMLElement): HTMLElement[] {
  const buttons = [...panel.querySelectorAll<HTMLElement>('button:not(:disabled, [tabindex="-1"])')]
  const options = buttons.filter((button) => button.matches('[data-option]'))
  const option =
    options.find((button) => button === document.activeElement) ??
    options.find((button) => button.matches('[aria-pressed="true"]')) ??
    options[0]
  return buttons.filter((button) => !options.includes(button) || button === option)
}

/** An editor that stands open over its cell for as long as it exists. Tab leads through it and on to the next cell. */
export function CellPopover({ label, className, focus, onClose, onMove, children }: CellPopoverProps) {
  const panel = useRef<HTMLDivElement>(null)
  const anchor = useRef<HTMLDivElement>(null)
  const cell = useRef<HTMLElement | null>(null)
  useScrollLock(true)
  useLayoutEffect(() => showCell(anchor.current), [])

  const press = (event: KeyboardEvent) => {
    if (event.key !== 'Tab' || !panel.current) return
    const stops = tabStops(panel.current)
    const delta = event.shiftKey ? -1 : 1
    const next = stops[stops.findIndex((button) => button === document.activeElement) + delta]
    if (next) next.focus()
    else if (onMove) onMove(delta)
    else return
    event.preventDefault()
    // The panel would take the focus round in a circle.
    event.stopPropagation()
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
          setOrigin(panel.current, wayBackTo(cell.current))
          const first = panel.current && focus(panel.current)
          if (!first) return
          event.preventDefault()
          first.focus({ preventScroll: true })
        }}
        onCloseAutoFocus={(event) => {
          event.preventDefault()
          // Unless the next cell's editor has it already.
          if (document.activeElement === document.body) cell.current?.focus({ preventScroll: true })
        }}
        // What is pressed in here is not meant for the row or the page.
        onKeyDown={stop}
        onClick={stop}
        onPointerDown={stop}
      >
        <div onKeyDown={press}>{children}</div>
      </PopoverContent>
    </Popover>
  )
}
