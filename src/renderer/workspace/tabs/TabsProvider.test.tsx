/*
 * Renders the provider around a small screen and checks that the active tab, the router and the
 * stored state agree. Tests call the functions in `tabs`, the router follows, and the screen shows
 * the location that results. Each commit of the screen refreshes the variables that the tests
 * read, so calls are wrapped in `act` before anything is compared. Rendering again after an
 * unmount is a reload of the same window; with `closeWindow` in between, it is a new window.
 */
import { act, cleanup, screen, waitFor } from '@testing-library/react'
import { Link, Navigate, useLocation } from 'react-router'
import { afterEach, describe, expect, it } from 'vitest'
import { resetSettings, updateSettings } from '@/lib/settings/appSettings'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { useSpaces } from '../spaces/SpacesProvider'
import { useTabState } from '../tabState'
import { useTabs } from './TabsProvider'
import type { Tabs } from './TabsProvider'

const spaces = [
  aSpace('s1', 'Home', [aPage('1', 'tasks', { name: 'Tasks' }), aPage('2', 'notes', { name: 'Notes' })]),
  aSpace('s2', 'Studio', [
    aPage('3', 'tasks', { name: 'Tasks' }),
    aPage('4', 'dashboard', { name: 'Overview' }),
  ]),
]

let tabs: Tabs
let recents: string[]
let written: string

/** Shows the router's location, and redirects from a deleted page to home. */
function Screen() {
  const { pathname } = useLocation()
  const [query, setQuery] = useTabState('query', '')
  const current = useTabs()
  const workspace = useSpaces()
  // React calls a ref again on commit whenever it gets a new function, so the variables above hold
  // the values of the latest committed render.
  const capture = () => {
    tabs = current
    recents = workspace.recents.map(({ page }) => page.id)
  }
  return (
    <main ref={capture}>
      <p>
        at {pathname}, query {query}
      </p>
      <button onClick={() => setQuery((now) => `${now}x`)}>Type</button>
      {pathname === '/p/1' && <input onBlur={({ target }) => (written = target.value)} />}
      <Link to="/p/2">Notes</Link>
      {pathname === '/p/gone' && <Navigate to="/" replace />}
    </main>
  )
}

const open = (path = '/') => renderInWorkspace(<Screen />, { spaces, path })
/**
 * The texts of the button and the link come last and are cut off. The location and the active path
 * are returned side by side because they have to match.
 */
const shown = () => [screen.getByRole('main').textContent.replace(/TypeNotes$/, ''), tabs.active.path]
const titles = () => tabs.tabs.map((tab) => tabs.titleOf(tab))

afterEach(resetSettings)

describe('tabs and the router', () => {
  it('the router shows the path of the active tab, and the tab follows when the router navigates by itself', async () => {
    const { user } = open()
    act(() => tabs.openPage('1'))
    expect(shown()).toEqual(['at /p/1, query ', '/p/1'])

    await user.click(screen.getByText('Notes'))
    expect(shown()).toEqual(['at /p/2, query ', '/p/2'])
    expect(tabs.active.history).toEqual(['/', '/p/1', '/p/2'])

    act(() => tabs.openPage('gone'))
    // The redirect takes the place of /p/gone in the tab's history. One step back thus leads to
    // /p/2, not to the deleted page and its redirect again.
    expect(shown()).toEqual(['at /, query ', '/'])
    act(() => tabs.goBack())
    expect(shown()).toEqual(['at /p/2, query ', '/p/2'])
  })

  it('a text field is blurred and saves its text before another page is shown', async () => {
    const { user } = open()
    act(() => tabs.openPage('1'))
    await user.type(screen.getByRole('textbox'), 'Water the f')
    // The field must lose the focus while it is still mounted, since its `onBlur` is what saves
    // the text.
    act(() => tabs.openPage('2', { newTab: true }))
    expect(written).toBe('Water the f')
  })

  it('every arrival at a page counts as a visit', async () => {
    const { user } = open()
    act(() => tabs.openPage('1'))
    await user.click(screen.getByText('Notes'))
    act(() => tabs.openPage('3', { newTab: true }))
    // Page 2 is reached a second time and moves to the front instead of being listed twice: 3, 2,
    // 1 becomes 2, 3, 1.
    act(() => tabs.goBack())
    expect(recents).toEqual(['2', '3', '1'])
  })

  it('tab state is separate for each tab', async () => {
    const { user } = open()
    await user.click(screen.getByText('Type'))
    act(() => tabs.newTab())
    expect(shown()).toEqual(['at /, query ', '/'])
    await user.click(screen.getByText('Type'))
    await user.click(screen.getByText('Type'))
    // The closed tab had the query xx. The first tab comes back with its own x.
    act(() => tabs.closeTab(tabs.activeId))
    expect(shown()).toEqual(['at /, query x', '/'])
  })

  it('titles include the space if pages share a name, and the view that a tab shows', () => {
    open()
    act(() => tabs.openPage('1'))
    act(() => tabs.openPage('3', { newTab: true }))
    expect(titles()).toEqual(['Home / Tasks', 'Studio / Tasks'])
    // The second tab leaves the other Tasks page here. Only open tabs are compared, so the first
    // title loses its space although both pages still exist.
    act(() => tabs.openPath('/p/2/table'))
    act(() => tabs.openPath('/p/2/n/9', { newTab: true }))
    act(() => tabs.setTabTitleOverride('/p/2/n/9', 'Ideas'))
    act(() => tabs.openPath('/quick-capture/new', { newTab: true }))
    expect(titles()).toEqual(['Tasks', 'Notes · Table', 'Notes · Ideas', 'Quick capture · Note'])
  })

  it('the title of an item is hidden if it belongs to another account', () => {
    open()
    // No space contains this page, so it cannot be resolved, and the title set for its item must
    // not show through.
    act(() => tabs.openPath('/p/theirs/n/9'))
    act(() => tabs.setTabTitleOverride('/p/theirs/n/9', 'Secret'))
    expect(titles()).toEqual(['Untitled'])
  })

  it('the browser cannot go back to the old path of an item that got another id', async () => {
    open('/p/2')
    act(() => tabs.openPath('/p/2/n/new'))
    // The move replaces the browser's entry for /p/2/n/new instead of adding one, so the entry
    // before it is /p/2.
    act(() => tabs.movePath('/p/2/n/new', '/p/2/n/made'))
    act(() => history.back())
    await waitFor(() => expect(shown()).toEqual(['at /p/2, query ', '/p/2']))
  })
})

/** Closes the window: the next one that opens is new. */
const closeWindow = () => sessionStorage.clear()

describe('a restart', () => {
  it('restores tabs, their histories, the current path and its state', async () => {
    const { user, unmount } = open()
    act(() => tabs.openPage('1'))
    act(() => tabs.openPage('2'))
    act(() => tabs.goBack())
    await user.click(screen.getByText('Type'))
    act(() => tabs.newTab())
    // Page 1 is already open in the first tab, so that tab is activated. Its query x and its
    // forward step to /p/2 are what the restart has to bring back.
    act(() => tabs.openPage('1'))
    const before = tabs.tabs
    unmount()

    open()
    expect(tabs.tabs).toEqual(before)
    expect(shown()).toEqual(['at /p/1, query x', '/p/1'])
    expect(tabs.canGoForward).toBe(true)
  })

  // The history has 301 entries: home at 0, and step n at index n. Left at 150, it keeps the
  // entries 50 to 249, which are 100 before the current one and 99 after it. Near an end the range
  // is shifted so that it still holds 200: 101 to 300, or 0 to 199.
  it.each([
    ['at its end', 300, 101],
    ['near its beginning', 10, 0],
    ['in the middle', 150, 50],
  ])('restores the nearest 200 steps of a history that was left %s', (_, index, from) => {
    open()
    act(() => {
      for (let step = 1; step <= 300; step++) tabs.openPath(`/p/2/n/${step}`)
      for (let step = 300; step > index; step--) tabs.goBack()
    })
    const { history, path } = tabs.active
    expect(history).toHaveLength(301)
    cleanup()
    open()
    expect(tabs.active).toMatchObject({ path, history: history.slice(from, from + 200) })
    // The index has to be shifted along with the cut: 150 becomes 100 when 50 entries are dropped.
    // A step back shows whether it still points to the same place.
    act(() => tabs.goBack())
    expect(tabs.active.path).toBe(history[index - 1])
  })

  it('restores the tabs of its own window, whatever another one has opened since', () => {
    open()
    act(() => tabs.openPage('1'))
    const own = Object.entries<string>(sessionStorage)
    cleanup()
    closeWindow()
    open()
    expect(shown()[1]).toBe('/p/1')
    act(() => tabs.openPage('2'))
    cleanup()
    closeWindow()
    // This brings back the first window's own tabs, while localStorage already holds those of the
    // other window, which ended on page 2.
    for (const [key, text] of own) sessionStorage.setItem(key, text)
    open()
    expect(shown()[1]).toBe('/p/1')
  })

  // The view 'dashboard' leads to page 4, the only dashboard page in these spaces, and '77' is the
  // id of no page.
  it.each([
    ['opens the start view instead of the tabs', { restoreTabs: false, startupView: 'dashboard' }, '/p/4'],
    ['opens home when the start page has been deleted', { restoreTabs: false, startupView: '77' }, '/'],
    ['prefers restored tabs to the start view', { startupView: 'dashboard' }, '/p/1'],
  ])('%s', (_, settings, path) => {
    const { unmount } = open()
    act(() => tabs.openPage('1'))
    act(() => tabs.newTab())
    act(() => tabs.openPage('1'))
    unmount()
    updateSettings(settings)
    open()
    // A reload restores the window's own tabs even with `restoreTabs` off. The settings decide
    // only after the window has been closed.
    expect(shown()[1]).toBe('/p/1')
    cleanup()
    closeWindow()
    open()
    expect(shown()[1]).toBe(path)
  })

  it.each([
    ['beside restored tabs', {}, ['Tasks', 'Notes']],
    ['instead of the start view', { restoreTabs: false, startupView: 'dashboard' }, ['Notes']],
  ])('shows the page in the address %s', (_, settings, expected) => {
    open()
    act(() => tabs.openPage('1'))
    cleanup()
    closeWindow()
    updateSettings(settings)
    // The second round loads the same window at the same address. It must find the Notes tab again
    // and not add another one.
    for (const start of ['the first', 'loaded again']) {
      open('/p/2')
      expect([shown(), titles()], start).toEqual([['at /p/2, query ', '/p/2'], expected])
      cleanup()
    }
  })

  it.each([
    ['is not JSON', '{'],
    ['contains no tabs', '{"tabs":[]}'],
  ])('starts at home when the stored value %s', (_, stored) => {
    localStorage.setItem('nuvra:tabs', stored)
    open()
    expect(titles()).toEqual(['Home'])
  })

  it('returns to an item that was created while the window closed, although the address has its old path', () => {
    open('/p/2/n/new')
    act(() => tabs.movePath('/p/2/n/new', '/p/2/n/made'))
    cleanup()
    // The address still has the old path, but the stored tab has the new one. The old path must
    // lead to that tab, as the single title shows, and not open a second tab.
    open('/p/2/n/new')
    expect([shown(), titles().length]).toEqual([['at /p/2/n/made, query ', '/p/2/n/made'], 1])
  })

  it('reads tabs of older versions, which have only a page id', () => {
    // Without a path or history, both are derived from the page id. `activeId` is null, so the
    // only tab becomes the active one.
    localStorage.setItem('nuvra:tabs', JSON.stringify({ tabs: [{ id: 'old', pageId: '2' }], activeId: null }))
    open()
    expect(shown()[1]).toBe('/p/2')
    expect(tabs.active.history).toEqual(['/p/2'])
  })
})
