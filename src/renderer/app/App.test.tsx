import { QueryClientProvider } from '@tanstack/react-query'
import { render, screen, waitFor } from '@testing-library/react'
import { HashRouter } from 'react-router'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { AuthProvider } from '@/lib/server/auth'
import { queryClient } from '@/lib/queryClient'
import { clearSession } from '@/lib/server/session'
import { FocusModeProvider } from '@/workspace/focusMode'
import { aPage, aSpace } from '../../../test/renderer/render'
import { App } from './App'
import { PAGE_TYPES } from '@/workspace/pageTypes'
import { pageComponent } from './features'

const space = aSpace('s', 'Personal', [
  aPage('1', 'trips', { name: 'Journeys' }),
  aPage('2', 'holograms', { name: 'From the future' }),
  aPage('3', 'notes'),
])

function open(path: string, signedIn = true) {
  location.hash = path
  const nothing = () => () => undefined
  vi.stubGlobal('nuvra', {
    platform: 'linux',
    auth: {
      get: () => Promise.resolve(signedIn ? '{"access":"a","refresh":"r"}' : null),
      clear: () => Promise.resolve(true),
      onSignedIn: nothing,
      onSignInFailed: nothing,
      onSignedOut: nothing,
      onNotOpened: nothing,
    },
    reminders: { set: () => Promise.resolve(0), onFired: nothing },
    system: { setLaunchAtLogin: () => Promise.resolve(false), setBackground: () => Promise.resolve(false) },
  })
  vi.stubGlobal('fetch', () => Promise.resolve(new Response(JSON.stringify([space]))))
  render(
    <FocusModeProvider>
      <QueryClientProvider client={queryClient}>
        <AuthProvider>
          <HashRouter useTransitions={false}>
            <App />
          </HashRouter>
        </AuthProvider>
      </QueryClientProvider>
    </FocusModeProvider>,
  )
}

// Loading the code of a page can take longer than a test waits.
beforeAll(async () => {
  await pageComponent('page', 'trips')?.load()
})
afterEach(() => clearSession())

it('shows a signed-out user only the sign-in screen', async () => {
  open('/p/1', false)
  expect(await screen.findByRole('button', { name: 'Sign in' })).toBeVisible()
  expect(screen.queryByRole('tab')).toBeNull()
})

it.each([
  ['/p/1', '/p/1', 'Journeys'],
  ['/p/1/table', '/p/1', 'Journeys'],
  ['/p/1/n/5', '/p/1', 'Journeys'],
  ['/p/2', '/p/2', 'This page needs a newer Nuvra'],
  ['/p/gone', '/', 'Home'],
  ['/settings', '/', 'Home'],
  ['/nowhere', '/nowhere', 'We couldn’t find that page'],
  ['/quick-capture', '/quick-capture', 'Quick capture'],
])('%s leads to %s and shows "%s"', async (path, address, heading) => {
  open(path)
  expect(await screen.findByRole('heading', { level: 1, name: heading })).toBeVisible()
  await waitFor(() => expect(location.hash).toBe(`#${address}`))
})

it('shows no empty page first when it starts on a note', async () => {
  open('/p/3/n/5')
  const main = await screen.findByRole('main')
  expect(main.firstElementChild).not.toBeEmptyDOMElement()
})

it('starts at home, without showing another page first, when the open page was deleted', async () => {
  open('/p/gone')
  await screen.findByRole('main')
  expect(screen.queryByRole('tab', { name: 'Untitled' })).toBeNull()
})

it('fetches the code of every page before it is opened', async () => {
  const loads = PAGE_TYPES.flatMap(({ id }) => {
    const page = pageComponent('page', id)
    return page ? vi.spyOn(page, 'load').mockResolvedValue(undefined) : []
  })
  open('/')
  await waitFor(() => expect(loads.filter((load) => load.mock.calls.length === 0)).toEqual([]))
})
