/*
 * Draws a small text field for an amount, with an optional unit behind it. Each keystroke is
 * passed through `sanitiseAmount` before it reaches the draft, and the draft is committed through
 * `saveOnBlur`.
 */
import type { DraftProps } from '@/components/page/panel/useDraft'
import { TypedInput } from '@/components/ui/fields/TypedInput'
import { saveOnBlur } from '@/components/ui/fields/saveOnBlur'
import { sanitiseAmount } from '../model'

interface AmountFieldProps extends DraftProps {
  'aria-label': string
  /**
   * Also sets the width while the value is empty: '300' gives a size of 3.
   */
  placeholder: string
  /**
   * An empty suffix draws nothing. It is hidden from screen readers, so `aria-label` should name
   * the unit if it matters.
   */
  suffix: string
}

/** A whole number of pages or minutes. */
export function AmountField({ suffix, onChange, onCommit, ...props }: AmountFieldProps) {
  // As a label around the input, it lets a click on the padding or the suffix focus the field.
  return (
    <label className="flex h-8 min-w-0 items-center gap-1 rounded-control border border-border-strong px-2 text-small focus-within:border-primary">
      <TypedInput
        {...props}
        // The width for browsers without `field-sizing`.
        size={(props.value || props.placeholder).length}
        inputMode="numeric"
        autoComplete="off"
        onChange={({ target }) => onChange(sanitiseAmount(target.value))}
        {...saveOnBlur(onCommit)}
        className="field-sizing-content max-w-20 min-w-6 bg-transparent text-right font-medium text-foreground tabular-nums outline-none placeholder:font-normal placeholder:text-muted-foreground"
      />
      {suffix && (
        <span aria-hidden className="text-muted-foreground">
          {suffix}
        </span>
      )}
    </label>
  )
}
