/*
 * Turns its single child into the button that opens the icon panel, without an element around it.
 * Whether the panel is open is decided by the `open` prop if given, and by state of its own
 * otherwise.
 */
import { Slot } from 'radix-ui'
import { useRef, useState, type MouseEvent, type ReactElement } from 'react'
import type { IconRef } from '@/workspace/types'
import { loadSetIcons } from './PageIcon'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'

/**
 * Waits for the icon set along with the panel, because `resolveIcon` finds icons of the set only
 * once it is loaded, and its loading renders nothing again.
 */
const IconPanel = lazyDialog('The icons', async () => {
  const [panel] = await Promise.all([import('./IconPanel'), loadSetIcons()])
  return panel.IconPanel
})

interface IconPickerProps {
  page: { icon?: IconRef | null | undefined }
  /** Called with null to restore the icon of the page type. */
  onPick: (value: IconRef | null) => void
  /** A single element, which opens the picker. */
  children: ReactElement
  align?: 'start' | 'center' | 'end' | undefined
  open?: boolean | undefined
  onOpenChange?: ((open: boolean) => void) | undefined
}

export function IconPicker({ children, open: controlledOpen, onOpenChange, ...props }: IconPickerProps) {
  const [ownOpen, setOwnOpen] = useState(false)
  const trigger = useRef<HTMLElement>(null)
  const open = controlledOpen ?? ownOpen
  const change = (next: boolean) => {
    // Also set while `open` is controlled, where it has no effect on what is shown.
    setOwnOpen(next)
    onOpenChange?.(next)
  }
  return (
    <>
      <Slot.Root
        ref={trigger}
        aria-haspopup="dialog"
        aria-expanded={open}
        data-state={open ? 'open' : 'closed'}
        onClick={(event: MouseEvent) => {
          // The child's own click handler runs first and can keep the panel from toggling by
          // preventing the default.
          if (!event.defaultPrevented) change(!open)
        }}
      >
        {children}
      </Slot.Root>
      <IconPanel {...props} open={open} onOpenChange={change} trigger={trigger} />
    </>
  )
}
