import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

const styles = cva('fingertip grid shrink-0 place-items-center focus-ring transition-colors', {
  variants: {
    size: {
      /** In panels, popovers and lists. */
      sm: 'size-7 rounded-menu text-muted-foreground',
      /** In the title bar and tab bar. */
      md: 'size-7.5 rounded-control text-soft-foreground -outline-offset-2 [&_svg]:size-4',
      /** In page headers and toolbars. */
      lg: 'size-8 rounded-control text-muted-foreground [&_svg]:size-[15px]',
    },
    disabled: { true: 'opacity-50', false: 'hover:bg-fill-2 hover:text-foreground' },
    active: { true: 'bg-active-fill text-primary-strong' },
    danger: { true: 'hover:bg-danger/13 hover:text-danger-text' },
  },
  compoundVariants: [{ size: ['md', 'lg'], disabled: false, class: 'active:bg-fill-3' }],
})

type IconButtonProps = ComponentProps<'button'> &
  Omit<VariantProps<typeof styles>, 'disabled'> & {
    label: string
  }

/**
 * A square button with one icon. Its tooltip is the label, unless `title` is given; an empty `title` means no tooltip.
 */
export function IconButton({
  label,
  title = label,
  size = 'lg',
  active,
  danger,
  disabled = false,
  onClick,
  className,
  ...props
}: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={title}
      aria-pressed={active ?? undefined}
      // With `disabled`, the button would have no tooltip, and clicks would reach the element behind it.
      aria-disabled={disabled || undefined}
      {...props}
      onClick={disabled ? undefined : onClick}
      className={cx(styles({ size, disabled, active, danger }), className)}
    />
  )
}
