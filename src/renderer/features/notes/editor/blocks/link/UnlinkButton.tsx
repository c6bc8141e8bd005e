/*
 * Draws a small danger-styled icon button that calls `onClick`. It is hidden by opacity alone, so
 * it keeps its place in the layout and can be reached with the keyboard.
 */
import { Unlink } from 'lucide-react'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'

/** Shows only on hover or focus, unless `always` is set. */
export function UnlinkButton({ onClick, always = false }: { onClick: () => void; always?: boolean }) {
  return (
    <IconButton
      size="sm"
      danger
      label="Remove this link"
      onClick={onClick}
      className={cx(
        !always &&
          'opacity-0 transition group-hover/link:opacity-100 focus-visible:opacity-100 pointer-coarse:opacity-100',
      )}
    >
      <Unlink className="size-4" />
    </IconButton>
  )
}
