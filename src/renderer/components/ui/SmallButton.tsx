import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/** A quiet square button that holds one glyph, for panels, popovers and lists. */
export function SmallButton({ label, className, ...props }: ComponentProps<'button'> & { label: string }) {
  return (
    <button
      type="button"
      aria-label={label}
      {...props}
      className={cx(
        'grid size-7 shrink-0 place-items-center rounded-menu text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground',
        className,
      )}
    />
  )
}
