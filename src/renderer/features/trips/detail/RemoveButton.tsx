/*
 * Removes a row of a list. It also appears on keyboard focus, and stays half visible on narrow
 * screens and with coarse pointers, where hovering is not a given. When editing is off it turns
 * invisible but keeps its space, so the row does not shift.
 */
import { X } from 'lucide-react'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'
import { useCanEdit } from '@/workspace/focusMode'

interface RemoveButtonProps {
  label: string
  onClick: () => void
  className?: string | undefined
}

/** Shows while the pointer is over its row, which needs the class `group`. */
export function RemoveButton({ className, ...props }: RemoveButtonProps) {
  return (
    <IconButton
      size="sm"
      {...props}
      className={cx(
        'size-6 opacity-0 transition group-hover:opacity-100 focus-visible:opacity-100 max-md:opacity-50 pointer-coarse:opacity-50',
        !useCanEdit() && 'invisible',
        className,
      )}
    >
      <X className="size-3.5" />
    </IconButton>
  )
}
