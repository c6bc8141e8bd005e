import { X } from 'lucide-react'
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/** The button at the end of a line of the class `group`; it shows while the line is pointed at. */
export function RemoveLine({ className, ...props }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      {...props}
      className={cx(
        'fingertip grid size-6 shrink-0 place-items-center rounded-menu text-muted-foreground opacity-0 focus-ring transition group-hover:opacity-100 hover:bg-fill-2 hover:text-danger-text focus-visible:opacity-100 pointer-coarse:opacity-100',
        className,
      )}
    >
      <X className="size-3.5" />
    </button>
  )
}
