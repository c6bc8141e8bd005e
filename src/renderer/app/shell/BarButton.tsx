import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/** An icon button of the title bar. */
export function BarButton({ label, className, ...props }: ComponentProps<'button'> & { label: string }) {
  return (
    <button
      type="button"
      aria-label={label}
      {...props}
      className={cx(
        'grid size-7.5 shrink-0 place-items-center rounded-control text-soft-foreground focus-ring -outline-offset-2 transition-colors hover:bg-fill-2 hover:text-foreground active:bg-fill-3 disabled:pointer-events-none disabled:opacity-50 aria-disabled:opacity-50 aria-disabled:hover:bg-transparent [&_svg]:size-4',
        className,
      )}
    />
  )
}
