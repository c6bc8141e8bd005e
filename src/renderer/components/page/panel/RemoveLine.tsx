import { X } from 'lucide-react'
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/** The button that removes a line. It appears when the pointer is over the line, which needs the class `group`. */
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
