import { clearStoredSession, restoreSession, writeStoredSession } from '@platform'

export interface Session {
  access: string | null
  refresh: string | null
}

let session: Session = { access: null, refresh: null }
/** Counts what was saved or cleared, so that a slow read of older tokens cannot undo it. */
let changes = 0

export const getAccessToken = (): string | null => session.access
export const getRefreshToken = (): string | null => session.refresh

/** Reads the stored tokens into memory; null, with memory as it was, when they hold no access token. */
export async function loadSession(): Promise<Session | null> {
  const before = changes
  const stored = (await restoreSession()) as Partial<Session> | null
  if (changes !== before) return session.access ? session : null
  if (!stored?.access) return null
  session = { access: stored.access, refresh: stored.refresh ?? null }
  return session
}

export async function saveSession(tokens: {
  access: string
  refresh?: string | null | undefined
}): Promise<void> {
  changes++
  session = { access: tokens.access, refresh: tokens.refresh ?? null }
  await writeStoredSession(JSON.stringify(session))
}

export async function clearSession(): Promise<void> {
  changes++
  session = { access: null, refresh: null }
  await clearStoredSession()
}
