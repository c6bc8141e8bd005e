/*
 * Connects the text field of a block to the editor: typing goes to `actions.type` and keys to
 * `actions.handleKey`, both with the id of the block. `placeCaret` finds the field by its
 * `data-block`. While `listId` is set, the focus can stay here, as `aria-activedescendant` names
 * the lit option by the id `${listId}-lit`.
 */
import { WritingField } from '@/components/ui/fields/WritingField'
import { cx } from '@/lib/cx'
import type { Block } from '../../../model'
import { textStyles } from '../blockStyles'
import { useEditor } from '../EditorContext'

interface BlockFieldProps {
  block: Block
  placeholder?: string | undefined
  /** The id of the open slash menu, whose options this field controls. */
  listId?: string | undefined
  className?: string | undefined
}

export function BlockField({ block, placeholder, listId, className }: BlockFieldProps) {
  const { actions, locked, zoom } = useEditor()
  const { id, text } = block
  return (
    <WritingField
      data-block={id}
      text={text}
      onText={(typed, composing) => actions.type(id, typed, composing)}
      zoom={zoom}
      readOnly={locked}
      placeholder={placeholder}
      aria-label={placeholder ?? 'Text'}
      aria-controls={listId}
      aria-activedescendant={listId && `${listId}-lit`}
      onKeyDown={locked ? undefined : (event) => actions.handleKey(id, event)}
      className={cx('min-w-0 flex-1 placeholder:opacity-60', textStyles(block), className)}
    />
  )
}
