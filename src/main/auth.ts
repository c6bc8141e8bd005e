import { createHash, randomBytes } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Shell } from '../shell/port.ts'
import type { Group } from './requests.ts'
import type { TokenFile } from './tokenFile.ts'

const PENDING_TTL_MS = 5 * 60 * 1000
const REQUEST_MS = 20_000
/** How long signing out waits for the server. */
const SIGN_OUT_MS = 1_000
/** The first and the longest delay before a locked key store is read again. */
const LOCKED_RETRY_MS = [5_000, 300_000] as const

interface PendingSignIn {
  verifier: string
  state: string
  expiresAt: number
}

export interface Auth {
  requests: Group<'auth'>
  /** Whether there is no session. False until the stored tokens have been read. */
  isSignedOut: () => boolean
  /** Handles a `nuvra:` address from the desktop: completes the sign-in attempt that it belongs to. */
  handleAuthCallback: (address: string) => Promise<void>
}

interface AuthOptions {
  tokens: TokenFile
  apiBase: string
  webAuthUrl: string
}

/** Signs the user in through the system browser. The web page never gets the password or the verifier. */
export function registerAuth(
  shell: Pick<Shell, 'emit' | 'openAddress'>,
  { tokens, apiBase, webAuthUrl }: AuthOptions,
): Auth {
  let pending: PendingSignIn | null = null
  let retry: NodeJS.Timeout | undefined
  let signedOut = false

  function beginPending() {
    const verifier = randomBytes(32).toString('base64url')
    const state = randomBytes(24).toString('base64url')
    pending = { verifier, state, expiresAt: Date.now() + PENDING_TTL_MS }
    return { state, challenge: createHash('sha256').update(verifier).digest('base64url') }
  }

  function livePending() {
    if (pending && pending.expiresAt < Date.now()) pending = null
    return pending
  }

  function beginSignIn(): true {
    const { state, challenge } = beginPending()
    const address = new URL(webAuthUrl)
    address.searchParams.set('state', state)
    address.searchParams.set('code_challenge', challenge)
    address.searchParams.set('code_challenge_method', 'S256')
    shell.openAddress(address.href, () => {
      // This also runs if the browser exits with an error later, when the attempt may be over.
      if (livePending()?.state === state) shell.emit('auth:not-opened', address.href)
    })
    return true
  }

  function fail(message: string) {
    shell.emit('auth:sign-in-failed', message)
    return false
  }

  async function exchange(code: string): Promise<boolean> {
    const attempt = livePending()
    if (!attempt) return fail('That sign-in attempt has expired. Press Sign in again.')
    try {
      const response = await post('/api/auth/desktop/token/', { code, code_verifier: attempt.verifier })
      if (!response.ok) return fail('That code is not valid. Start signing in again.')
      const { access, refresh = null, account } = (await response.json()) as Partial<Record<string, string>>
      if (!access) return fail('The server did not return a session.')
      if (!(await writeTokens(JSON.stringify({ access, refresh, account })))) {
        return fail('This system has no secure storage, so the session cannot be kept.')
      }
    } catch {
      return fail('Could not reach the server. Check your connection.')
    }
    pending = null
    shell.emit('auth:signed-in', undefined)
    return true
  }

  function post(path: string, body: object, headers: Record<string, string> = {}) {
    return fetch(new URL(path, apiBase), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...headers },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(REQUEST_MS),
    })
  }

  async function readTokens(delay: number = LOCKED_RETRY_MS[0]): Promise<string | null> {
    clearTimeout(retry)
    const stored = await tokens.readTokens()
    signedOut = stored === null
    if (stored === 'locked') {
      // At login, Nuvra may start before the key store is unlocked. The session is restored once it is.
      retry = setTimeout(() => {
        void readTokens(Math.min(delay * 2, LOCKED_RETRY_MS[1])).then(
          (text) => text !== null && shell.emit('auth:signed-in', undefined),
        )
      }, delay)
      retry.unref()
      return null
    }
    return stored && stored.text
  }

  function writeTokens(text: string) {
    clearTimeout(retry)
    signedOut = false
    return tokens.writeTokens(text)
  }

  async function clearTokens() {
    clearTimeout(retry)
    await tokens.clearTokens()
    signedOut = true
    // Every open web page must stop showing the user's data.
    shell.emit('auth:signed-out', undefined)
    return true as const
  }

  async function signOut(refresh: string): Promise<void> {
    try {
      const stored = await tokens.readTokens()
      const text = stored === 'locked' ? null : stored?.text
      const access = text ? (JSON.parse(text) as { access?: string }).access : undefined
      await post('/api/auth/logout/', { refresh }, access ? { Authorization: `Bearer ${access}` } : {})
    } catch {
      // The user is signed out on this machine even if the server cannot be reached.
    }
  }

  return {
    requests: {
      'auth:get': () => readTokens(),
      'auth:set': (text) => typeof text === 'string' && writeTokens(text),
      'auth:clear': () => clearTokens(),
      'auth:sign-in': () => beginSignIn(),
      'auth:cancel': () => {
        pending = null
        return true
      },
      'auth:submit-code': (code) =>
        typeof code === 'string' && code.trim() !== '' && exchange(code.trim().toUpperCase()),
      'auth:sign-out': async (refresh) => {
        if (typeof refresh === 'string' && refresh) await Promise.race([signOut(refresh), sleep(SIGN_OUT_MS)])
        pending = null
        return clearTokens()
      },
    },
    isSignedOut: () => signedOut,
    async handleAuthCallback(address) {
      if (!URL.canParse(address)) return
      const { protocol, searchParams } = new URL(address)
      const code = searchParams.get('code')
      const attempt = livePending()
      if (protocol !== 'nuvra:' || !attempt || !code || searchParams.get('state') !== attempt.state) return
      await exchange(code)
    },
  }
}
