/*
 * Checks which actions focus mode permits, depending on its stored switch, its scopes and the
 * exempt pages. Each case fills the local storage first and then renders the hooks inside the
 * provider, which takes its state from there. Later tests change that state through the hooks, and
 * check which page counts as active while pages come and go.
 */
import { act, render, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import {
  FocusModeProvider,
  useAnnounceFocusPage,
  useCanConfigurePage,
  useCanCreate,
  useCanCustomise,
  useCanDrag,
  useCanEdit,
  useCanEditInline,
  useFocusMode,
} from './focusMode'

/** The permissions of the page on screen, one word for each. */
function useAllowed() {
  const mode = useFocusMode()
  const permissions = {
    customise: useCanCustomise(),
    edit: useCanEdit(),
    inline: useCanEditInline(),
    configure: useCanConfigurePage(),
    drag: useCanDrag(),
    create: useCanCreate(),
  }
  // The words keep the order of the object above, so `EVERYTHING` must list them in the same
  // order.
  const allowed = Object.entries(permissions).filter(([, yes]) => yes)
  return { mode, allowed: allowed.map(([what]) => what).join(' ') }
}

const EVERYTHING = 'customise edit inline configure drag create'
/**
 * A scope is something that focus mode blocks, so with all of them false it blocks customising
 * alone.
 */
const NO_SCOPES = {
  editing: false,
  inlineEditing: false,
  pageSettings: false,
  dragging: false,
  creating: false,
}

interface Case {
  on?: string
  /**
   * Raw text as it is stored, so that cases can also hold broken JSON or values of the wrong type.
   */
  scopes?: string
  exceptions?: string
  page?: string
  allowed: string
}

// Scopes that are left out or can't be read still block. `EVERYTHING.slice(10)` cuts off
// "customise " with its space, which leaves the five actions that have a scope.
it.each<[string, Case]>([
  ['off', { allowed: EVERYTHING }],
  ['on', { on: 'true', allowed: '' }],
  ['with another stored text than "true"', { on: 'yes', allowed: EVERYTHING }],
  ['without a scope', { on: 'true', scopes: JSON.stringify(NO_SCOPES), allowed: EVERYTHING.slice(10) }],
  ['with one scope left out', { on: 'true', scopes: '{"dragging":false}', allowed: 'drag' }],
  ['with a scope that is no boolean', { on: 'true', scopes: '{"editing":"true"}', allowed: 'edit' }],
  ['with scopes that cannot be read', { on: 'true', scopes: '{', allowed: '' }],
  ['on an exempt page', { on: 'true', exceptions: '["p"]', page: 'p', allowed: EVERYTHING }],
  ['on another page', { on: 'true', exceptions: '["p"]', page: 'q', allowed: '' }],
  ['with exceptions that are no list', { on: 'true', exceptions: '{"p":1}', page: 'p', allowed: '' }],
])('focus mode %s allows the right actions', (_, { on, scopes, exceptions, page, allowed }) => {
  const stored = {
    'nuvra:focus-mode': on,
    'nuvra:focus-scopes': scopes,
    'nuvra:focus-exceptions': exceptions,
  }
  // Absent values are skipped, since `setItem` would store them as the text "undefined".
  for (const [key, text] of Object.entries(stored)) if (text) localStorage.setItem(key, text)
  const { result } = renderHook(
    () => {
      useAnnounceFocusPage(page)
      return useAllowed()
    },
    { wrapper: FocusModeProvider },
  )
  expect(result.current.allowed).toBe(allowed)
})

it('focus mode is stored, and changes the permissions at once', () => {
  const { result } = renderHook(useAllowed, { wrapper: FocusModeProvider })
  act(() => result.current.mode.toggleFocusMode())
  act(() => result.current.mode.setScope('creating', false))
  act(() => result.current.mode.setException('p', true))
  // Repeated on purpose: the stored list must name the page once.
  act(() => result.current.mode.setException('p', true))
  // The exception for "p" has no effect here, because this component announces no page.
  expect(result.current.allowed).toBe('create')
  expect(document.documentElement.dataset['focus']).toBe('true')
  expect(localStorage.getItem('nuvra:focus-exceptions')).toBe('["p"]')

  // A second provider shares nothing with the first but the storage, so it stands for a restart of
  // the application.
  const restarted = renderHook(useAllowed, { wrapper: FocusModeProvider })
  expect(restarted.result.current.allowed).toBe('create')
})

it('the page that was shown last stays active when an earlier one unmounts', () => {
  function Frame({ id }: { id: string }) {
    useAnnounceFocusPage(id)
    // Shows the active page and not its own `id`, so the text tells what the provider holds.
    return <p>{useFocusMode().activePageId}</p>
  }
  const frames = (...ids: string[]) => (
    <FocusModeProvider>
      {ids.map((id) => (
        <Frame key={id} id={id} />
      ))}
    </FocusModeProvider>
  )
  const { container, rerender } = render(frames('a'))
  rerender(frames('a', 'b'))
  // The keys matter: they keep the frame of "b" mounted while that of "a" goes. Without them React
  // would reuse the first frame with another `id`, and the cleanup of an earlier page would not be
  // tested.
  rerender(frames('b'))
  expect(container).toHaveTextContent('b')
})
