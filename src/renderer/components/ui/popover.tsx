import { Popover as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

export const Popover = Primitive.Root
export const PopoverTrigger = Primitive.Trigger
export const PopoverAnchor = Primitive.Anchor
export const PopoverClose = Primitive.Close

/** The surface that menus and popovers share. */
export const panelLook =
  'animate-pop z-dialog rounded-popover bg-popover text-foreground shadow-menu ring-1 ring-border outline-none'

/** Right clicks and wheel turns stay inside, so that neither reaches the row or page that the panel belongs to. */
export function PopoverContent({
  align = 'center',
  sideOffset = 4,
  collisionPadding = 8,
  className,
  onContextMenu,
  onWheel,
  ...props
}: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-lenis-prevent
        {...props}
        align={align}
        sideOffset={sideOffset}
        collisionPadding={collisionPadding}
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
