/*
 * Styles the Radix checkbox, which keeps the state and exposes it as `data-state`; the classes
 * here take the colours and the glyph from that attribute.
 */
import { Check, Minus } from 'lucide-react'
import { Checkbox as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/**
 * Both glyphs are inside the indicator, and the `group/check` classes show the minus for
 * `indeterminate` and the tick otherwise. The name `check` ties them to this box, so that another
 * group around it has no influence.
 */
export function Checkbox({ className, ...props }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      {...props}
      className={cx(
        // The edge is a ring: borders are rounded down to whole pixels. The box can be hit a little around itself.
        'group/check relative grid size-4 shrink-0 place-items-center rounded-check bg-card text-primary-foreground inset-ring-[1.5px] inset-ring-control focus-ring transition-colors after:absolute after:-inset-1 disabled:cursor-not-allowed disabled:opacity-50',
        'data-[state=checked]:bg-primary data-[state=checked]:inset-ring-primary data-[state=indeterminate]:bg-primary data-[state=indeterminate]:inset-ring-primary',
        'aria-invalid:ring-3 aria-invalid:ring-danger/20 aria-invalid:inset-ring-danger',
        className,
      )}
    >
      <Primitive.Indicator className="grid place-items-center">
        <Minus className="hidden size-3 stroke-3 group-data-[state=indeterminate]/check:block" />
        <Check className="size-3 stroke-3 group-data-[state=indeterminate]/check:hidden" />
      </Primitive.Indicator>
    </Primitive.Root>
  )
}
