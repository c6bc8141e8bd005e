/*
 * Tests the whole sidebar through its roles and labels, with the workspace API replaced by mocks.
 * The mocks for listing, updating pages and deleting spaces work on `serverSpaces`, so a later
 * listing reflects earlier changes. `Screen` mounts the sidebar with a real `useNewSpace` and
 * exposes the current tabs, which lets a test check what was opened. `beforeEach` must rebuild the
 * spaces, since tests change them.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { workspace } from '@/workspace/spaces/api'
import { useTabs, type Tabs } from '@/workspace/tabs/TabsProvider'
import type { Space } from '@/workspace/types'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { Sidebar } from './Sidebar'
import { useNewSpace } from './useNewSpace'

/**
 * The storage key under which the sidebar keeps the open spaces. The first test reads it and also
 * fills it with an unusable value.
 */
const OPEN_KEY = 'nuvra:spaces-open'

let serverSpaces: Space[]
/**
 * Refreshed by the ref in `Screen`, so read it after an action and don't keep an older copy.
 */
let tabs: Tabs

beforeEach(() => {
  // Home is both default and favourite, yet must appear as one group. Studio is a favourite with a
  // favourite page. Trips is neither, so the main view leaves it out.
  serverSpaces = [
    aSpace(
      's1',
      'Home',
      [aPage('1', 'tasks', { name: 'Chores' }), aPage('2', 'notes', { name: 'Journal' })],
      {
        isDefault: true,
        favorite: true,
      },
    ),
    aSpace('s2', 'Studio', [aPage('3', 'tasks', { name: 'Orders', favorite: true })], { favorite: true }),
    aSpace('s3', 'Trips'),
  ]
  // A copy, so that a patch to `serverSpaces` can't change a listing the app already holds.
  vi.spyOn(workspace, 'listSpaces').mockImplementation(() => Promise.resolve(structuredClone(serverSpaces)))
  // Patches the page in place, whichever space holds it. An unknown id yields an object with just
  // the patch.
  vi.spyOn(workspace, 'updatePage').mockImplementation((id, patch) => {
    const page = serverSpaces.flatMap(({ pages }) => pages).find((candidate) => candidate.id === id)
    return Promise.resolve(Object.assign(page ?? {}, patch))
  })
  vi.spyOn(workspace, 'deleteSpace').mockImplementation((id) => {
    serverSpaces = serverSpaces.filter((candidate) => candidate.id !== id)
    return Promise.resolve(id)
  })
})

const ignore = () => undefined

function Screen({ drawer, onCloseDrawer = ignore }: { drawer?: boolean; onCloseDrawer?: () => void }) {
  const current = useTabs()
  const newSpace = useNewSpace(ignore)
  // The ref callback is a new function on each render, so React calls it after each one and `tabs`
  // stays current.
  return (
    <div ref={() => void (tabs = current)}>
      <Sidebar
        collapsed={false}
        peek={false}
        onPeekEnter={ignore}
        onPeekLeave={ignore}
        drawer={drawer}
        onCloseDrawer={onCloseDrawer}
        newSpace={newSpace}
      />
    </div>
  )
}
const open = () => renderInWorkspace(<Screen />, { spaces: structuredClone(serverSpaces) })
const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * Throws unless exactly one region has this name, so it also catches a space that is drawn twice.
 */
const space = (name: string) => within(screen.getByRole('region', { name }))
/**
 * Reads the page names from the labels of the action buttons. The lookbehind drops the space's own
 * button: "Actions for Orders" gives "Orders", and "Actions for Studio space" is left out. A
 * collapsed space gives an empty list.
 */
const pagesOf = (name: string) =>
  space(name)
    .queryAllByRole('button', { name: /^Actions for .*(?<! space)$/ })
    .map((action) => action.getAttribute('aria-label')?.replace('Actions for ', ''))
const view = (name: string) => screen.getByRole('tab', { name })

it('first expands only the default space, and shows in both views what the user has expanded', async () => {
  const { user, unmount } = open()
  expect([pagesOf('Home'), pagesOf('Studio')]).toEqual([['Chores', 'Journal'], []])
  expect(button('Studio / Orders')).toBeInTheDocument()
  expect(screen.queryByRole('region', { name: 'Trips' })).not.toBeInTheDocument()

  await user.click(view('Spaces'))
  expect(pagesOf('Studio')).toEqual(['Orders'])
  // Clicked in the Spaces view, because in the main view the Home link would match as well.
  await user.click(button(/^Home/))
  await user.click(view('Main'))
  // Home stays closed, as the user closed it. Studio was never toggled, so it falls back to the
  // default of each view: open under Spaces, closed here.
  expect([pagesOf('Home'), pagesOf('Studio')]).toEqual([[], []])

  unmount()
  expect(JSON.parse(localStorage.getItem(OPEN_KEY) ?? '')).toEqual({ s1: false })
  // Valid JSON of the wrong shape must lead back to the defaults.
  localStorage.setItem(OPEN_KEY, '[5]')
  open()
  expect(pagesOf('Home')).toEqual(['Chores', 'Journal'])
})

describe('a page', () => {
  it('can be opened and renamed by keyboard, and keeps the focus', async () => {
    const { user } = open()
    button('Journal').focus()
    await user.keyboard('{Enter}')
    expect(tabs.active.pageId).toBe('2')
    await user.tab()
    expect(button('Actions for Journal')).toHaveFocus()
    await user.keyboard('{Enter}')
    await user.click(screen.getByRole('menuitem', { name: 'Rename' }))
    expect(screen.getByRole('textbox')).toHaveFocus()
    // Typing replaces the old name, so the field has to start with its text selected. The spaces
    // around the name check that it is trimmed.
    await user.keyboard(' Diary {Enter}')
    await waitFor(() => expect(button('Diary')).toHaveFocus())
    expect(workspace.updatePage).toHaveBeenCalledExactlyOnceWith('2', { name: 'Diary' })
  })

  // Three ways to leave the field without a request. In each, the name button must get the focus
  // back.
  it.each([
    ['entering the same name', 'Journal{Enter}'],
    ['entering nothing', '{Delete}{Enter}'],
    ['cancelling another name', 'Diary{Escape}'],
  ])('keeps its name after %s', async (_, keys) => {
    const { user } = open()
    await user.dblClick(button('Journal'))
    await user.keyboard(keys)
    expect(button('Journal')).toHaveFocus()
    expect(workspace.updatePage).not.toHaveBeenCalled()
  })

  it('does not open when its icon or its menu is clicked', async () => {
    const { user } = open()
    await user.click(button('Change icon for Journal'))
    // Closes the icon picker before the menu is tried.
    await user.keyboard('{Escape}')
    await user.click(button('Actions for Journal'))
    // Still the start path, so neither click reached the row.
    expect(tabs.active.path).toBe('/')
  })
})

// Covers one page, several and none, as the warning is worded differently for each.
it.each([
  ['Studio', 'This space and its 1 page will be deleted. This cannot be undone.'],
  ['Home', 'This space and its 2 pages will be deleted. This cannot be undone.'],
  ['Trips', 'This space will be deleted. This cannot be undone.'],
])('asks before the space %s is deleted', async (name, warning) => {
  const { user } = open()
  await user.click(view('Spaces'))
  await user.click(button(`Actions for ${name} space`))
  await user.click(screen.getByRole('menuitem', { name: 'Delete space' }))
  const question = within(screen.getByRole('dialog', { name: `Delete "${name}"?` }))
  expect(question.getByText(warning)).toBeInTheDocument()
  await user.click(question.getByRole('button', { name: 'Delete' }))
  await waitFor(() => expect(screen.queryByRole('region', { name })).not.toBeInTheDocument())
})

it('creates only one space on a double click, and asks for its name', async () => {
  const create = vi.spyOn(workspace, 'createSpace').mockImplementation(({ name = '' }) => {
    const created = aSpace('s4', name)
    serverSpaces.push(created)
    return Promise.resolve(created)
  })
  const rename = vi.spyOn(workspace, 'updateSpace').mockResolvedValue(aSpace('s4', 'Garden'))
  const { user } = open()
  await user.click(view('Spaces'))
  await user.dblClick(button('New space'))
  // Both clicks land on the button, but a single request may go out.
  expect(create).toHaveBeenCalledExactlyOnceWith({ name: 'New space' }, expect.any(String))
  await waitFor(() => expect(screen.getByRole('textbox', { name: 'Rename New space' })).toHaveFocus())
  await user.keyboard('Garden{Enter}')
  expect(rename).toHaveBeenCalledExactlyOnceWith('s4', { name: 'Garden' })
})

it('allows only navigation in focus mode', async () => {
  const { user } = open()
  await user.click(view('Spaces'))
  await user.click(screen.getByText('Focus'))
  expect(screen.getByRole('switch', { name: 'Focus Mode' })).toBeChecked()
  // Controls that change something must be gone, not just disabled.
  for (const name of [/^Reorder/, /^Add a page/, /^Change icon/, /^Actions for .* space/, 'New space']) {
    expect(screen.queryByRole('button', { name })).not.toBeInTheDocument()
  }
  await user.dblClick(button('Journal'))
  expect(screen.queryByRole('textbox')).not.toBeInTheDocument()
  fireEvent.contextMenu(button('Journal'))
  // The full list is compared, so an extra entry in focus mode fails the test.
  expect(screen.getAllByRole('menuitem').map((item) => item.textContent)).toEqual([
    'Open in this tab',
    'Open in new tab',
  ])
})

it('opens the settings, and asks before logging out', async () => {
  const { user, openSettings } = open()
  await user.click(button('Nora Hale'))
  await user.click(screen.getByRole('menuitem', { name: 'Settings' }))
  // Checks that no argument is passed, not even the click event.
  expect(openSettings).toHaveBeenCalledWith()
  await user.click(button('Nora Hale'))
  await user.click(screen.getByRole('menuitem', { name: 'Log out' }))
  expect(screen.getByRole('dialog', { name: 'Log out?' })).toBeInTheDocument()
})

it('closes the drawer on Escape, unless a menu is open on top', async () => {
  const onCloseDrawer = vi.fn()
  const { user } = renderInWorkspace(<Screen drawer onCloseDrawer={onCloseDrawer} />, {
    spaces: serverSpaces,
  })
  expect(screen.getByRole('complementary', { name: 'Pages' })).toHaveFocus()
  await user.click(button('Nora Hale'))
  // The first Escape belongs to the menu. The drawer sees that the key was handled and stays open,
  // and the second Escape closes it.
  await user.keyboard('{Escape}')
  expect(screen.queryByRole('menu')).not.toBeInTheDocument()
  expect(onCloseDrawer).not.toHaveBeenCalled()
  await act(() => user.keyboard('{Escape}'))
  expect(onCloseDrawer).toHaveBeenCalledOnce()
})
