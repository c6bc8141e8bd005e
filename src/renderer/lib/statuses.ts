export type Status = 'todo' | 'in_progress' | 'done'

interface StatusMeta {
  id: Status
  label: string
  color: string
  rank: number
}

const TODO: StatusMeta = { id: 'todo', label: 'Not started', color: 'grey', rank: 0 }
const IN_PROGRESS: StatusMeta = { id: 'in_progress', label: 'In progress', color: 'mint', rank: 1 }

/** The statuses of tasks and goals. */
export const STATUSES: readonly StatusMeta[] = [
  TODO,
  IN_PROGRESS,
  { id: 'done', label: 'Done', color: 'green', rank: 2 },
]

/** Rows of older versions may still have "in_review". */
export function statusMeta(id: unknown): StatusMeta {
  if (id === 'in_review') return IN_PROGRESS
  return STATUSES.find((status) => status.id === id) ?? TODO
}
/** Returns a valid status for any stored value. */
export const canonicalStatus = (id: unknown): Status => statusMeta(id).id
