import { asRecord } from '@/lib/asRecord'
import { findAccountId } from '@/lib/server/account'
import type { FieldKinds } from '../fieldKinds'
import { typedWords } from '../merge/typedWords'
import { addRefused } from './refused'
import { offerRetry, finish, send, type Attempt } from './send'
import { addUnreadable, pendingIn, VERSION, type PendingChange } from './outbox'

const UNREADABLE = 'It was kept by another version of Nuvra, which this one cannot read.'

interface ResumeOptions {
  /** Called before the changes are sent, if there are any. */
  prepare?: () => Promise<unknown>
  /** Only for changes to rows: an empty row, and the kinds of its fields. */
  blank?: object
  written?: FieldKinds
}

/**
 * Sends the changes to a list that an earlier window could not send, and asks the user again about those that had
 * failed. `read` returns null for a change that it cannot read.
 */
export async function resume(
  list: string,
  read: (change: unknown, id: string) => Attempt<unknown> | null,
  { prepare, ...rows }: ResumeOptions = {},
): Promise<void> {
  if (pendingIn(list).length === 0) return
  const account = await findAccountId()
  // A change that was stored without an account is never sent.
  const own = () => pendingIn(list).filter((change) => change.account === account)
  if (own().length === 0) return
  await prepare?.()
  for (const pending of own()) {
    const { id, change, version } = pending
    const attempt = change !== undefined && version === VERSION ? read(change, id) : null
    if (attempt) resumeChange(attempt, pending)
    else showUnreadable(pending, rows)
  }
}

/**
 * Shows a change that cannot be read, so that the user can copy its text. Fields that this version does not know count
 * as typed text.
 */
function showUnreadable(pending: PendingChange, { blank = {}, written = {} }: ResumeOptions) {
  const { id, list, change, name = 'A change', refusal = UNREADABLE } = pending
  addUnreadable(pending)
  const { before, row, after = row } = asRecord(change)
  const names = [after].flat().flatMap((part) => Object.keys(asRecord(part)))
  const unknown = names.filter((name) => !(name in blank)).map((name) => [name, 'words'] as const)
  const text = typedWords(before, after, { ...Object.fromEntries(unknown), ...written }).join('\n')
  addRefused({
    reason: refusal,
    entry: { id, list, serialize: () => change, summary: () => ({ name, text }) },
  })
}

function resumeChange(attempt: Attempt<unknown>, { isTaken, refusal, isFinal = false }: PendingChange) {
  if (isTaken) finish(attempt, 'resumed')
  else if (refusal === undefined) send(attempt, {}, 'resumed')
  else {
    attempt.showRefused?.(new Error(refusal))
    offerRetry(attempt, { refusal, isFinal }, () => send(attempt, {}, 'retried'))
  }
}
