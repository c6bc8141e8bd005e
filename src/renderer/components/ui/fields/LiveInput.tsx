import type { ComponentProps } from 'react'
import { TypedInput } from './TypedInput'
import { useLiveText } from './useLiveText'
import { saveOnBlur } from './saveOnBlur'

interface LiveInputProps extends Omit<ComponentProps<typeof TypedInput>, 'value' | 'onChange' | 'onCancel'> {
  value: string
  /** Applied to every change of the text. */
  sanitise?: ((text: string) => string) | undefined
  /** Called on every change, with the same arguments as in `useLiveText`. */
  onWrite: (text: string, undoGroup: object) => void
}

/** An input that saves on every keystroke. */
export function LiveInput({ value, sanitise, onWrite, onFocus, ...props }: LiveInputProps) {
  const live = useLiveText(value, onWrite)
  return (
    <TypedInput
      {...props}
      value={live.text}
      onFocus={(event) => {
        live.begin()
        onFocus?.(event)
      }}
      onChange={({ target }) => live.write(sanitise?.(target.value) ?? target.value)}
      onCancel={props.inputMode === 'numeric' ? live.cancel : undefined}
      {...saveOnBlur(live.end)}
    />
  )
}
