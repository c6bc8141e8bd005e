/*
 * Provides the common look of fields and a text input that uses it.
 */
import type { ComponentProps } from 'react'
import { cx } from '@/lib/cx'

/** Styles for all fields, including buttons that open a picker. */
export const fieldStyles =
  'focus-ring-field h-9 w-full min-w-0 rounded-field border border-border-strong bg-card px-[11px] text-body text-foreground transition-colors disabled:cursor-not-allowed disabled:opacity-50 aria-invalid:border-danger'

/**
 * A caller's `className` is added to the field styles, while the other props go to the element
 * unchanged.
 */
export function Input({ type = 'text', className, ...props }: ComponentProps<'input'>) {
  return <input type={type} {...props} className={cx(fieldStyles, className)} />
}
