/*
 * Runs the real AuthProvider, session store and API client against a faked host, and checks which
 * screen shows and what stays in memory as a session begins or ends. `fakeHost` must run before
 * `open`, because the provider reads the tokens and subscribes to the host's events as soon as it
 * mounts. A test then clicks like a user or fires a host event through `handlers`. The tokens live
 * in a module variable that outlasts the rendered tree, so they are cleared after each test.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useEffect } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AuthScreen } from '@/app/signin/AuthScreen'
import { api } from './api'
import { AuthProvider, useAuth } from './auth'
import { accountId, clearSession, getAccessToken } from './session'

/** A fake for the host's part in signing in. */
function fakeHost(stored: string | null) {
  // Holds one handler per event, so a second subscription would replace the first. After an
  // unsubscribe the entry is gone, and a test's `?.()` call does nothing.
  const handlers: {
    signedIn?: () => void
    signedOut?: () => void
    notOpened?: (address: string) => void
    failed?: (message: string) => void
  } = {}
  // `get` reads `stored` when it is called, so a test can change the tokens after rendering.
  // `signIn` resolves without signing anybody in: the test has to set `stored` and fire `signedIn`
  // itself.
  const host = {
    stored,
    get: vi.fn(() => Promise.resolve(host.stored)),
    set: vi.fn((json: string) => {
      host.stored = json
      return Promise.resolve(true)
    }),
    clear: vi.fn(() => {
      host.stored = null
      return Promise.resolve(true as const)
    }),
    signIn: vi.fn(() => Promise.resolve(true as const)),
    cancel: vi.fn(() => Promise.resolve(true as const)),
    submitCode: vi.fn<(code: string) => Promise<boolean>>(() => Promise.resolve(false)),
    signOut: vi.fn<(refresh?: string | null) => Promise<true>>(() => Promise.resolve(true)),
    onSignedIn: (handler: () => void) => {
      handlers.signedIn = handler
      return () => delete handlers.signedIn
    },
    onNotOpened: (handler: (address: string) => void) => {
      handlers.notOpened = handler
      return () => delete handlers.notOpened
    },
    onSignedOut: (handler: () => void) => {
      handlers.signedOut = handler
      return () => delete handlers.signedOut
    },
    onSignInFailed: (handler: (message: string) => void) => {
      handlers.failed = handler
      return () => delete handlers.failed
    },
  }
  vi.stubGlobal('nuvra', { auth: host, platform: 'linux' })
  return { host, handlers }
}

const TOKENS = JSON.stringify({ access: 'a', refresh: 'r', account: 'ada' })
let queries: QueryClient

/**
 * Shared by the tests of this file, so they look only at its last call.
 */
const onUnmount = vi.fn()

/** Like a real editor, it saves its text when it unmounts. For that it needs the account and the rows. */
function Editor() {
  // The values are read in the cleanup, not when the effect is set up, so they show what is still
  // available at the moment of unmounting.
  useEffect(() => () => void onUnmount(accountId(), queries.getQueryData(['rows'])), [])
  return null
}

function Screen() {
  const { status, signOut } = useAuth()
  if (status === 'signed-out') return <AuthScreen />
  return (
    <>
      <button onClick={() => void signOut()}>{status}</button>
      {status === 'signed-in' && <Editor />}
    </>
  )
}

const open = () =>
  render(
    <QueryClientProvider client={queries}>
      <AuthProvider>
        <Screen />
      </AuthProvider>
    </QueryClientProvider>,
  )

beforeEach(() => {
  queries = new QueryClient()
})
// This keeps the account id in memory. Returning the promise makes Vitest wait for the clearing
// before the next test.
afterEach(() => clearSession())

it('opens with stored tokens, and signing out deletes the tokens and all data in memory', async () => {
  const { host } = fakeHost(TOKENS)
  open()
  expect(screen.getByText('checking')).toBeVisible()
  const button = await screen.findByText('signed-in')
  queries.setQueryData(['rows'], [1])
  await userEvent.click(button)
  expect(await screen.findByRole('button', { name: 'Sign in' })).toBeVisible()
  expect(host.signOut).toHaveBeenCalledWith('r')
  // The fake's `signOut` leaves `stored` alone. Only its `clear` sets it to null, so this also
  // proves that the stored tokens were deleted separately.
  expect([host.stored, getAccessToken(), queries.getQueryData(['rows'])]).toEqual([null, null, undefined])
})

it('signs out even if the host fails', async () => {
  const { host } = fakeHost(TOKENS)
  host.signOut.mockRejectedValue(new Error('no answer'))
  open()
  await userEvent.click(await screen.findByText('signed-in'))
  expect(await screen.findByRole('button', { name: 'Sign in' })).toBeVisible()
})

it('waits for the response to the last change before it ends the session', async () => {
  const { host } = fakeHost(TOKENS)
  let answer: (response: Response) => void = () => undefined
  // The request stays open until the test calls `answer`, which the executor replaces with the
  // real resolve function.
  vi.stubGlobal('fetch', () => new Promise((resolve) => (answer = resolve)))
  open()
  const button = await screen.findByText('signed-in')
  // The change must be under way before the click, otherwise signing out would have nothing to
  // wait for.
  const change = api.patch('/api/tasks/1/', { title: 'Call Ada' })
  await userEvent.click(button)
  expect(host.signOut).not.toHaveBeenCalled()
  answer(new Response('{}'))
  await change
  // `whenWritesFinish` yields to a timer after the last response, so the host may be called a
  // little later than `change` resolves.
  await waitFor(() => expect(host.signOut).toHaveBeenCalledOnce())
})

it('reloads when somebody signs in after the window has already been used', async () => {
  const { handlers } = fakeHost(TOKENS)
  // Mocked so that the test document stays and the state just before the reload can be checked.
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  open()
  await screen.findByText('signed-in')
  queries.setQueryData(['rows'], [1])
  act(() => handlers.signedIn?.())
  expect(screen.getByText('checking')).toBeVisible()
  expect(queries.getQueryData(['rows'])).toBeUndefined()
  expect(reload).toHaveBeenCalledOnce()
  // This path does not clear the tokens in memory. Only the rows and the workspace are dropped
  // before the reload.
  expect(getAccessToken()).toBe('a')
})

it('closes the workspace at once when another window signs out', async () => {
  const { host, handlers } = fakeHost(TOKENS)
  open()
  await screen.findByText('signed-in')
  queries.setQueryData(['rows'], [1])
  act(() => handlers.signedOut?.())
  expect(await screen.findByRole('button', { name: 'Sign in' })).toBeVisible()
  // The rows are still there because the workspace unmounts synchronously before the cache is
  // cleared, and the account id because `forgetSession` resets only the tokens.
  expect(onUnmount.mock.lastCall).toEqual(['ada', [1]])
  expect([getAccessToken(), queries.getQueryData(['rows'])]).toEqual([null, undefined])
  // The other window has already deleted the stored tokens, so only the copy in memory is dropped.
  expect(host.clear).not.toHaveBeenCalled()
})

// The second and third values are valid JSON without an access token: an object that has only
// `refresh`, and a number. An error while reading counts as no session too, because `recheck`
// catches it.
it.each(['not json', '{"refresh":"r"}', '5'])(
  'shows the sign-in screen if the stored tokens are %s',
  async (stored) => {
    fakeHost(stored)
    open()
    expect(await screen.findByRole('button', { name: 'Sign in' })).toBeVisible()
  },
)

it('shows the progress of a sign-in in the browser', async () => {
  const { host, handlers } = fakeHost(null)
  open()
  await userEvent.click(await screen.findByRole('button', { name: 'Sign in' }))
  expect(host.signIn).toHaveBeenCalledOnce()
  await userEvent.click(screen.getByRole('button', { name: 'Open it again' }))
  expect(host.signIn).toHaveBeenCalledTimes(2)

  expect(screen.getByRole('status')).toHaveTextContent("We've opened your browser")
  act(() => handlers.notOpened?.('http://127.0.0.1/auth.html?state=s'))
  expect(screen.getByRole('status')).toHaveTextContent('The sign-in page didn’t open.')
  await userEvent.click(screen.getByRole('button', { name: 'Copy' }))
  expect(await navigator.clipboard.readText()).toBe('http://127.0.0.1/auth.html?state=s')
  // Starting again resets the address to null, so the message about the unopened page gives way to
  // the first one.
  await userEvent.click(screen.getByRole('button', { name: 'Open it again' }))
  expect(screen.getByRole('status')).toHaveTextContent("We've opened your browser")

  // An empty message from the host is replaced by the default text, so the alert is not blank.
  act(() => handlers.failed?.(''))
  expect(screen.getByRole('alert')).toHaveTextContent('Sign-in did not complete.')
  await userEvent.click(screen.getByRole('button', { name: 'Sign in' }))
  expect(screen.queryByRole('alert')).toBeNull()

  // The tokens must be in place before the event, which makes the provider read them. No session
  // was loaded in this window yet, so it does not reload.
  host.stored = TOKENS
  act(() => handlers.signedIn?.())
  expect(await screen.findByText('signed-in')).toBeVisible()
})

it('submits a corrected code once, in capitals, and empties the field if it is refused', async () => {
  const { host } = fakeHost(null)
  let settle: (accepted: boolean) => void = () => undefined
  host.submitCode.mockImplementation(() => new Promise((resolve) => (settle = resolve)))
  open()
  const field = await screen.findByLabelText(/Paste the code/)
  expect(screen.getByRole('button', { name: 'Continue' })).toBeDisabled()
  await userEvent.type(field, 'ad1234')
  // Typing starts after the first character, so "bc" turns "ad1234" into "abcd1234". The second
  // Enter arrives while the first submission is still pending and must not send the code again.
  await userEvent.type(field, 'bc{Enter}{Enter}', { initialSelectionStart: 1 })
  expect(host.submitCode.mock.calls).toEqual([['ABCD1234']])
  expect(screen.getByRole('button', { name: 'Checking…' })).toBeDisabled()
  act(() => settle(false))
  await waitFor(() => expect(field).toHaveValue(''))
})

it('returns to the sign-in screen when the server no longer renews the session', async () => {
  fakeHost(TOKENS)
  // The renewal gets a 401 as well, which counts as refused and ends the session. Each call needs
  // a new Response, because a body can be read only once.
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('{}', { status: 401 })))
  open()
  await screen.findByText('signed-in')
  queries.setQueryData(['rows'], [1])
  // The request still rejects with the original 401 after the session has ended, so the error is
  // swallowed here.
  await act(() => api.get('/api/spaces/').catch(() => null))
  expect(await screen.findByRole('button', { name: 'Sign in' })).toBeVisible()
  expect(onUnmount.mock.lastCall).toEqual(['ada', [1]])
  expect(queries.getQueryData(['rows'])).toBeUndefined()
})
