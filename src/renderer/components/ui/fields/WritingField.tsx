import { useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { cx } from '@/lib/cx'
import { changeOf } from '@/lib/textChange'
import { useFittedHeight } from './useFittedHeight'

const fitsItself = CSS.supports('field-sizing', 'content')

/** The browser would put the caret at the end. It stays among the words where it stood. */
function replaceText(field: HTMLTextAreaElement, text: string) {
  const { value, selectionStart, selectionEnd } = field
  const { start } = changeOf(value, text)
  const placeOf = (at: number) =>
    at <= start && at < value.length ? at : Math.max(start, at + text.length - value.length)
  field.value = text
  if (document.activeElement === field)
    field.setSelectionRange(placeOf(selectionStart), placeOf(selectionEnd))
}

interface WritingFieldProps extends Omit<
  ComponentProps<'textarea'>,
  'ref' | 'value' | 'defaultValue' | 'onChange' | 'onInput'
> {
  text: string
  /** `composing`: an input method is still at work on it. */
  onText: (text: string, composing: boolean) => void
  /** Letters change their size with it. */
  zoom?: number | undefined
}

/**
 * A text that saves itself while it is written, as tall as what it holds. The field keeps its own text, with
 * whatever an input method is making of it, and takes over `text` only where something else has changed that. Its draft
 * is one of `useWritingHistory`, since the browser's undo breaks then.
 */
export function WritingField({ text, onText, zoom = 1, className, ...props }: WritingFieldProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  const composing = useRef(false)
  /** The text that field and draft last had in common. The field may be drawn again before a new letter is reported. */
  const shared = useRef(text)
  const [first] = useState(text)
  useLayoutEffect(() => {
    if (!field.current || composing.current || shared.current === text) return
    shared.current = text
    if (field.current.value !== text) replaceText(field.current, text)
  })
  const report = ({ value }: HTMLTextAreaElement) => {
    shared.current = value
    onText(value, composing.current)
  }
  useFittedHeight(field, `${zoom} ${text}`, !fitsItself)

  return (
    <textarea
      dir="auto"
      rows={1}
      {...props}
      ref={field}
      defaultValue={first}
      onInput={({ currentTarget, nativeEvent }) => {
        composing.current = nativeEvent.isComposing
        report(currentTarget)
      }}
      onCompositionEnd={({ currentTarget }) => {
        composing.current = false
        report(currentTarget)
      }}
      className={cx(
        'block resize-none overflow-hidden bg-transparent outline-none',
        fitsItself && 'field-sizing-content',
        className,
      )}
    />
  )
}
