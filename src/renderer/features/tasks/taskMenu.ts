/*
 * Builds the menu of a task row. The row's own two entries, for done and for focus, show the
 * opposite of the task's current state and sit between the shared entries in `items`.
 */
import { Check, Undo2 } from 'lucide-react'
import type { RowMenu } from '@/components/page/rows/rowMenu'
import { FocusIcon } from '@/workspace/pageGlyphs'
import { isDone, type Task } from './model'
import type { TaskContext } from './table/columns'

export const taskMenu: RowMenu<Task, TaskContext> = (task, { locked, patch, onToggleDone }, items) => {
  // A locked row can still be opened, but gets no entry that changes it.
  if (locked) return [items.open]
  const done = isDone(task)
  const { needsFocus } = task
  return [
    items.open,
    {
      id: 'done',
      label: done ? 'Mark not done' : 'Mark done',
      icon: done ? Undo2 : Check,
      onSelect: () => onToggleDone(task),
    },
    {
      id: 'focus',
      label: needsFocus ? 'Remove from Focus' : 'Needs focus',
      icon: FocusIcon,
      onSelect: () => patch(task.id, { needsFocus: !needsFocus }),
    },
    items.rename,
    items.addLine,
    items.duplicate,
    items.move,
    items.remove,
  ]
}
