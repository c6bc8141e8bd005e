/*
 * Draws one subtask as a row beneath its expanded task, with a checkbox and a title that turns
 * into a text field. Whether the field is open is state of this row, while the title and the done
 * mark belong to the parent, which gets changes through `onToggle` and `onRename`.
 */
import { useState } from 'react'
import { CellCheckbox } from '@/components/table/cells/CellCheckbox'
import { DisclosureSlot, Row } from '@/components/table/cells/cells'
import { FieldEditor } from '@/components/table/cells/FieldEditor'
import { type FieldSpec } from '@/components/table/types'
import { cx } from '@/lib/cx'
import type { Subtask } from '../model'

/**
 * The table multiplies this by the number of subtasks to reserve room below an expanded task: 3
 * subtasks take 120. The row sets its own height from the same constant, so the two stay in step.
 */
export const SUBTASK_HEIGHT = 40

const TITLE: FieldSpec<Subtask, Pick<Subtask, 'title'>> = {
  read: ({ title }) => title,
  // A title of nothing but spaces becomes an empty string, which the row shows as "Untitled
  // subtask".
  write: (text) => ({ title: text.trim() }),
  indent: true,
}

interface SubtaskRowProps {
  subtask: Subtask
  template: string
  locked: boolean
  canEdit: boolean
  onToggle: () => void
  onRename: (title: string) => void
}

export function SubtaskRow({ subtask, template, locked, canEdit, onToggle, onRename }: SubtaskRowProps) {
  const [editing, setEditing] = useState(false)
  const { title, done } = subtask
  // Also serves as `onMove`: a subtask has a single field, so moving on just ends the edit.
  const close = () => setEditing(false)
  return (
    <Row template={template} style={{ height: SUBTASK_HEIGHT }}>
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
        className="dt-cell col-[2/-1]"
        data-clickable={(canEdit && !editing) || undefined}
        tabIndex={canEdit ? 0 : undefined}
        title={canEdit && !editing ? 'Click to rename' : undefined}
        onClick={canEdit ? () => setEditing(true) : undefined}
        onKeyDown={(event) => {
          // Enter pressed in the text field bubbles up to this cell with the field as its target.
          // Without the target test it would set `editing` again just as the field closes.
          if (event.key !== 'Enter' || event.target !== event.currentTarget || !canEdit) return
          event.preventDefault()
          setEditing(true)
        }}
      >
        {editing ? (
          <FieldEditor
            field={TITLE}
            row={subtask}
            label="Subtask"
            onCommit={(patch) => onRename(patch.title)}
            onClose={close}
            onMove={close}
          />
        ) : (
          <>
            <DisclosureSlot />
            <span
              className={cx(
                'truncate text-small',
                !title && 'text-muted-foreground italic',
                done && 'text-muted-foreground line-through decoration-faint',
              )}
            >
              {title || 'Untitled subtask'}
            </span>
          </>
        )}
      </div>
    </Row>
  )
}
