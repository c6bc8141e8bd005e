/*
 * Shows one line below a row and switches its title between plain text and a `FieldEditor`. A
 * click or Enter on the title cell sets `editing`, the committed patch leaves through `onRename`,
 * and closing the editor brings the text back. The line itself belongs to the parent: ticking and
 * renaming are reported upwards, and the new state arrives as a new `line`.
 */
import { useState, type CSSProperties, type ReactNode } from 'react'
import { CellCheckbox } from '@/components/table/cells/CellCheckbox'
import { DisclosureSlot } from '@/components/table/cells/cells'
import { FieldEditor } from '@/components/table/cells/FieldEditor'
import type { FieldSpec } from '@/components/table/types'
import { cx } from '@/lib/cx'
import type { RowLine } from './rowLines'

const TITLE: FieldSpec<RowLine, Pick<RowLine, 'title'>> = {
  read: ({ title }) => title,
  // Blank text is written as an empty title, which is then shown as "Untitled" and the noun. "
  // Call  " is written as "Call".
  write: (text) => ({ title: text.trim() }),
  limit: null,
}

interface LineRowProps {
  line: RowLine
  noun: string
  height: number
  /**
   * The same grid columns as the row above, so the checkbox lines up with that row's leading
   * column.
   */
  template: string
  /**
   * Affects the checkbox alone. Whether the title can be edited depends on `canEdit`.
   */
  locked: boolean
  canEdit: boolean
  before?: ReactNode
  after?: ReactNode
  onToggle: () => void
  onRename: (title: string) => void
}

/** A line below a row, such as a subtask: a checkbox in the leading column, and a title across all others. */
export function LineRow(props: LineRowProps) {
  const { line, noun, height, template, locked, canEdit, before, after, onToggle, onRename } = props
  const [editing, setEditing] = useState(false)
  const { done } = line
  const title = line.title.trim()
  // Also passed as `onMove`: there is one field here, so moving on from it just ends the editing.
  const close = () => setEditing(false)
  // Used by both the text and the editor, so what stands before the title stays when editing
  // starts.
  const lead = (
    <>
      <DisclosureSlot />
      {before}
    </>
  )
  return (
    <div role="row" className="dt-row" style={{ '--dt-template': template, height } as CSSProperties}>
      <div role="cell" data-align="center" className="dt-cell">
        <CellCheckbox
          label={`Mark "${title}" ${done ? 'not done' : 'done'}`}
          checked={done}
          locked={locked}
          onToggle={onToggle}
        />
      </div>
      <div
        role="cell"
        className="dt-cell col-[2/-1] text-small/4"
        data-clickable={(canEdit && !editing) || undefined}
        data-editing={editing || undefined}
        tabIndex={canEdit ? 0 : undefined}
        title={canEdit && !editing ? 'Click to rename' : undefined}
        onClick={canEdit ? () => setEditing(true) : undefined}
        onKeyDown={(event) => {
          // Enter also bubbles up from the editor and from controls beside the title. Without the
          // check of the target, it would set `editing` again from there.
          if (event.key !== 'Enter' || event.target !== event.currentTarget || !canEdit) return
          event.preventDefault()
          setEditing(true)
        }}
      >
        {editing ? (
          <FieldEditor
            field={{ ...TITLE, before: lead }}
            row={line}
            label={noun.charAt(0).toUpperCase() + noun.slice(1)}
            onCommit={(patch) => onRename(patch.title)}
            onClose={close}
            onMove={close}
          />
        ) : (
          <>
            {lead}
            <span
              className={cx(
                'line-clamp-2',
                !title && 'text-muted-foreground italic',
                done && 'text-muted-foreground line-through decoration-faint',
              )}
            >
              {title || `Untitled ${noun}`}
            </span>
            {after}
          </>
        )}
      </div>
    </div>
  )
}
