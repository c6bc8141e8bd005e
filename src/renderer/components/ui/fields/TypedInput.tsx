import { useRef, type ComponentProps } from 'react'
import { useGiveUp } from './useGiveUp'

interface TypedInputProps extends Omit<ComponentProps<'input'>, 'ref'> {
  /** Puts back what stood there before; the field is then left without `onBlur`. Only numbers are given up like that. */
  onGiveUp?: (() => void) | undefined
}

/** An input in which Escape gives up what was typed. */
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
