import { useRef } from 'react'
import type { DraftProps } from '@/components/page/panel/useDraft'
import { isComposing } from '@/lib/input/keys'
import { sanitiseAmount } from '../model'

interface AmountFieldProps extends DraftProps {
  'aria-label': string
  placeholder: string
  suffix: string
  /** What Escape goes back to. */
  stored: string
}

/** A whole number of pages or minutes. */
export function AmountField({ suffix, stored, onChange, onCommit, ...props }: AmountFieldProps) {
  const givenUp = useRef(false)
  return (
    <label className="flex h-8 min-w-0 items-center gap-1 rounded-control border border-border-strong px-2 text-small focus-within:border-primary">
      <input
        {...props}
        // Where the field cannot take the width of its content.
        size={(props.value || props.placeholder).length}
        inputMode="numeric"
        autoComplete="off"
        onChange={({ target }) => onChange(sanitiseAmount(target.value))}
        onBlur={() => {
          if (!givenUp.current) onCommit()
          givenUp.current = false
        }}
        onKeyDown={(event) => {
          if (isComposing(event) || !['Enter', 'Escape'].includes(event.key)) return
          // The key presses nothing else, such as a button of the question that a change brings up.
          event.preventDefault()
          if (event.key === 'Escape') {
            givenUp.current = true
            onChange(stored)
          }
          event.currentTarget.blur()
        }}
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
