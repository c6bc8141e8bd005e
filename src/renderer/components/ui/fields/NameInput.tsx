import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react'
import { isTooLong } from '../../../../shared/limits.ts'
import { cx } from '@/lib/cx'
import { takeKeys } from '@/lib/input/earlyKeys'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { writeTyped } from '@/lib/input/writeTyped'

interface NameInputProps {
  name: string
  /** A longer name is not saved, and stays in the field. */
  limit?: number | undefined
  /** Called with the text exactly as it was typed. */
  onCommit: (text: string) => void
  onCancel: () => void
  className?: string | undefined
}

/** Whether a name is being edited. If a key ends that, the element that shows the name takes the focus. */
export function useRenaming() {
  const [renaming, setRenaming] = useState(false)
  const [byKey, setByKey] = useState(false)
  return {
    renaming,
    startRenaming: () => setRenaming(true),
    endRenaming: () => {
      setByKey(document.activeElement instanceof HTMLInputElement)
      setRenaming(false)
    },
    /** The `autoFocus` of the element that shows the name. */
    takesFocus: byKey,
  }
}

/** Replaces a name while it is edited. Leaving the field saves the text. */
export function NameInput({ name, limit, onCommit, onCancel, className }: NameInputProps) {
  const [[early, ...lines]] = useState(() => takeKeys('name'))
  const [text, setText] = useState(early || name)
  const input = useRef<HTMLInputElement>(null)
  const ended = useRef(false)
  // Reports only once: closing the field also runs its blur and unmount handlers.
  const end = (report: () => void) => {
    if (ended.current) return
    ended.current = true
    writeTyped(report)
  }
  const begin = useEffectEvent(() => {
    input.current?.focus()
    input.current?.setSelectionRange(early ? text.length : 0, text.length)
    if (lines.length > 0) end(() => onCommit(text))
  })
  useLayoutEffect(() => begin(), [])

  // If a shortcut opens another page, the field unmounts without a blur event, so the text is saved here.
  const saveBeforeUnmount = useEffectEvent(() => {
    if (text !== name) end(() => onCommit(text))
  })
  useEffect(() => () => saveBeforeUnmount(), [])

  const leave = () => {
    if (!isTooLong(text, limit)) end(() => onCommit(text))
  }
  const press = (event: KeyboardEvent) => {
    if (isComposing(event)) return
    if (event.key !== 'Enter' && event.key !== 'Escape') return
    // The key must not also press the element that gets the focus next, or close a layer around the field.
    event.preventDefault()
    event.stopPropagation()
    if (event.key === 'Escape') end(onCancel)
    else if (!event.shiftKey) leave()
  }
  return (
    <input
      ref={input}
      aria-label={`Rename ${name}`}
      data-limit={limit}
      value={text}
      onChange={(event) => setText(event.target.value)}
      onBlur={() => afterPress(leave)}
      onKeyDown={press}
      className={cx(
        'min-w-0 rounded-control border border-border-strong bg-card text-foreground focus-ring-field',
        className,
      )}
    />
  )
}
