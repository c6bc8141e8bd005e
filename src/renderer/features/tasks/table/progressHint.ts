import { isDone, progressIsAuto, tracksFocus, type Task } from '../model'

/** Explains where the progress of a task comes from, and how to reset a value that was set by hand. */
export function progressHint(task: Task): string | undefined {
  const hasSubtasks = task.subtasks.length > 0
  if (!progressIsAuto(task))
    return hasSubtasks
      ? 'Set by hand — overrides the subtasks. Type 0 to go back to automatic'
      : 'Set by hand — type 0 to go back to automatic'
  if (hasSubtasks) return 'From subtasks'
  if (tracksFocus(task)) return 'From logged focus time'
  return isDone(task) ? 'Done' : undefined
}
