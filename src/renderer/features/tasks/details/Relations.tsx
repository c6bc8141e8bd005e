/*
 * Renders read-only facts about a task: how many tasks block it, when it was created and, once it
 * is completed, when that happened. The blocked line is left out when the count is zero, and the
 * completion part when there is no date.
 */
import { Lock } from 'lucide-react'
import { counted } from '@/lib/counted'
import { formatDayDate } from '@/lib/dates'
import type { Task } from '../model'

/** The details of a task that can't be edited. */
export function Relations({ task }: { task: Task }) {
  const count = task.blockedBy.length
  return (
    <div className="border-t border-border pt-3 text-label text-muted-foreground">
      {count > 0 && (
        <p className="mb-1.5 flex items-center gap-1.5">
          <Lock className="size-3.5" />
          {`Blocked by ${counted(count, 'task')}`}
          <span className="rounded-pill bg-fill-3 px-1.5 text-tiny">soon</span>
        </p>
      )}
      <p>
        {`Created ${formatDayDate(task.createdAt)}`}
        {task.completedAt && ` · Completed ${formatDayDate(task.completedAt)}`}
      </p>
    </div>
  )
}
