import { daysUntil } from '@/lib/dates'
import { isDone, isOverdue, priorityMeta, type Task } from '@/features/tasks/model'

/** The groups: overdue, due today, due later, without a due date, done. */
function rankOf(task: Task, today: string): number {
  if (isDone(task)) return 4
  if (isOverdue(task, today)) return 0
  if (!task.dueDate) return 3
  return daysUntil(task.dueDate, today) === 0 ? 1 : 2
}

/** Sorts the most urgent task first. Within a group the due date decides, or the priority if there is none. */
export function rankTasks(tasks: readonly Task[], today: string): Task[] {
  return tasks
    .map((task) => ({ task, rank: rankOf(task, today), day: task.dueDate ?? '~' }))
    .sort((a, b) => {
      if (a.rank !== b.rank) return a.rank - b.rank
      if (a.day !== b.day) return a.day < b.day ? -1 : 1
      return a.task.dueDate ? 0 : priorityMeta(a.task.priority).rank - priorityMeta(b.task.priority).rank
    })
    .map(({ task }) => task)
}
