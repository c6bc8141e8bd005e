import { useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { cx } from '@/lib/cx'
import { findTextChange } from '@/lib/findTextChange'
import { useFittedHeight } from './useFittedHeight'

const hasFieldSizing = CSS.supports('field-sizing', 'content')

/** Replaces the text and keeps the caret beside the same words. The browser would move it to the end. */
function replaceText(field: HTMLTextAreaElement, text: string) {
  const { value, selectionStart, selectionEnd } = field
  const { start } = findTextChange(value, text)
  const movedCaret = (at: number) =>
    at <= start && at < value.length ? at : Math.max(start, at + text.length - value.length)
  field.value = text
  if (document.activeElement === field)
    field.setSelectionRange(movedCaret(selectionStart), movedCaret(selectionEnd))
}

interface WritingFieldProps extends Omit<
  ComponentProps<'textarea'>,
  'ref' | 'value' | 'defaultValue' | 'onChange' | 'onInput'
> {
  text: string
  /** `composing`: whether an input method is still composing a word. */
  onText: (text: string, composing: boolean) => void
  /** The zoom of the font size. The height depends on it. */
  zoom?: number | undefined
}

/**
 * A text area for a text that is saved automatically, as tall as that text. It is uncontrolled, so that input methods
 * can compose words in it: only a `text` that something else has changed replaces its own. Since that breaks the
 * browser's undo, the draft has to come from `useWritingHistory`.
 */
export function WritingField({ text, onText, zoom = 1, className, ...props }: WritingFieldProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  const composing = useRef(false)
  /**
   * The last text that the field and the draft had in common. A render with the old `text` must not remove letters that
   * are not reported yet.
   */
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
  useFittedHeight(field, `${zoom} ${text}`, !hasFieldSizing)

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
        hasFieldSizing && 'field-sizing-content',
        className,
      )}
    />
  )
}
