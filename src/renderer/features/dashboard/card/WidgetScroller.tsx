/*
 * Renders a div that scrolls vertically in the height its flex parent leaves, and hands its own
 * ref to the hook for smooth wheel scrolling.
 */
import { useRef, type ComponentProps } from 'react'
import { useSmoothWheel } from '@/components/ui/useSmoothWheel'
import { cx } from '@/lib/cx'

/** A part of a widget that scrolls by itself. */
export function WidgetScroller({ className, ...props }: ComponentProps<'div'>) {
  const scroller = useRef<HTMLDivElement>(null)
  useSmoothWheel(scroller)
  return (
    <div
      ref={scroller}
      data-lenis-prevent
      {...props}
      className={cx('min-h-0 flex-1 overflow-y-auto', className)}
    />
  )
}
