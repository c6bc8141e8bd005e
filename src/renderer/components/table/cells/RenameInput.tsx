import { useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'

interface RenameInputProps {
  label: string
  /** Called once, with the typed text, or with null when renaming was cancelled. */
  onClose: (typed: string | null) => void
}

/** Replaces the label of a column while it is renamed. */
export function RenameInput({ label, onClose }: RenameInputProps) {
  const [text, setText] = useState(label)
  const input = useRef<HTMLInputElement>(null)
  const closed = useRef(false)

  useLayoutEffect(() => {
    input.current?.focus()
    input.current?.select()
  }, [])

  const close = (typed: string | null) => {
    if (closed.current) return
    closed.current = true
    onClose(typed)
  }

  const press = (event: KeyboardEvent) => {
    if (isComposing(event) || !['Enter', 'Escape'].includes(event.key)) return
    event.stopPropagation()
    // Otherwise Enter would also click the button that gets the focus below.
    event.preventDefault()
    if (event.key === 'Enter' && event.shiftKey) return
    const head = event.currentTarget.parentElement
    flushSync(() => close(event.key === 'Enter' ? text : null))
    // The menu button of the column, which is rendered again by now.
    head?.querySelector('button')?.focus()
  }

  return (
    <input
      ref={input}
      value={text}
      aria-label={`Rename ${label}`}
      className="-mx-1.5 h-7 w-full min-w-0 rounded-menu bg-card px-1.5 text-foreground focus-ring-field"
      onChange={(event) => setText(event.target.value)}
      onBlur={() => afterPress(() => close(text))}
      onKeyDown={press}
      onPointerDown={(event) => event.stopPropagation()}
    />
  )
}
