import { Popover as Primitive } from 'radix-ui'
import { createContext, useContext, useId, useRef, type ComponentProps } from 'react'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import { setOrigin, wayBackTo } from './focusPlace'
import { startAtChosen } from './listKeys'

/** The id of the trigger, which also names the panel. */
const TriggerId = createContext<string | undefined>(undefined)

export function Popover(props: ComponentProps<typeof Primitive.Root>) {
  return (
    <TriggerId value={useId()}>
      <Primitive.Root {...props} />
    </TriggerId>
  )
}

export function PopoverTrigger(props: ComponentProps<typeof Primitive.Trigger>) {
  return <Primitive.Trigger id={useContext(TriggerId)} {...props} />
}

export const PopoverAnchor = Primitive.Anchor

/** The surface that menus and popovers share. In a low window it scrolls. */
export const panelLook =
  'animate-pop z-dialog max-h-(--radix-popper-available-height) max-w-(--radix-popper-available-width) overflow-y-auto rounded-popover bg-popover text-foreground shadow-menu ring-1 ring-border outline-none forced-colors:border'

/** An Escape that ends a word which is still being composed closes nothing. */
export const leaveComposing = (event: KeyboardEvent) => isComposing(event) && event.preventDefault()

/**
 * Right clicks and wheel turns stay inside, so that neither reaches the row or page that the panel belongs to.
 * A panel without a trigger, one that hangs on an anchor, needs an `aria-label`.
 */
export function PopoverContent({
  align = 'center',
  sideOffset = 4,
  collisionPadding = 8,
  className,
  onContextMenu,
  onWheel,
  onOpenAutoFocus,
  onCloseAutoFocus,
  onEscapeKeyDown,
  ...props
}: ComponentProps<typeof Primitive.Content>) {
  const trigger = useContext(TriggerId)
  const wayBack = useRef<(() => void) | null>(null)
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-lenis-prevent
        aria-labelledby={props['aria-label'] ? undefined : trigger}
        {...props}
        align={align}
        sideOffset={sideOffset}
        collisionPadding={collisionPadding}
        onOpenAutoFocus={(event) => {
          wayBack.current = wayBackTo(document.getElementById(trigger ?? ''))
          setOrigin(event.currentTarget as Element, wayBack.current)
          onOpenAutoFocus?.(event)
          if (!event.defaultPrevented) startAtChosen(event)
        }}
        onCloseAutoFocus={(event) => {
          onCloseAutoFocus?.(event)
          // The panel takes a moment to go; by then the user may be typing somewhere else.
          if (document.activeElement !== document.body) event.preventDefault()
          // What was picked may stand where the trigger was.
          else if (!document.getElementById(trigger ?? '')) wayBack.current?.()
        }}
        onEscapeKeyDown={(event) => {
          onEscapeKeyDown?.(event)
          leaveComposing(event)
        }}
        onContextMenu={(event) => {
          event.stopPropagation()
          onContextMenu?.(event)
        }}
        onWheel={(event) => {
          event.stopPropagation()
          onWheel?.(event)
        }}
        className={cx(panelLook, 'w-72 origin-(--radix-popover-content-transform-origin) p-4', className)}
      />
    </Primitive.Portal>
  )
}
