/*
 * Provides the app's text button and its class recipe, which is exported so that other elements
 * can look the same. The component takes the variant and size out of its props, turns them into
 * classes and passes the rest to a native button. Clicks go to the caller's handler unless the
 * button is `aria-disabled`.
 */
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps, MouseEvent } from 'react'
import { cx } from '@/lib/cx'

/**
 * The chosen variant and size add their classes to the base, and matching compound classes come
 * last. A small secondary button thus gets `px-3` and then `px-[11px]`: 11 px of padding and 1 px
 * of border take up the 12 px of the other variants.
 */
export const buttonVariants = cva(
  'inline-flex shrink-0 items-center justify-center gap-2 rounded-control font-medium whitespace-nowrap focus-ring transition-colors select-none disabled:pointer-events-none disabled:opacity-50 aria-disabled:opacity-50 [&_svg]:size-4 [&_svg]:shrink-0',
  {
    variants: {
      variant: {
        primary:
          'bg-primary text-primary-foreground shadow-card inset-shadow-[0_1px_0_rgb(255_255_255/0.12)] hover:bg-primary-hover',
        secondary:
          'border border-border-strong bg-card text-foreground shadow-card hover:bg-fill-2 active:bg-fill-3 data-[state=open]:bg-fill-3',
        /** For the main action of a card. */
        soft: 'bg-soft-primary text-primary-strong hover:bg-active-fill',
        danger: 'bg-danger text-white hover:brightness-95',
        ghost:
          'text-soft-foreground hover:bg-fill-2 hover:text-foreground active:bg-fill-3 data-[state=open]:bg-fill-3',
        link: 'text-primary-strong underline-offset-4 hover:underline',
      },
      size: {
        sm: 'h-8 px-3 text-small',
        md: 'h-9 px-4 text-small',
        lg: 'h-10 px-5 text-body',
        icon: 'size-9',
      },
    },
    // 1 px less padding makes room for the border, so that buttons with the same text are equally wide in all variants.
    compoundVariants: [
      { variant: 'secondary', size: 'sm', class: 'px-[11px]' },
      { variant: 'secondary', size: 'md', class: 'px-[15px]' },
      { variant: 'secondary', size: 'lg', class: 'px-[19px]' },
    ],
    defaultVariants: { variant: 'primary', size: 'md' },
  },
)

type ButtonProps = ComponentProps<'button'> & VariantProps<typeof buttonVariants>

/** An `aria-disabled` button keeps its tooltip and its context menu, and ignores clicks. */
export function Button({ variant, size, className, onClick, ...props }: ButtonProps) {
  // ARIA attributes may be booleans or strings. A plain truth test would take the string 'false'
  // for disabled.
  const off = props['aria-disabled'] === true || props['aria-disabled'] === 'true'
  // An `aria-disabled` button still receives clicks from the browser, so with `type="submit"` it
  // would send its form without this. The event still bubbles to the elements around it.
  const ignore = (event: MouseEvent) => event.preventDefault()
  return (
    <button
      type="button"
      {...props}
      onClick={off ? ignore : onClick}
      className={cx(buttonVariants({ variant, size }), className)}
    />
  )
}
