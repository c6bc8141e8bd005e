/*
 * Renders the tip host in a test workspace, drives it with clicks, keys, tours and resets, and
 * reads the result from the tip's heading and counter or from the stored set of closed places.
 * Tours and resets reach the host through window events that run its handlers at once, so those
 * calls are wrapped in act while it is mounted. The mapping from address to place is tested alone,
 * without rendering.
 */
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { HelpDialog } from '@/app/help/HelpDialog'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { readSeen, resetTips, startTour, writeSeen } from './seenTips'
import { TipHost } from './TipHost'
import { placeOf, TIPS } from './tips'

/**
 * Two spaces have a tasks page, so the help dialog test can tell that the first one, 2, is opened
 * and not 3. No page has the type goals or trips: a tour of goals must work without one.
 */
const spaces = [
  aSpace('s1', 'Home', [aPage('1', 'notes'), aPage('2', 'tasks')]),
  aSpace('s2', 'Work', [aPage('3', 'tasks')]),
]
const button = (name: string) => screen.queryByRole('button', { name })
const press = async ({ user }: ReturnType<typeof renderInWorkspace>, ...names: string[]) => {
  // Looks up each button only after the previous click has finished, because a repeated name such
  // as Next must be found in the step that is then shown.
  for (const name of names) await user.click(screen.getByRole('button', { name }))
}
/** Returns the heading and the counter of the tip. */
const visibleTip = () => {
  // Without a heading this is undefined, which the tests take as "no tip". With a heading, a
  // counter of two single digits must exist too, or getByText throws.
  const title = screen.queryByRole('heading')?.textContent
  return title && `${title}, ${screen.getByText(/^\d of \d$/).textContent}`
}

test('shows the welcome first and then the tips of the place, once per account', async () => {
  const rendered = renderInWorkspace(<TipHost />, { spaces, path: '/p/2' })
  expect(visibleTip()).toBe('Welcome to Nuvra, 1 of 4')
  await press(rendered, 'Next')
  expect(button('Turn off tips')).not.toBeInTheDocument()
  await press(rendered, 'Back')
  expect(button('Turn off tips')).toBeInTheDocument()
  // Back has returned to step 1, so three clicks on Next lead to step 4 of 4, where the button is
  // called Done.
  await press(rendered, 'Next', 'Next', 'Next', 'Done')
  expect(visibleTip()).toBe('Tasks, 1 of 3')
  await press(rendered, 'Close tip')
  expect(visibleTip()).toBeUndefined()
  // The tasks tip was closed at step 1 of 3 and still counts as seen. The order is that of
  // closing, since a set keeps it and is stored as an array.
  expect([...readSeen('u1')]).toEqual(['home', 'tasks'])
  expect([...readSeen('u2')]).toEqual([])
})

test('shows tips that are turned off only for a tour or after a reset', async () => {
  const rendered = renderInWorkspace(<TipHost />, { spaces })
  await press(rendered, 'Turn off tips')
  // Turning tips off is stored as having seen every place, so there is no separate setting for it.
  expect(readSeen('u1')).toEqual(new Set(TIPS.keys()))
  act(() => startTour('goals'))
  expect(visibleTip()).toBe('Goals, 1 of 4')
  expect(button('Turn off tips')).not.toBeInTheDocument()
  await press(rendered, 'Close tip')
  expect(visibleTip()).toBeUndefined()
  act(() => resetTips('u1'))
  expect(visibleTip()).toBe('Welcome to Nuvra, 1 of 4')
  // Goes on to step 3 without closing the welcome. The second reset must therefore also return to
  // step 1, not just empty the stored set.
  await press(rendered, 'Next', 'Next')
  act(() => resetTips('u1'))
  expect(visibleTip()).toBe('Welcome to Nuvra, 1 of 4')
})

test('shows a tour that was started before the tips were loaded', () => {
  // Nobody listens to the event yet. The place waits in a variable of the module until the host
  // subscribes, and then comes before the welcome that a new user would see.
  startTour('goals')
  renderInWorkspace(<TipHost />, { spaces })
  expect(visibleTip()).toBe('Goals, 1 of 4')
})

test('Escape is handled by text fields and dialogs first, then by the tip, then by the page', async () => {
  // Notes whether the event was already handled at the moment it reached the window. The value is
  // returned at once, so the mock keeps it in its results.
  const onPage = vi.fn((event: KeyboardEvent) => event.defaultPrevented)
  window.addEventListener('keydown', onPage)
  const { user } = renderInWorkspace(
    <>
      <TipHost />
      <input onKeyDown={({ key, currentTarget }) => key === 'Escape' && currentTarget.blur()} />
      <input aria-label="plain" />
      <div role="dialog" data-state="open" />
    </>,
  )
  const dialog = screen.getByRole('dialog')
  // The empty name picks the first input, which has no label; the other one is called plain.
  await user.click(screen.getByRole('textbox', { name: '' }))
  // The dialog is a plain div whose state never changes by itself, so the test sets the attribute
  // to say who should get the next Escape.
  dialog.dataset['state'] = 'closed'
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('heading'))
  dialog.dataset['state'] = 'open'
  await user.keyboard('{Escape}')
  expect(visibleTip()).toBe('Welcome to Nuvra, 1 of 4')
  dialog.dataset['state'] = 'closed'
  // The first Escape closes the tip and is marked as handled; the second finds no tip and is left
  // to the page.
  await user.keyboard('{Escape}{Escape}')
  expect(visibleTip()).toBeUndefined()
  // The welcome counts as seen now, so only a tour brings it back.
  act(() => startTour('home'))
  screen.getByRole('textbox', { name: 'plain' }).focus()
  await user.keyboard('{Escape}')
  expect(visibleTip()).toBeUndefined()
  // In order: the text field blurs, the dialog is open, the tip closes, no tip is left, and the
  // tip closes although a field without its own handling of Escape has the focus.
  expect(onPage.mock.results.map(({ value }) => value as boolean)).toEqual([false, false, true, false, true])
  window.removeEventListener('keydown', onPage)
})

test('on a phone, the welcome describes the navigation of phones', async () => {
  // Every media query matches, whatever it asks.
  vi.stubGlobal('matchMedia', () => ({
    matches: true,
    addEventListener: vi.fn(),
    removeEventListener: vi.fn(),
  }))
  const rendered = renderInWorkspace(<TipHost />, { spaces })
  expect(visibleTip()).toBe('Welcome to Nuvra, 1 of 3')
  await press(rendered, 'Next')
  expect(screen.getByText(/Tap here to see them/)).toBeVisible()
})

test.each([
  ['/', 'home'],
  ['/quick-capture/new', 'quick-capture'],
  ['/p/1/n/n1', 'notes'],
  ['/p/9', undefined],
  ['/elsewhere', undefined],
])('the place of the address %s is %s', (path, place) => {
  // Only page 1 exists, so /p/9 has the right form but leads to no place, while /p/1/n/n1 leads to
  // notes, whatever follows the page's id.
  const resolve = (id: string) =>
    id === '1' ? { page: aPage('1', 'notes'), space: aSpace('s', '') } : undefined
  expect(placeOf(path, resolve as Parameters<typeof placeOf>[1])).toBe(place)
})

test('the help dialog opens the first page of a type, and shows its tips there', async () => {
  // With every place seen, a tip can appear only because the dialog starts a tour.
  writeSeen('u1', new Set(TIPS.keys()))
  let path = ''
  const Screen = () => {
    path = useTabs().active.path
    return (
      <>
        <TipHost />
        <HelpDialog open onOpenChange={onOpenChange} />
      </>
    )
  }
  const onOpenChange = vi.fn()
  const rendered = renderInWorkspace(<Screen />, { spaces })
  expect(screen.getByRole('button', { name: /No Trips page yet/ })).toBeDisabled()
  await press(rendered, 'Tasks')
  // The callback is a mock and the open prop stays true, so the dialog is still there for the
  // click on the shortcuts below.
  expect([path, onOpenChange.mock.calls]).toEqual(['/p/2', [[false]]])
  expect(screen.getByText('1 of 3')).toBeInTheDocument()
  await press(rendered, 'Keyboard shortcuts')
  expect(rendered.openSettings).toHaveBeenCalledWith('shortcuts')
})
