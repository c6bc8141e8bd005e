/*
 * Tells the table how the subtasks of a task are read, changed and newly created as lines.
 */
import type { RowLines } from '@/components/table/rows/rowLines'
import { emptySubtask, type Subtask, type Task } from '../model'

export const subtaskLines: RowLines<Task, Subtask> = {
  noun: 'subtask',
  height: 40,
  read: (task) => task.subtasks,
  write: (subtasks) => ({ subtasks }),
  createLine: emptySubtask,
  canRename: true,
}
