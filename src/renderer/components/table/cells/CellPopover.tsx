import { useLayoutEffect, useRef, type KeyboardEvent, type ReactNode, type SyntheticEvent } from 'react'
import { setFocusReturn, createFocusReturn } from '@/components/ui/layers/focusReturn'
import { useScrollLock } from '@/components/ui/layers/menu'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/layers/Popover'
import { addDays } from '@/lib/dates'
import { writeTyped } from '@/lib/input/writeTyped'
import { showCell } from './showCell'

interface CellPopoverProps {
  label: string
  className?: string | undefined
  /** Returns the element that gets the focus when the popover opens. */
  focus: (panel: HTMLElement) => HTMLElement | null
  onClose: () => void
  /** Called with 1 on Tab and with -1 on Shift+Tab. */
  onMove?: ((delta: 1 | -1) => void) | undefined
  /** Called on Tab with the day or option that the user has reached with the arrow keys. */
  onAccept?: ((stop: HTMLElement) => void) | undefined
  children: ReactNode
}

const stop = (event: SyntheticEvent) => event.stopPropagation()

const STEPS: Readonly<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/**
 * Returns the button that an arrow key leads to, or undefined when the key is not for the buttons. The calendar goes on
 * into the next month below its last week, so its buttons are reached with ArrowUp from the first week.
 */
function nextButton(panel: HTMLElement, from: HTMLElement, key: string): HTMLElement | undefined {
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
 * A cell's editor in a popover, which is open for as long as it is mounted. Tab moves to the next cell, the arrow keys
 * to the buttons inside.
 */
export function CellPopover(props: CellPopoverProps) {
  const { label, className, focus, onClose, onMove, onAccept, children } = props
  const panel = useRef<HTMLDivElement>(null)
  const initialFocus = useRef<HTMLElement | null>(null)
  /**
   * The element that was reached with the arrow keys. A click or a change of the month can move the focus to a day as
   * well, but Tab must not choose that one.
   */
  const reachedByKey = useRef<Element | null>(null)
  const anchor = useRef<HTMLDivElement>(null)
  const cell = useRef<HTMLElement | null>(null)
  useScrollLock(true)
  useLayoutEffect(() => showCell(anchor.current), [])

  const press = (event: KeyboardEvent) => {
    const { key, target, shiftKey, ctrlKey, altKey, metaKey } = event
    if (!panel.current || !(target instanceof HTMLElement) || ctrlKey || altKey || metaKey) return
    if (key === 'Tab' && onMove) {
      // Only a day or option that the user has moved to is chosen.
      if (target === reachedByKey.current && target !== initialFocus.current)
        writeTyped(() => onAccept?.(target))
      onMove(shiftKey ? -1 : 1)
    } else {
      const next = nextButton(panel.current, target, key)
      if (!next) return
      next.focus()
      reachedByKey.current = next
    }
    event.preventDefault()
    // Otherwise the popover's focus trap would handle Tab as well.
    event.stopPropagation()
  }

  const noteFocus = ({ target }: KeyboardEvent) => {
    if (document.activeElement !== target) reachedByKey.current = document.activeElement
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
          setFocusReturn(panel.current, createFocusReturn(cell.current))
          initialFocus.current = panel.current && focus(panel.current)
          if (!initialFocus.current) return
          event.preventDefault()
          initialFocus.current.focus({ preventScroll: true })
        }}
        onCloseAutoFocus={(event) => {
          event.preventDefault()
          // The editor of the next cell may have the focus already.
          if (document.activeElement === document.body) cell.current?.focus({ preventScroll: true })
        }}
        // React events bubble from the popover to the row, which must not handle them.
        onKeyDown={stop}
        onClick={stop}
        onPointerDown={stop}
      >
        <div onKeyDownCapture={press} onKeyDown={noteFocus}>
          {children}
        </div>
      </PopoverContent>
    </Popover>
  )
}
