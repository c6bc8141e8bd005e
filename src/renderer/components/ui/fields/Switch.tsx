/*
 * Styles the Radix switch in two sizes and passes the remaining props to its root, so state and
 * events are handled there. The colours and the thumb position follow the data-state attribute
 * that Radix sets.
 */
import { Switch as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

type SwitchProps = ComponentProps<typeof Primitive.Root> & { size?: 'default' | 'sm' | undefined }

export function Switch({ size = 'default', className, ...props }: SwitchProps) {
  // The thumb keeps 1px at both ends: the small track is 24px wide, and 11px of travel plus a 12px
  // thumb ends at 23px.
  const small = size === 'sm'
  return (
    <Primitive.Root
      {...props}
      className={cx(
        'fingertip inline-flex shrink-0 items-center rounded-pill bg-input focus-ring transition-colors disabled:cursor-not-allowed disabled:opacity-50 data-[state=checked]:bg-primary forced-colors:data-[state=checked]:bg-[Highlight]',
        small ? 'h-3.5 w-6' : 'h-[1.15rem] w-8',
        className,
      )}
    >
      <Primitive.Thumb
        className={cx(
          'pointer-events-none block rounded-pill bg-(--thumb) shadow-[0_1px_2px_rgb(0_0_0/0.2)] transition data-[state=checked]:bg-white forced-colors:data-[state=checked]:bg-[HighlightText] forced-colors:data-[state=unchecked]:bg-[ButtonText]',
          small
            ? 'size-3 translate-x-px data-[state=checked]:translate-x-[11px]'
            : 'size-4 translate-x-px data-[state=checked]:translate-x-[15px]',
        )}
      />
    </Primitive.Root>
  )
}
