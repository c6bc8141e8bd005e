/*
 * Shows a linked task as a row in the note, with controls that can change the task itself. The
 * page is resolved first, and the row that loads the task is rendered just when there is one;
 * otherwise the stored label and a way to unlink remain. Edits from the checkbox and the pills
 * pass through one function, which checks the permissions and updates the task on its own page.
 * The switch between read-only and editable belongs to the block, not to the task.
 */
import { Lock, Pencil } from 'lucide-react'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { ChoicePopover } from '@/components/ui/fields/ChoiceField'
import { IconButton } from '@/components/ui/IconButton'
import { Pill, type VocabularyItem } from '@/components/ui/Pill'
import { useLinkedRow } from '@/features/links/linkedRow'
import { tasks } from '@/features/tasks/data'
import { isDone, PRIORITIES, priorityMeta, titleOf, toggledDone, type Task } from '@/features/tasks/model'
import { cx } from '@/lib/cx'
import { formatDayDate } from '@/lib/dates'
import { canonicalStatus, STATUSES, statusMeta } from '@/lib/statuses'
import type { RowLink } from '@/workspace/records/types'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'
import { useEditor } from '../EditorContext'
import { UnlinkButton } from './UnlinkButton'

interface LinkedTaskProps {
  blockId: string
  /**
   * A plain link may have no row. Here the id is required, so the caller has to check it first.
   */
  target: RowLink & { rowId: string }
  /** Whether the task can be changed from the note. */
  editable: boolean
  /**
   * Flips the flag that is stored in the block. The task is not touched.
   */
  onToggle: () => void
  onClear: () => void
}

export function LinkedTask(props: LinkedTaskProps) {
  const { locked } = useEditor()
  const page = useSpaces().resolvePage(props.target.pageId)?.page
  // The page is passed on as a prop, so the hooks in `TaskRow` can rely on having one.
  if (page) return <TaskRow {...props} page={page} />
  return (
    <div className="flex min-h-9 items-center gap-2 rounded-field border border-dashed border-border-strong pr-1 pl-3 text-small text-muted-foreground">
      <span className="min-w-0 flex-1 truncate">
        {`${props.target.label} — the page this task was on is gone.`}
      </span>
      {!locked && <UnlinkButton always onClick={props.onClear} />}
    </div>
  )
}

/**
 * The stored target supplies the ids and a fallback title, and everything else in the row comes
 * from the loaded task and its page.
 */
function TaskRow({ blockId, target, page, editable, onToggle, onClear }: LinkedTaskProps & { page: Page }) {
  const { locked, onOpen } = useEditor()
  const { row: task, state } = useLinkedRow(tasks, page.id, target.rowId)
  // Three things must hold: the block was switched to editable, the note is not locked, and the
  // task is loaded. The last one also lets `patch` read the task's id.
  const canEdit = editable && !locked && task !== undefined
  // A task that is not loaded counts as not done, so its box is empty and its title is not struck
  // through.
  const done = task !== undefined && isDone(task)
  // The lock of the task's page is checked here as well, so no control in this row sends a change
  // to a locked page. Just the changed fields are sent, along with the id.
  const patch = (fields: Partial<Task>) => {
    if (canEdit && !page.locked) tasks.page(page.id).update.mutate({ id: task.id, patch: fields })
  }
  // The loaded title wins. Without a task, the label from the link is shown, marked as deleted
  // only when the lookup says so; for the label "Paint" that gives "Paint" while loading and
  // "Paint — deleted" afterwards.
  const title = task ? titleOf(task) : state === 'deleted' ? `${target.label} — deleted` : target.label

  // The pills report plain strings, so a status goes through `canonicalStatus` and a priority
  // through `priorityMeta` before it is stored. The title button opens the task even when the row
  // is read-only, and the switch and the unlink button disappear when the note is locked.
  return (
    <div
      className={cx(
        'group/link flex min-h-9 items-center gap-2.5 rounded-field border bg-card pr-1 pl-3 text-[0.875em]',
        canEdit ? 'border-primary' : 'border-border',
      )}
    >
      <Checkbox
        checked={done}
        disabled={!canEdit}
        aria-label={task?.title || 'Linked task'}
        onCheckedChange={() => task && patch(toggledDone(task))}
      />
      <button
        type="button"
        data-block={blockId}
        title={`Open this task in ${page.name} — in a new tab`}
        onClick={() => onOpen(target)}
        className={cx(
          'my-1 line-clamp-2 min-w-0 flex-1 rounded-check text-left leading-[1.35] font-medium focus-ring',
          done && 'text-muted-foreground line-through decoration-faint',
        )}
      >
        {title}
      </button>
      {task && (
        <>
          <ChosenPill
            options={STATUSES}
            chosen={statusMeta(task.status)}
            onChange={canEdit ? (status) => patch({ status: canonicalStatus(status) }) : undefined}
          />
          <ChosenPill
            options={PRIORITIES}
            chosen={priorityMeta(task.priority)}
            onChange={canEdit ? (id) => patch({ priority: priorityMeta(id).id }) : undefined}
          />
          {task.dueDate && (
            <span className="shrink-0 px-1 text-muted-foreground max-md:hidden">
              {formatDayDate(task.dueDate)}
            </span>
          )}
        </>
      )}
      {page.locked && (
        <span
          role="img"
          aria-label={`${page.name} is locked`}
          title={`${page.name} is locked — this task cannot be changed from here either.`}
          className="shrink-0 text-muted-foreground"
        >
          <Lock className="size-4" />
        </span>
      )}
      {!locked && (
        <span className="flex shrink-0">
          <IconButton
            size="sm"
            label="Edit this task from the note"
            title={
              editable
                ? 'Editing this task from the note. Click to make it read-only again.'
                : 'Read-only. Click to edit this task from here.'
            }
            active={editable}
            onClick={onToggle}
          >
            {editable ? <Pencil className="size-4" /> : <Lock className="size-4" />}
          </IconButton>
          <UnlinkButton always onClick={onClear} />
        </span>
      )}
    </div>
  )
}

interface ChosenPillProps {
  options: readonly VocabularyItem[]
  chosen: VocabularyItem
  /**
   * Undefined means read-only. The property is not optional, so each use has to decide.
   */
  onChange: ((id: string) => void) | undefined
}

/**
 * Shows the chosen value as a pill, which opens a list of the options if there is a handler for
 * the choice.
 */
function ChosenPill({ options, chosen, onChange }: ChosenPillProps) {
  // The same pill serves as the trigger of the popover and as the plain display, so a value looks
  // alike in both modes.
  const pill = <Pill color={chosen.color}>{chosen.label}</Pill>
  return (
    <span className="flex shrink-0 *:flex">
      {onChange ? (
        <ChoicePopover options={options} value={chosen.id} onChange={onChange}>
          {pill}
        </ChoicePopover>
      ) : (
        pill
      )}
    </span>
  )
}
