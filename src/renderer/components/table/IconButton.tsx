/*
 * Renders an icon-only button whose label serves as its accessible name and, by default, its
 * tooltip. When disabled it gets `aria-disabled` and loses its click handler, but it can still
 * take the focus.
 */
import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'

interface IconButtonProps {
  label: string
  /** The tooltip; the label when absent. */
  title?: string | undefined
  /**
   * Leave it out for a plain action: `false` still renders `aria-pressed`, which announces a
   * toggle.
   */
  active?: boolean | undefined
  disabled?: boolean | undefined
  /**
   * Called without the click event.
   */
  onClick: () => void
  children: ReactNode
}

/** The square button of page headers and toolbars. */
export function IconButton({
  label,
  title = label,
  active,
  disabled = false,
  onClick,
  children,
}: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={title}
      aria-pressed={active}
      aria-disabled={disabled || undefined}
      onClick={disabled ? undefined : () => onClick()}
      className={cx(
        'grid size-8 flex-none place-items-center rounded-control text-muted-foreground focus-ring transition-colors [&_svg]:size-[15px]',
        !disabled && 'hover:bg-fill-2 hover:text-foreground active:bg-fill-3',
        disabled && 'opacity-50',
        active && 'bg-active-fill text-primary-strong',
      )}
    >
      {children}
    </button>
  )
}
