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
import { saveNow } from '../leaving'
import { clearSession, forgetSession, getAccessToken, getRefreshToken, loadSession } from './session'

type AuthStatus = 'checking' | 'signed-in' | 'signed-out'

export interface AuthValue {
  status: AuthStatus
  /** What went wrong with the last sign-in. */
  error: string | null
  /** A sign-in is under way in the browser. */
  waiting: boolean
  /** Where to sign in, when no browser has opened it. */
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

/** `leave` takes the workspace off the screen. Its editors hand over what was typed, so their rows go after them. */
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
  /** This window has shown somebody's workspace. */
  const isUsed = useRef(false)

  const recheck = async () => {
    const session = await loadSession().catch(() => null)
    const signedIn = Boolean(session)
    if (signedIn) isUsed.current = true
    // Whoever awaits this goes on with the new state already on screen.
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
      // It may be somebody else, and this window still knows much of what its last user did.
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
      // Nothing can be saved any more once the server has ended the session.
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
