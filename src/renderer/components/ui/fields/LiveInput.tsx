import { useRef, useState, type ComponentProps } from 'react'
import { writeTyped } from '@/lib/input/writeTyped'
import { TypedInput } from './TypedInput'
import { writeOnLeaving } from './writeOnLeaving'

interface LiveInputProps extends Omit<ComponentProps<typeof TypedInput>, 'value' | 'onChange' | 'onGiveUp'> {
  /** The stored text, which follows what is written a moment later. */
  value: string
  /** Applied to every change of the text. */
  sanitise?: ((text: string) => string) | undefined
  /** Called at every key. All calls of one stay in the field bring the same object, so that they are undone together. */
  onWrite: (text: string, stay: object) => void
}

/** A field that writes at every key. While it has the focus it shows its own text, or fast typing would lose letters. */
export function LiveInput({ value, sanitise, onWrite, onFocus, ...props }: LiveInputProps) {
  const [typed, setTyped] = useState<string | null>(null)
  const stay = useRef({ from: value })
  const write = (text: string) => writeTyped(() => onWrite(text, stay.current))
  const giveUp = () => {
    const { from } = stay.current
    if (typed !== null && typed !== from) write(from)
    setTyped(null)
  }
  return (
    <TypedInput
      {...props}
      value={typed ?? value}
      onFocus={(event) => {
        stay.current = { from: value }
        onFocus?.(event)
      }}
      onChange={({ target }) => {
        const text = sanitise?.(target.value) ?? target.value
        setTyped(text)
        write(text)
      }}
      onGiveUp={props.inputMode === 'numeric' ? giveUp : undefined}
      {...writeOnLeaving(() => setTyped(null))}
    />
  )
}
