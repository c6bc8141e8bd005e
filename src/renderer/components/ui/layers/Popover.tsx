import { Popover as Primitive } from 'radix-ui'
import { createContext, useContext, useId, useRef, type ComponentProps } from 'react'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import { setFocusReturn, createFocusReturn } from './focusReturn'
import { startAtChosen } from './listKeys'

/** The id of the trigger, which also gives the panel its accessible name. */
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

/** Styles for the panels of menus and popovers. In a low window they scroll. */
export const panelStyles =
  'animate-pop z-dialog max-h-(--radix-popper-available-height) max-w-(--radix-popper-available-width) overflow-y-auto rounded-popover bg-popover text-foreground shadow-menu ring-1 ring-border outline-none forced-colors:border'

/** Keeps a layer open when Escape only cancels the word that an input method is composing. */
export const keepOpenWhileComposing = (event: KeyboardEvent) => isComposing(event) && event.preventDefault()

/**
 * `contextmenu` and `wheel` events are stopped, or they would reach the row or page that the panel belongs to. A panel
 * with a `PopoverAnchor` in place of a trigger needs an `aria-label`.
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
  const returnFocus = useRef<(() => void) | null>(null)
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
          returnFocus.current = createFocusReturn(document.getElementById(trigger ?? ''))
          setFocusReturn(event.currentTarget as Element, returnFocus.current)
          onOpenAutoFocus?.(event)
          if (!event.defaultPrevented) startAtChosen(event)
        }}
        onCloseAutoFocus={(event) => {
          onCloseAutoFocus?.(event)
          // The panel closes with an animation. By its end the user may be typing somewhere else.
          if (document.activeElement !== document.body) event.preventDefault()
          // The choice may have replaced the trigger.
          else if (!document.getElementById(trigger ?? '')) returnFocus.current?.()
        }}
        onEscapeKeyDown={(event) => {
          onEscapeKeyDown?.(event)
          keepOpenWhileComposing(event)
        }}
        onContextMenu={(event) => {
          event.stopPropagation()
          onContextMenu?.(event)
        }}
        onWheel={(event) => {
          event.stopPropagation()
          onWheel?.(event)
        }}
        className={cx(panelStyles, 'w-72 origin-(--radix-popover-content-transform-origin) p-4', className)}
      />
    </Primitive.Portal>
  )
}
