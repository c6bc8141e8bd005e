export type Status = 'todo' | 'in_progress' | 'done'

interface StatusMeta {
  id: Status
  label: string
  color: string
  rank: number
}

const TODO: StatusMeta = { id: 'todo', label: 'Not started', color: 'grey', rank: 0 }
const IN_PROGRESS: StatusMeta = { id: 'in_progress', label: 'In progress', color: 'mint', rank: 1 }

/** How far something is that has an end. */
export const STATUSES: readonly StatusMeta[] = [
  TODO,
  IN_PROGRESS,
  { id: 'done', label: 'Done', color: 'green', rank: 2 },
]

/** Rows of older versions may still say "in_review". */
export function statusMeta(id: unknown): StatusMeta {
  if (id === 'in_review') return IN_PROGRESS
  return STATUSES.find((status) => status.id === id) ?? TODO
}
/** Whatever is stored or chosen, as a status. */
export const canonicalStatus = (id: unknown): Status => statusMeta(id).id
