import { asRecord } from '@/lib/asRecord'
import { findAccountId } from '@/lib/server/account'
import { typedWords } from '../merge/typedWords'
import { keepRefused } from './refused'
import { askAgain, finish, send, type Attempt } from './send'
import { holdUnread, unsentIn, VERSION, type UnsentChange } from './unsent'

const UNREADABLE = 'It was kept by another version of Nuvra, which this one cannot read.'

/**
 * Sends what an earlier page could not send to a list, and asks again about what it was refused. `read` answers nothing
 * for a change that it cannot read any more. `prepare` runs first, where there is anything to send.
 */
export async function resume(
  list: string,
  read: (change: unknown, id: string) => Attempt<unknown> | null,
  prepare?: () => Promise<unknown>,
): Promise<void> {
  if (unsentIn(list).length === 0) return
  const account = await findAccountId()
  // What has no author is given to nobody.
  const own = () => unsentIn(list).filter((change) => change.account === account)
  if (own().length === 0) return
  await prepare?.()
  for (const unsent of own()) {
    const { id, change, version } = unsent
    const attempt = change !== undefined && version === VERSION ? read(change, id) : null
    if (attempt) takeUp(attempt, unsent)
    else keepUnread(unsent)
  }
}

/** What was typed can still be copied. */
function keepUnread(unsent: UnsentChange) {
  const { id, list, change, name = 'A change', refusal = UNREADABLE } = unsent
  holdUnread(unsent)
  const { before, row, after = row } = asRecord(change)
  const text = typedWords(before, after).join('\n')
  keepRefused({ reason: refusal, kept: { id, list, describe: () => change, about: () => ({ name, text }) } })
}

function takeUp(attempt: Attempt<unknown>, { isTaken, refusal, isFinal = false }: UnsentChange) {
  if (isTaken) finish(attempt, 'resumed')
  else if (refusal === undefined) send(attempt, {}, 'resumed')
  else {
    attempt.wait?.(new Error(refusal))
    askAgain(attempt, { refusal, isFinal }, () => send(attempt, {}, 'retried'))
  }
}
