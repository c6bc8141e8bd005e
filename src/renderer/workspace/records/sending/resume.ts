import { asRecord } from '@/lib/asRecord'
import { findAccountId } from '@/lib/server/account'
import { storageRestored } from '@/lib/storageCopy'
import type { FieldKinds } from '../fieldKinds'
import { typedWords } from '../merge/typedWords'
import { addRefused } from './refused'
import { offerRetry, finish, send, type Attempt } from './send'
import { addUnreadable, damagedEntries, isClosing, pendingIn, VERSION, type PendingChange } from './outbox'
import { takeOver } from './windows'

const UNREADABLE = 'It was kept by another version of Nuvra, which this one cannot read.'
const DAMAGED = 'It was kept on this device, but can no longer be read.'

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
  if (isClosing() || pendingIn(list).length === 0) return
  await storageRestored
  const account = await findAccountId()
  // A change that was stored without an account is never sent.
  const own = () => pendingIn(list).filter((change) => change.account === account)
  if (own().length === 0) return
  const taken = await takeOver(own())
  if (taken.size === 0) return
  await prepare?.()
  /** The changes that the user is asked about and can send again, with the reasons why they have failed. */
  const asked: { earlier: Attempt<unknown>; refusal: string }[] = []
  for (const pending of own()) {
    const { id, change, version } = pending
    if (!taken.has(id)) continue
    const attempt = change !== undefined && version === VERSION ? readSafely(() => read(change, id)) : null
    if (!attempt) {
      showUnreadable(pending, rows)
      continue
    }
    const target = attempt.entry?.target?.()
    const restoring = target ? asked.find(({ earlier }) => earlier.restores?.(target)) : undefined
    const mayDepend = asked.some(({ earlier }) => !target || earlier.entry?.target?.() === target)
    // There is nothing to ask about. But what the change causes on other pages may be missing, so it is sent again.
    if (!restoring && !mayDepend && attempt.isObsolete?.()) pending.refusal = undefined
    pending.refusal ??= restoring?.refusal
    if (pending.refusal !== undefined && !pending.isFinal)
      asked.push({ earlier: attempt, refusal: pending.refusal })
    resumeChange(attempt, pending)
  }
}

/** A change with a missing part must not keep its whole list from being read. */
function readSafely(read: () => Attempt<unknown> | null) {
  try {
    return read()
  } catch {
    return null
  }
}

/**
 * Reports the stored changes that are damaged. They stay in storage until the user discards them. Their text is shown
 * only to the account that has written it.
 */
export async function reportDamaged(): Promise<void> {
  if (damagedEntries().length === 0) return
  const account = await findAccountId()
  for (const [id, stored] of damagedEntries()) {
    const author = /"account":"([^"]*)"/.exec(stored)?.[1]
    if (author !== undefined && author !== account) continue
    const text = author === undefined ? '' : stored
    const entry = { id, list: '[]', serialize: () => null, summary: () => ({ name: 'A change', text }) }
    addRefused({ reason: DAMAGED, entry })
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
