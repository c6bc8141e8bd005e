import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react'
import { isTooLong } from '../../../../shared/limits.ts'
import { cx } from '@/lib/cx'
import { takeKeys } from '@/lib/input/earlyKeys'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { writeTyped } from '@/lib/input/writeTyped'

interface NameInputProps {
  name: string
  /** With more characters the name stays in the field. */
  limit?: number | undefined
  /** Gets the text as it was typed. */
  onCommit: (text: string) => void
  onCancel: () => void
  className?: string | undefined
}

/** Whether a name is being changed. Ended by a key, the focus goes on to whatever shows the name again. */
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
    /** The `autoFocus` of what shows the name. */
    takesFocus: byKey,
  }
}

/** Takes the place of a name while it is changed; leaving it keeps what was typed. */
export function NameInput({ name, limit, onCommit, onCancel, className }: NameInputProps) {
  const [[early, ...lines]] = useState(() => takeKeys('name'))
  const [text, setText] = useState(early || name)
  const input = useRef<HTMLInputElement>(null)
  const ended = useRef(false)
  // Taken out of the page, the input loses the focus and would report once more.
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

  // A page that is left by a key takes the field with it before it can lose the focus.
  const rescue = useEffectEvent(() => {
    if (text !== name) end(() => onCommit(text))
  })
  useEffect(() => () => rescue(), [])

  const leave = () => {
    if (!isTooLong(text, limit)) end(() => onCommit(text))
  }
  const press = (event: KeyboardEvent) => {
    if (isComposing(event)) return
    if (event.key !== 'Enter' && event.key !== 'Escape') return
    // The key must not go on to press what gets the focus next, nor close what lies around.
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
