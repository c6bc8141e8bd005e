import { clearStoredSession, restoreSession, writeStoredSession } from '@platform'

interface Session {
  access: string | null
  refresh: string | null
}

let session: Session = { access: null, refresh: null }
/** It outlives the tokens: what an editor hands over as the session ends is still its author's. */
let account: string | undefined
/** Counts what was saved or cleared, so that a slow read of older tokens cannot undo it. */
let changes = 0

export const getAccessToken = (): string | null => session.access
export const getRefreshToken = (): string | null => session.refresh

/** Whose changes are being made. Kept beside the tokens, it is known before the server answers anything. */
export const accountId = (): string | undefined => account

async function read(): Promise<Session | null> {
  const before = changes
  const stored = (await restoreSession()) as (Partial<Session> & { account?: string }) | null
  if (changes !== before) return session.access ? session : null
  if (!stored?.access) return null
  session = { access: stored.access, refresh: stored.refresh ?? null }
  account = stored.account
  return session
}

const store = () => writeStoredSession(JSON.stringify({ ...session, account }))

let early: Promise<Session | null> | null = null

/** Has the first `loadSession` answer what is read from now on, so that others can use the tokens before it. */
export const loadSessionEarly = (): Promise<Session | null> => (early ??= read())

/** Reads the stored tokens into memory; null, with memory as it was, when they hold no access token. */
export async function loadSession(): Promise<Session | null> {
  if (!early) return read()
  const found = await early
  early = null
  // The server may have ended it in the meantime.
  return found && session.access ? session : null
}

export async function saveSession(tokens: {
  access: string
  refresh?: string | null | undefined
}): Promise<void> {
  changes++
  session = { access: tokens.access, refresh: tokens.refresh ?? null }
  await store()
}

/** Notes whose tokens these are, which the server says only when it is asked. */
export async function nameAccount(id: string): Promise<void> {
  if (id === account) return
  account = id
  if (session.access) await store()
}

/** Another window has cleared what is stored. */
export function forgetSession(): void {
  changes++
  session = { access: null, refresh: null }
}

export async function clearSession(): Promise<void> {
  forgetSession()
  await clearStoredSession()
}
