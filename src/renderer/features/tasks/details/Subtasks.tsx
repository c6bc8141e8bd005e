/*
 * Shows the subtasks of a task as a list that can be reordered, ticked, shortened and extended by
 * typing. It keeps neither the list nor the typed title itself: both come in as props, and each
 * edit hands a new array to `onChange`. The caller has to pass that array back in for the edit to
 * show. The hint beside the label counts done subtasks against the total and is hidden for an
 * empty list.
 */
import { GripVertical, Plus, X } from 'lucide-react'
import { PanelField } from '@/components/page/panelFields'
import { Checkbox } from '@/components/ui/fields/Checkbox'
import { cx } from '@/lib/cx'
import { useReorderDrag } from '@/lib/drag'
import { isComposing } from '@/lib/keys'
import { emptySubtask, subtasksDone, type Subtask } from '../model'

interface SubtasksProps {
  /**
   * Ticking and removing find a subtask by object identity, so two with the same title stay
   * distinct. Dragging and the row keys go by `id`, which therefore has to be unique in the list.
   */
  subtasks: readonly Subtask[]
  /** The title being typed for a new one. */
  value: string
  /**
   * Called on every keystroke, and with an empty text once the subtask has been added.
   */
  onValue: (text: string) => void
  /**
   * Receives the whole new list, not a single change.
   */
  onChange: (subtasks: Subtask[]) => void
}

export function Subtasks({ subtasks, value, onValue, onChange }: SubtasksProps) {
  // The drag reports the ids in their new order, and this turns them back into subtasks. An id
  // without a subtask yields an empty array, which `flatMap` drops, so no undefined entry gets
  // into the list.
  const { containerRef, draggingId, itemProps, handleProps } = useReorderDrag(subtasks, (ids) =>
    onChange(ids.flatMap((id) => subtasks.find((subtask) => subtask.id === id) ?? [])),
  )
  const add = () => {
    const title = value.trim()
    // A blank title adds nothing, and the typed text stays as it is.
    if (!title) return
    // New subtasks go to the end, with the trimmed title: "  Buy nails " becomes "Buy nails".
    onChange([...subtasks, emptySubtask(title)])
    onValue('')
  }
  return (
    <PanelField
      label="Subtasks"
      hint={
        subtasks.length > 0 && (
          <span className="font-display tabular-nums">{`${subtasksDone({ subtasks: [...subtasks] })}/${subtasks.length}`}</span>
        )
      }
    >
      <div ref={containerRef}>
        {subtasks.map((subtask) => (
          <div
            key={subtask.id}
            {...itemProps(subtask.id)}
            className={cx(
              'group relative flex min-h-8 items-center gap-2.5 rounded-control',
              draggingId === subtask.id && 'lifted',
            )}
          >
            <button
              type="button"
              aria-label={`Reorder ${subtask.title}`}
              {...handleProps(subtask.id)}
              className="absolute top-1.5 -left-[18px] grid h-5 w-4 cursor-grab place-items-center rounded-check text-muted-foreground opacity-0 focus-ring transition-opacity group-hover:opacity-100 focus-visible:opacity-100 active:cursor-grabbing pointer-coarse:opacity-100"
            >
              <GripVertical className="size-3.5" />
            </button>
            <Checkbox
              aria-label={subtask.title || 'Untitled subtask'}
              checked={subtask.done}
              onCheckedChange={() =>
                onChange(subtasks.map((each) => (each === subtask ? { ...each, done: !each.done } : each)))
              }
            />
            <span
              className={cx(
                'min-w-0 flex-1 py-1.5 text-small wrap-break-word',
                !subtask.title && 'text-muted-foreground italic',
                subtask.done && 'text-muted-foreground line-through decoration-faint',
              )}
            >
              {subtask.title || 'Untitled subtask'}
            </span>
            <button
              type="button"
              aria-label={`Remove ${subtask.title}`}
              onClick={() => onChange(subtasks.filter((each) => each !== subtask))}
              className="grid size-6 shrink-0 place-items-center rounded-menu text-muted-foreground opacity-0 focus-ring transition group-hover:opacity-100 hover:bg-fill-2 hover:text-danger-text focus-visible:opacity-100 pointer-coarse:opacity-100"
            >
              <X className="size-3.5" />
            </button>
          </div>
        ))}
      </div>
      <div className="-mx-1.5 flex h-8 items-center gap-2.5 rounded-control px-1.5 text-muted-foreground transition-colors focus-within:bg-fill-2 hover:bg-fill-2">
        <Plus aria-hidden className="size-4 shrink-0" />
        <input
          value={value}
          placeholder="Add a subtask"
          aria-label="Add a subtask"
          onChange={(event) => onValue(event.target.value)}
          onKeyDown={(event) => {
            // Enter that confirms a composed character, as in Japanese input, must not add a
            // half-typed title.
            if (event.key === 'Enter' && !isComposing(event)) add()
          }}
          className="h-full min-w-0 flex-1 bg-transparent text-small text-foreground outline-none"
        />
      </div>
    </PanelField>
  )
}
