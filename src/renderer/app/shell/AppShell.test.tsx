/*
 * Tests the app's frame as a whole: the tab strip, the sidebar in its wide and narrow forms, the
 * shortcuts, the scroll position of the main area and the phone layout. Each test renders
 * `AppShell` through `open`, then acts partly as a user and partly through the `tabs` object that
 * `Screen` exposes. The window width is simulated, so a test that needs another width must set it
 * before it calls `open`.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useKeptFocus } from '@/components/ui/layers/useKeptFocus'
import { updateSettings } from '@/lib/settings/appSettings'
import { markAvailable, noteStatus } from '@/lib/server/serverStatus'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { Tabs } from '@/workspace/tabs/TabsProvider'
import { workspace } from '@/workspace/spaces/api'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { AppShell } from './AppShell'
import { dropIndex } from './useTabDrag'

const spaces = [
  aSpace('s1', 'Home', [aPage('1', 'tasks', { name: 'Tasks' }), aPage('2', 'notes', { name: 'Notes' })]),
]

let width: number
/**
 * The tab state of the latest render. Read it anew after each `act`, since a saved copy would be
 * out of date.
 */
let tabs: Tabs

beforeEach(() => {
  width = 1280
  // Answers a `max-width` query from `width`: a limit of 1000px matches at 900 but not at 1280. A
  // query without such a limit compares with 0 and does not match. The listeners do nothing, so a
  // later change of `width` is not announced.
  vi.stubGlobal('matchMedia', (query: string) => ({
    matches: width <= Number(/max-width: ([\d.]+)px/.exec(query)?.[1] ?? 0),
    addEventListener: () => undefined,
    removeEventListener: () => undefined,
  }))
})

/**
 * The ref callback is a new function on each render, so React calls it after every commit and
 * `tabs` stays current. The `void` keeps it from returning a value.
 */
function Screen() {
  const current = useTabs()
  useKeptFocus()
  return (
    <div ref={() => void (tabs = current)}>
      <AppShell />
    </div>
  )
}
const open = () => renderInWorkspace(<Screen />, { spaces })
const titleBar = () => within(screen.getByRole('banner'))
const tabNames = () =>
  titleBar()
    .getAllByRole('tab')
    .map((tab) => tab.textContent)
const button = (name: string) => screen.getByRole('button', { name })

describe('the tab strip', () => {
  it('selects tabs by press or key, closes them by middle click or button, and allows six', async () => {
    const { user } = open()
    // This page takes over the first tab, which is why only Tasks is left after Notes has been
    // closed.
    act(() => tabs.openPage('1'))
    act(() => tabs.openPage('2', { newTab: true }))
    // The button is pressed but not released, so this passes only if the tab is selected on press
    // and not on click.
    await user.pointer({ target: titleBar().getByRole('tab', { name: 'Tasks' }), keys: '[MouseLeft>]' })
    expect(titleBar().getByRole('tab', { selected: true })).toHaveTextContent('Tasks')

    fireEvent(
      titleBar().getByRole('tab', { name: 'Notes' }),
      new MouseEvent('auxclick', { button: 1, bubbles: true }),
    )
    expect(tabNames()).toEqual(['Tasks'])

    const more = button('New tab')
    // One tab is open, so five clicks reach the limit of six and the last two must do nothing.
    for (let n = 0; n < 7; n++) await user.click(more)
    expect(tabNames()).toHaveLength(6)
    expect(more).toHaveAttribute('title', '6 tabs open — close one to open another')

    // Closing this tab also closes its page.
    act(() => tabs.openPage('1'))
    button('Close Tasks').focus()
    await user.keyboard('{Enter}')
    // The focused close button disappears with its tab, so the focus has to move to a tab that is
    // still there.
    await waitFor(() => expect(titleBar().getAllByRole('tab')[0]).toHaveFocus())
  })

  it.each([
    ['before the middle of the next tab', 'a', 140, null],
    ['past the middle of the next tab', 'a', 160, 1],
    ['over a tab further on', 'a', 260, 2],
    ['before the middle of the tab behind', 'c', 140, 1],
    ['past the middle of the tab behind', 'c', 160, null],
    ['over itself', 'a', 90, null],
    ['beyond all tabs', 'a', 900, null],
  ])('computes the new index of a dragged tab: %s', (_, dragged, x, index) => {
    // The boxes cover 0 to 100, 100 to 200 and 200 to 300, so the middle of `b` is 150. Dragging
    // `a` to 140 moves nothing and to 160 gives index 1. From the other side, `c` moves to index 1
    // at 140 and stays at 160. Null stands for no move.
    const boxes = ['a', 'b', 'c'].map((id, index) => ({ id, left: index * 100, right: index * 100 + 100 }))
    expect(dropIndex(boxes, dragged, x)).toBe(index)
  })
})

describe('the sidebar', () => {
  const tip = () => button('Toggle sidebar').getAttribute('title')
  // The closed sidebar stays in the document inside an inert element. This returns that element,
  // or null while the sidebar is open.
  const closedSidebar = () => screen.getByRole('complementary', { name: 'Pages' }).closest('[inert]')

  it('stays hidden after a restart', async () => {
    const { user, unmount } = open()
    expect(tip()).toBe('Hide sidebar — Ctrl+B')
    await user.keyboard('{Control>}b{/Control}')
    // Rendering again from nothing stands in for the restart, so the hidden state must have been
    // stored outside the components.
    unmount()
    open()
    expect(tip()).toBe('Show sidebar — Ctrl+B (hover to peek)')
  })

  it('opens on hover only while it is hidden, and closes when a page is chosen, even if the pointer moves', async () => {
    const { user } = open()
    // The sidebar is still shown here, so hovering must change nothing. The click that follows
    // hides it.
    await user.hover(button('Toggle sidebar'))
    expect(tip()).toBe('Hide sidebar — Ctrl+B')
    await user.click(button('Toggle sidebar'))
    // Repeated, since React may postpone a state update that changes nothing until after the page has been chosen.
    for (let time = 0; time < 3; time++) {
      await user.unhover(button('Toggle sidebar'))
      await user.hover(button('Toggle sidebar'))
    }
    // Finds the panel that can be used at the moment, and gives undefined if every panel is inert.
    const peeking = () => [...document.querySelectorAll('aside')].find((panel) => !panel.closest('[inert]'))
    const page = within(peeking() as HTMLElement).getByRole('button', { name: 'Tasks' })
    await user.click(page)
    expect(tabNames()).toEqual(['Tasks'])
    expect(peeking()).toBeUndefined()
  })

  it('is a drawer in a narrow window, and closes when a page is chosen', async () => {
    width = 900
    const { user } = open()
    expect(closedSidebar()).toBeInTheDocument()
    await user.keyboard('{Control>}b{/Control}')
    expect(closedSidebar()).not.toBeInTheDocument()
    // While the drawer is open, the page behind it must not take focus or clicks.
    expect(screen.getByRole('main').closest('[inert]')).toBeInTheDocument()
    // The first click opens the page. At the second click it is open already.
    for (let choice = 0; choice < 2; choice++) {
      await user.click(button('Tasks'))
      await waitFor(() => expect(closedSidebar()).toBeInTheDocument())
      // Opens the drawer again for the next choice. After the loop it is therefore open, as the
      // menu steps below need.
      await user.keyboard('{Control>}b{/Control}')
    }
    await user.click(button('Nora Hale'))
    await user.click(screen.getByRole('menuitem', { name: 'Help' }))
    await user.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Tasks' }))
    await waitFor(() => expect(closedSidebar()).toBeInTheDocument())
    // The drawer was opened and closed several times, and none of that may change the stored
    // choice for wide windows.
    expect(localStorage.getItem('nuvra:sidebar-collapsed')).toBe('false')
  })

  it.each([
    [1280, 'hidden sidebar'],
    [900, 'drawer'],
  ])('shows a space created from the search and asks for its name, at %i px (%s)', async (wide) => {
    width = wide
    // Has to be stored before `open`, so that the sidebar starts out hidden and the new space has
    // to bring it into view.
    localStorage.setItem('nuvra:sidebar-collapsed', 'true')
    const created = aSpace('s2', 'New space')
    vi.spyOn(workspace, 'createSpace').mockResolvedValue(created)
    // The list already includes the new space, so it does not vanish if the spaces are loaded
    // again after the creation.
    vi.spyOn(workspace, 'listSpaces').mockResolvedValue([...spaces, created])
    const { user } = open()
    await user.keyboard('{Control>}f{/Control}')
    await user.type(await screen.findByRole('combobox', { name: 'Search' }), 'new space{Enter}')
    await waitFor(() => expect(screen.getByRole('textbox', { name: 'Rename New space' })).toHaveFocus())
    // The test DOM does not enforce `inert`, so focus alone would not prove that the field can be
    // used.
    expect(document.activeElement?.closest('[inert]')).toBeNull()
  })

  it('stays open when a new capture gets its id, but not when another capture opens', async () => {
    width = 900
    const { user } = open()
    act(() => tabs.openPath('/quick-capture/new'))
    await user.keyboard('{Control>}b{/Control}')
    // Changes the path of the open tab, as when a new capture is saved. This is not a choice of
    // another page, so the drawer stays open.
    act(() => tabs.movePath('/quick-capture/new', '/quick-capture/c1'))
    expect(tabs.active.path).toBe('/quick-capture/c1')
    expect(closedSidebar()).not.toBeInTheDocument()
    act(() => tabs.openPath('/quick-capture/c2'))
    expect(closedSidebar()).toBeInTheDocument()
  })
})

it('opens the search and a new capture by shortcut, wherever the focus is, but not while the server is down', async () => {
  const { user } = open()
  act(() => noteStatus(503, null))
  // Control is held for both keys, so this tries the capture and the search in one go. Neither may
  // open while the server is down.
  await user.keyboard('{Control>}qf{/Control}')
  expect([tabNames(), screen.queryByRole('dialog')]).toEqual([['Home'], null])
  act(markAvailable)

  // Some fields stop their key events.
  const field = screen.getByRole('button', { name: 'Nora Hale' })
  // An ordinary listener further up would miss these events. The shortcuts still work only if they
  // are caught on the way down, before the field sees them.
  field.addEventListener('keydown', (event) => event.stopPropagation())
  field.focus()
  // Ctrl+Q on a Russian keyboard.
  fireEvent.keyDown(field, { key: 'й', code: 'KeyQ', ctrlKey: true })
  expect(tabNames()).toEqual(['Home', 'Quick capture · Note'])
  // Also covers the Meta key in place of Control, and a capital letter.
  await user.keyboard('{Meta>}F{/Meta}')
  expect(screen.getByRole('dialog', { name: 'Search Nuvra' })).toBeInTheDocument()
  // This test renders no page for the capture, so its keys are collected until another field takes the focus.
  await user.keyboard('plans')
  expect(screen.getByRole('combobox')).toHaveValue('plans')
})

it('hides the capture button if the setting is off', () => {
  open()
  expect(titleBar().getByRole('button', { name: 'Quick capture' })).toBeInTheDocument()
  act(() => updateSettings({ showCaptureButton: false }))
  expect(titleBar().queryByRole('button', { name: 'Quick capture' })).not.toBeInTheDocument()
  // Puts the setting back, so that it does not carry over into later tests.
  act(() => updateSettings({ showCaptureButton: true }))
})

describe('the main area', () => {
  /** Gives the main area a `scrollTop` that is limited by `page.height`. */
  function scrollable() {
    const page = { height: 2000, top: 0 }
    const area = screen.getByRole('main')
    // The test DOM does no layout and has no real scroll height. This property on the element
    // itself limits the position as a browser would and reports each change with a scroll event.
    Object.defineProperty(area, 'scrollTop', {
      get: () => page.top,
      set: (top: number) => {
        page.top = Math.min(top, page.height)
        area.dispatchEvent(new Event('scroll'))
      },
    })
    return { page, area }
  }

  it('restores its scroll position, even if the rows load late', async () => {
    open()
    const { page, area } = scrollable()
    act(() => tabs.openPage('1'))
    area.scrollTop = 700
    act(() => tabs.openPage('2', { newTab: true }))
    expect(area.scrollTop).toBe(0)

    // The page is too short at first, as if its rows were still loading. The wanted 700 is cut to
    // 100, and once the height is back, a further attempt must reach 700.
    page.height = 100
    act(() => tabs.goBack())
    expect(area.scrollTop).toBe(100)
    page.height = 2000
    await waitFor(() => expect(area.scrollTop).toBe(700))
  })

  it('does not restore its scroll position once the user has scrolled', async () => {
    open()
    const { page, area } = scrollable()
    area.scrollTop = 700
    act(() => tabs.newTab())
    page.height = 100
    act(() => tabs.setActiveId(tabs.tabs[0]?.id ?? ''))
    // The wheel event marks the scrolling as the user's own, which must end the attempts to return
    // to 700.
    fireEvent.wheel(area)
    area.scrollTop = 40
    page.height = 2000
    // Gives a leftover attempt time to run. Without the wait the check would pass too early. After
    // that, 40 must be the position that the tab remembers.
    await new Promise((resolve) => setTimeout(resolve, 150))
    expect(area.scrollTop).toBe(40)
    act(() => tabs.newTab())
    act(() => tabs.setActiveId(tabs.tabs[0]?.id ?? ''))
    expect(area.scrollTop).toBe(40)
  })
})

it('has its own bars on a phone', async () => {
  width = 390
  const { user } = open()
  const bar = within(screen.getByRole('navigation', { name: 'App' }))
  expect(titleBar().queryByRole('tab')).not.toBeInTheDocument()
  expect(button('Open the menu')).toBeInTheDocument()
  expect(bar.getByRole('button', { name: 'Home' })).toHaveAttribute('aria-current', 'page')

  act(() => tabs.openPage('1', { newTab: true }))
  expect(button('Back')).toBeInTheDocument()
  await user.click(bar.getByRole('button', { name: 'Tabs' }))
  const sheet = within(screen.getByRole('dialog', { name: 'Open tabs' }))
  await user.click(sheet.getByRole('button', { name: 'Close Tasks' }))
  await user.click(sheet.getByRole('button', { name: 'New tab' }))
  // Closing Tasks leaves the first Home tab, and the new tab adds the second.
  expect(tabs.tabs.map((tab) => tabs.titleOf(tab))).toEqual(['Home', 'Home'])
  expect(screen.queryByRole('dialog')).not.toBeInTheDocument()
})
