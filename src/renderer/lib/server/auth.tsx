import {
  cancelSignIn,
  onNotOpened,
  onSignedIn,
  onSignedOut,
  onSignInFailed,
  signIn,
  signOutRemote,
  submitAuthCode,
} from '@platform'
import { useQueryClient, type QueryClient } from '@tanstack/react-query'
import { createContext, use, useEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { setUnauthenticatedHandler } from './api'
import { saveNow } from '../saveOnClose'
import { clearSession, forgetSession, getAccessToken, getRefreshToken, loadSession } from './session'

type AuthStatus = 'checking' | 'signed-in' | 'signed-out'

export interface AuthValue {
  status: AuthStatus
  /** The message of the last sign-in if it failed. */
  error: string | null
  /** Whether a sign-in is in progress in the browser. */
  waiting: boolean
  /** The address of the sign-in page, if no browser could be opened. */
  address: string | null
  signIn: () => Promise<void>
  cancelSignIn: () => Promise<void>
  /** Resolves to whether the code was accepted. */
  submitCode: (code: string) => Promise<boolean>
  signOut: () => Promise<void>
  /** Reads the stored tokens again; resolves to whether the user is signed in. */
  recheck: () => Promise<boolean>
}

export const AuthContext = createContext<AuthValue | null>(null)

const ignore = () => undefined

/**
 * `leave` unmounts the workspace. Its editors save their text then, for which they need their rows, so the cache is
 * cleared after it.
 */
function leaveWorkspace(queries: QueryClient, leave: () => void) {
  void saveNow()
  flushSync(leave)
  queries.clear()
}

export function AuthProvider({ children }: { children: ReactNode }) {
  const queries = useQueryClient()
  const [status, setStatus] = useState<AuthStatus>('checking')
  const [error, setError] = useState<string | null>(null)
  const [waiting, setWaiting] = useState(false)
  const [address, setAddress] = useState<string | null>(null)
  /** Whether this window has already shown a workspace. */
  const isUsed = useRef(false)

  const recheck = async () => {
    const session = await loadSession().catch(() => null)
    const signedIn = Boolean(session)
    if (signedIn) isUsed.current = true
    // Rendered synchronously, so that the new status is visible when this resolves.
    flushSync(() => setStatus(signedIn ? 'signed-in' : 'signed-out'))
    return signedIn
  }

  useEffect(() => {
    void recheck()
    const stopSignedIn = onSignedIn(() => {
      setError(null)
      setWaiting(false)
      if (!isUsed.current) {
        void recheck()
        return
      }
      // This may be another user, and the window still has much data of the last one in memory.
      leaveWorkspace(queries, () => setStatus('checking'))
      location.reload()
    })
    const stopFailed = onSignInFailed((message) => {
      setWaiting(false)
      setError(message || 'Sign-in did not complete.')
    })
    const stopNotOpened = onNotOpened(setAddress)
    const stopSignedOut = onSignedOut(() => {
      if (!getAccessToken()) return
      leaveWorkspace(queries, () => setStatus('signed-out'))
      forgetSession()
    })
    setUnauthenticatedHandler(() => leaveWorkspace(queries, () => setStatus('signed-out')))
    return () => {
      stopSignedIn()
      stopFailed()
      stopNotOpened()
      stopSignedOut()
      setUnauthenticatedHandler(null)
    }
  }, [queries])

  const value: AuthValue = {
    status,
    error,
    waiting,
    address,
    recheck,
    signIn: async () => {
      setError(null)
      setAddress(null)
      setWaiting(true)
      await signIn()
    },
    cancelSignIn: async () => {
      await cancelSignIn()
      setWaiting(false)
      setError(null)
    },
    submitCode: (code) => {
      setError(null)
      return submitAuthCode(code)
    },
    signOut: async () => {
      // After the session has ended, nothing can be saved.
      await saveNow()
      await signOutRemote(getRefreshToken()).catch(ignore)
      await clearSession().catch(ignore)
      leaveWorkspace(queries, () => setStatus('signed-out'))
      setWaiting(false)
      setError(null)
    },
  }
  return <AuthContext value={value}>{children}</AuthContext>
}

export function useAuth(): AuthValue {
  const value = use(AuthContext)
  if (!value) throw new Error('useAuth must be used inside AuthProvider')
  return value
}
