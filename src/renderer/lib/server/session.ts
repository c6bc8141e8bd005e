import { clearStoredSession, restoreSession, writeStoredSession } from '@platform'

interface Session {
  access: string | null
  refresh: string | null
}

let session: Session = { access: null, refresh: null }
/**
 * The id of the account. It is kept when the tokens are cleared: editors save their text when the session ends, and
 * that text still belongs to this account.
 */
let account: string | undefined
/** Counts how often the tokens were saved or cleared, so that a slow read does not bring back older ones. */
let changes = 0

export const getAccessToken = (): string | null => session.access
export const getRefreshToken = (): string | null => session.refresh

/** The id of the signed-in account. It is stored with the tokens, so it is known before the server responds. */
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

/**
 * Starts reading the tokens now, so that they can be used before the first `loadSession`, which returns the same
 * result.
 */
export const loadSessionEarly = (): Promise<Session | null> => (early ??= read())

/** Reads the stored tokens into memory. If there is no access token, returns null and changes nothing. */
export async function loadSession(): Promise<Session | null> {
  if (!early) return read()
  const found = await early
  early = null
  // The server may have ended the session in the meantime.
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

/** Stores the id of the account with its tokens. It is known only after the account has been read from the server. */
export async function setAccountId(id: string): Promise<void> {
  if (id === account) return
  account = id
  if (session.access) await store()
}

/** Clears the tokens in memory, after another window has deleted the stored ones. */
export function forgetSession(): void {
  changes++
  session = { access: null, refresh: null }
}

export async function clearSession(): Promise<void> {
  forgetSession()
  await clearStoredSession()
}
