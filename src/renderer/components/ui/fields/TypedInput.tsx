import { useRef, type ComponentProps } from 'react'
import { useGiveUp } from './useGiveUp'

interface TypedInputProps extends Omit<ComponentProps<'input'>, 'ref'> {
  /**
   * Called on Escape to restore the old value; `onBlur` is then not called. Only numbers use it: a typed text is never
   * discarded.
   */
  onGiveUp?: (() => void) | undefined
}

/** An input in which Escape can discard what was typed. */
export function TypedInput({ onGiveUp, onBlur, ...props }: TypedInputProps) {
  const field = useRef<HTMLInputElement>(null)
  const givenUp = useRef(false)
  const giveUp = () => {
    givenUp.current = true
    onGiveUp?.()
  }
  useGiveUp(field, onGiveUp && giveUp)
  return (
    <input
      {...props}
      ref={field}
      onBlur={(event) => {
        if (!givenUp.current) onBlur?.(event)
        givenUp.current = false
      }}
    />
  )
}
