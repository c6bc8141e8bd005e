import { useLayoutEffect, useRef, useState } from 'react'
import { useFittedHeight } from '@/components/ui/fields/useFittedHeight'
import { cx } from '@/lib/cx'
import { changeOf } from '@/lib/textChange'
import type { Block } from '../../../model'
import { textLook } from '../blockLook'
import { useEditor } from '../EditorContext'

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

interface BlockFieldProps {
  block: Block
  placeholder?: string | undefined
  /** The list that the keys of this field move through. */
  listId?: string | undefined
  className?: string | undefined
}

/**
 * The text of a block. The field keeps its own text, with the browser's undo and whatever an input method is making of
 * it, and takes over the block's only where something else has changed that.
 */
export function BlockField({ block, placeholder, listId, className }: BlockFieldProps) {
  const { actions, locked, zoom } = useEditor()
  const { id, text } = block
  const field = useRef<HTMLTextAreaElement>(null)
  const composing = useRef(false)
  const [first] = useState(text)
  useLayoutEffect(() => {
    if (field.current && field.current.value !== text && !composing.current) replaceText(field.current, text)
  })
  useFittedHeight(field, `${zoom} ${text}`, !fitsItself)

  return (
    <textarea
      ref={field}
      data-block={id}
      dir="auto"
      rows={1}
      defaultValue={first}
      readOnly={locked}
      placeholder={placeholder}
      aria-label={placeholder ?? 'Text'}
      aria-controls={listId}
      aria-activedescendant={listId && `${listId}-lit`}
      onInput={({ currentTarget, nativeEvent }) => {
        composing.current = nativeEvent.isComposing
        actions.type(id, currentTarget.value, nativeEvent.isComposing)
      }}
      onCompositionEnd={({ currentTarget }) => {
        composing.current = false
        actions.type(id, currentTarget.value, false)
      }}
      onKeyDown={locked ? undefined : (event) => actions.press(id, event)}
      className={cx(
        'block min-w-0 flex-1 resize-none scroll-my-18 overflow-hidden bg-transparent outline-none placeholder:opacity-60',
        fitsItself && 'field-sizing-content',
        textLook(block),
        className,
      )}
    />
  )
}
