import { Check, Minus } from 'lucide-react'
import { useState, type ComponentProps, type KeyboardEvent, type MouseEvent } from 'react'
import { cx } from '@/lib/cx'

type Checked = boolean | 'indeterminate'

interface CheckboxProps extends ComponentProps<'button'> {
  checked?: Checked | undefined
  defaultChecked?: boolean | undefined
  onCheckedChange?: ((checked: Checked) => void) | undefined
}

/** Space toggles a checkbox, Enter does not: that key belongs to the form or row around it. */
const ignoreEnter = (event: KeyboardEvent) => event.key === 'Enter' && event.preventDefault()

/** A single element, since tables have a checkbox in every row. */
export function Checkbox({
  checked,
  defaultChecked = false,
  onCheckedChange,
  onClick,
  className,
  ...props
}: CheckboxProps) {
  const [own, setOwn] = useState<Checked>(defaultChecked)
  const now = checked ?? own
  const mixed = now === 'indeterminate'

  const toggle = (event: MouseEvent<HTMLButtonElement>) => {
    onClick?.(event)
    if (event.defaultPrevented) return
    const next = mixed || !now
    setOwn(next)
    onCheckedChange?.(next)
  }

  return (
    <button
      type="button"
      role="checkbox"
      aria-checked={mixed ? 'mixed' : now}
      data-state={mixed ? 'indeterminate' : now ? 'checked' : 'unchecked'}
      onKeyDown={ignoreEnter}
      {...props}
      onClick={toggle}
      className={cx(
        // The edge is an inset ring, since browsers round a border of 1.5 px down. On coarse screens the ring is 1 px,
        // or it would look uneven. The `after` element makes the area for clicks larger than the box.
        'relative grid size-4 shrink-0 place-items-center rounded-check bg-card text-primary-foreground inset-ring-[1.5px] focus-ring inset-ring-control transition-colors after:absolute after:-inset-1 disabled:cursor-not-allowed disabled:opacity-50 pointer-coarse:after:-inset-2 [@media(resolution<1.5dppx)]:inset-ring',
        'data-[state=checked]:bg-primary data-[state=checked]:inset-ring-primary data-[state=indeterminate]:bg-primary data-[state=indeterminate]:inset-ring-primary',
        'aria-invalid:ring-3 aria-invalid:ring-danger/20 aria-invalid:inset-ring-danger',
        className,
      )}
    >
      {mixed && <Minus className="size-3 stroke-3" />}
      {now === true && <Check className="size-3 stroke-3" />}
    </button>
  )
}
