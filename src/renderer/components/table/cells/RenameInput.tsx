import { useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'

interface RenameInputProps {
  label: string
  /** The typed text, or null when nothing is to change. Called once. */
  onClose: (typed: string | null) => void
}

/** Takes a column label's place while it is renamed. */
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
    // Or the same press would go on as a click on what gets the focus below.
    event.preventDefault()
    if (event.key === 'Enter' && event.shiftKey) return
    const head = event.currentTarget.parentElement
    flushSync(() => close(event.key === 'Enter' ? text : null))
    // The keyboard goes on at the column's menu, which is there again.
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
