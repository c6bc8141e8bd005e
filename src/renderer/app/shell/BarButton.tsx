/*
 * Draws a square icon button that takes its accessible name from `label`.
 */
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/** An icon button of the title bar. */
export function BarButton({ label, className, ...props }: ComponentProps<'button'> & { label: string }) {
  // The other props come after `type` and `aria-label` and can replace them, while `className`
  // only adds to the built-in classes.
  return (
    <button
      type="button"
      aria-label={label}
      {...props}
      className={cx(
        'grid size-7.5 shrink-0 place-items-center rounded-control text-soft-foreground focus-ring -outline-offset-2 transition-colors not-aria-disabled:hover:bg-fill-2 not-aria-disabled:hover:text-foreground not-aria-disabled:active:bg-fill-3 aria-disabled:opacity-50 [&_svg]:size-4',
        className,
      )}
    />
  )
}
