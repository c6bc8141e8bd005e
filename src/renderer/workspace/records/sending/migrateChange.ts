import type { PendingChange } from './outbox'

/** The first format of stored changes. It has no `kind`: the fields that are present tell what the change is. */
interface FirstForm {
  before: { id: string } | null
  after: { id: string } | null
  rows?: object
  amount?: number
  toPageId?: string
  first?: object
}

function changeOf({ before, after, rows, amount, toPageId, first }: FirstForm): object | undefined {
  if (rows) return { kind: 'list', ...rows }
  if (toPageId !== undefined) return { kind: 'move', row: before, copy: after, toPageId }
  if (amount !== undefined) return { kind: 'add', id: after?.id, amount }
  if (before && after) return { kind: 'edit', id: after.id, before, after }
  if (before) return { kind: 'remove', id: before.id, before }
  return after ? { kind: 'create', row: after, first } : undefined
}

type UndatedChange = Omit<PendingChange, 'at'>

/** Converts a change that was stored before changes had a version. */
export function migrateChange(
  stored: UndatedChange | (Omit<UndatedChange, 'version'> & FirstForm),
): UndatedChange {
  if ('version' in stored) return stored
  const { id, list, account, isTaken, refusal } = stored
  return { id, list, account, isTaken, refusal, version: 1, change: changeOf(stored) }
}
