import { useLayoutEffect, useRef, type KeyboardEvent, type ReactNode, type SyntheticEvent } from 'react'
import { setOrigin, wayBackTo } from '@/components/ui/layers/focusPlace'
import { useScrollLock } from '@/components/ui/layers/menu'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/layers/Popover'
import { addDays } from '@/lib/dates'
import { writeTyped } from '@/lib/input/writeTyped'
import { showCell } from './showCell'

interface CellPopoverProps {
  label: string
  className?: string | undefined
  /** Finds the element that takes the focus first. */
  focus: (panel: HTMLElement) => HTMLElement | null
  onClose: () => void
  /** Tab and Shift+Tab: 1 and -1. */
  onMove?: ((delta: 1 | -1) => void) | undefined
  /** Takes the day or option that the keys had come to when Tab left it. */
  onTake?: ((stop: HTMLElement) => void) | undefined
  children: ReactNode
}

const stop = (event: SyntheticEvent) => event.stopPropagation()

const STEPS: Readonly<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/**
 * What an arrow key leads to, unless a day or an option has a meaning of its own for it. The days go on below the month,
 * so the way to the buttons leads over its first week.
 */
function stopBeside(panel: HTMLElement, from: HTMLElement, key: string): HTMLElement | undefined {
  const step = STEPS[key]
  const { day, option } = from.dataset
  if (!step) return undefined
  if (day && (key !== 'ArrowUp' || panel.querySelector(`[data-day="${addDays(day, -7)}"]`))) return undefined
  if (option !== undefined && (key === 'ArrowLeft' || key === 'ArrowRight')) return undefined
  const stops = [...panel.querySelectorAll<HTMLElement>('button:not(:disabled, [tabindex="-1"])')]
  const next = stops.indexOf(from) + step
  return option === undefined ? stops.at(next % stops.length) : stops[next]
}

/**
 * An editor that stands open over its cell for as long as it exists. Tab leads on to the next cell, the arrow keys to
 * everything in it.
 */
export function CellPopover(props: CellPopoverProps) {
  const { label, className, focus, onClose, onMove, onTake, children } = props
  const panel = useRef<HTMLDivElement>(null)
  const first = useRef<HTMLElement | null>(null)
  /** What the keys have led to; the mouse, or a month that was picked, leaves the focus on a day as well. */
  const led = useRef<Element | null>(null)
  const anchor = useRef<HTMLDivElement>(null)
  const cell = useRef<HTMLElement | null>(null)
  useScrollLock(true)
  useLayoutEffect(() => showCell(anchor.current), [])

  const press = (event: KeyboardEvent) => {
    const { key, target, shiftKey, ctrlKey, altKey, metaKey } = event
    if (!panel.current || !(target instanceof HTMLElement) || ctrlKey || altKey || metaKey) return
    if (key === 'Tab' && onMove) {
      // Whoever only looks changes nothing.
      if (target === led.current && target !== first.current) writeTyped(() => onTake?.(target))
      onMove(shiftKey ? -1 : 1)
    } else {
      const next = stopBeside(panel.current, target, key)
      if (!next) return
      next.focus()
      led.current = next
    }
    event.preventDefault()
    // The panel would take the focus round in a circle.
    event.stopPropagation()
  }

  const follow = ({ target }: KeyboardEvent) => {
    if (document.activeElement !== target) led.current = document.activeElement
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
          first.current = panel.current && focus(panel.current)
          if (!first.current) return
          event.preventDefault()
          first.current.focus({ preventScroll: true })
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
        <div onKeyDownCapture={press} onKeyDown={follow}>
          {children}
        </div>
      </PopoverContent>
    </Popover>
  )
}
