import { Check, Minus } from 'lucide-react'
import { Checkbox as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

export function Checkbox({ className, ...props }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      {...props}
      className={cx(
        'group/check relative grid size-4 shrink-0 place-items-center rounded-check border border-control bg-card text-primary-foreground focus-ring transition-colors disabled:cursor-not-allowed disabled:opacity-50',
        'data-[state=checked]:border-primary data-[state=checked]:bg-primary data-[state=indeterminate]:border-primary data-[state=indeterminate]:bg-primary',
        'aria-invalid:border-danger aria-invalid:ring-3 aria-invalid:ring-danger/20',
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
