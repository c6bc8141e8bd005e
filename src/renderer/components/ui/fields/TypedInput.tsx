import { useRef, type ComponentProps } from 'react'
import { useCancelOnEscape } from './useCancelOnEscape'

interface TypedInputProps extends Omit<ComponentProps<'input'>, 'ref'> {
  /**
   * Called on Escape to restore the old value; `onBlur` is then not called. Only numbers use it: a typed text is never
   * discarded.
   */
  onCancel?: (() => void) | undefined
}

/** An input in which Escape can discard what was typed. */
export function TypedInput({ onCancel, onBlur, ...props }: TypedInputProps) {
  const field = useRef<HTMLInputElement>(null)
  const isCancelled = useRef(false)
  const cancel = () => {
    isCancelled.current = true
    onCancel?.()
  }
  useCancelOnEscape(field, onCancel && cancel)
  return (
    <input
      {...props}
      ref={field}
      onBlur={(event) => {
        if (!isCancelled.current) onBlur?.(event)
        isCancelled.current = false
      }}
    />
  )
}
