/*
 * Opens the page menu inside a rendered workspace and compares its entries as plain strings. The
 * tests cover which entries appear for loaded, locked and not yet loaded rows, for a second space
 * and for focus mode, and then follow a deletion through its dialog to the home page. They share
 * one helper that renders, clicks the button and reads the menu.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { writeText } from '@/lib/storage'
import { heldServer } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { PageDetailsButton, type PageMenuData } from './PageDetailsButton'

const nothing = () => undefined
const history = {
  canUndo: true,
  canRedo: false,
  undoLabel: 'delete task',
  redoLabel: null,
  onUndo: nothing,
  onRedo: nothing,
}
const data: PageMenuData = {
  isEmpty: false,
  hasSamples: true,
  onFill: nothing,
  onClear: nothing,
  onExport: nothing,
  onImport: nothing,
}

/**
 * The props are spread after the page, so a test can add to or replace what the button gets. With
 * `spaces` above 1 a second, empty space is added.
 */
async function open(fields: object, props: object, spaces = 1) {
  heldServer('/api/spaces/', 'spaces')
  const page = aPage('p', 'tasks', { name: 'Paint', ...fields })
  const others = spaces > 1 ? [aSpace('o', 'Work')] : []
  const rendered = renderInWorkspace(<PageDetailsButton page={page} {...props} />, {
    spaces: [aSpace('s', 'Home', [page]), ...others],
    path: '/p/p',
  })
  await rendered.user.click(screen.getByRole('button', { name: 'Page details for Paint' }))
  const menu = within(screen.getByRole('menu'))
  // A separator becomes a dash and a disabled entry gets "(off)", so one comparison checks the
  // labels, their order, the grouping and the disabled state together.
  const entries = [...screen.getByRole('menu').children].map((entry) =>
    entry.role === 'separator'
      ? '—'
      : `${entry.textContent}${entry.hasAttribute('data-disabled') ? ' (off)' : ''}`,
  )
  return { ...rendered, menu, entries }
}

/**
 * These come from the page's own actions and need neither history nor rows.
 */
const pageEntries = ['Open in new tab', '—', 'Duplicate', 'Add to favourites']

test.each([
  [
    'a page of example rows',
    {},
    { history, data },
    [
      'Undo delete task',
      'Redo (off)',
      '—',
      ...pageEntries,
      '—',
      'Delete page',
      '—',
      'Lock page',
      '—',
      'Export as CSV',
      'Import from CSV',
      'Clear example data',
    ],
  ],
  [
    'a locked, empty page',
    { locked: true },
    { history, data: { ...data, format: 'JSON', isEmpty: true, hasSamples: false } },
    [
      'Undo delete task',
      'Redo (off)',
      '—',
      ...pageEntries,
      '—',
      'Delete page',
      '—',
      'Unlock page',
      '—',
      'Export as JSON',
      'Import from JSON (off)',
      'Fill with example data (off)',
    ],
  ],
  ['a page whose rows are not loaded yet', {}, {}, [...pageEntries, '—', 'Delete page', '—', 'Lock page']],
])('the menu of %s has all entries that apply', async (_, fields, props, expected) => {
  expect((await open(fields, props)).entries).toEqual(expected)
})

test('a page can be moved when there is a second space', async () => {
  expect((await open({}, {}, 2)).entries).toContain('Move to')
})

test('in focus mode the menu only offers undo, redo and a new tab', async () => {
  // This must be stored before the menu is rendered, so that its first render is already in focus
  // mode.
  writeText('nuvra:focus-mode', 'true')
  expect((await open({}, { history, data })).entries).toEqual([
    'Undo delete task',
    'Redo (off)',
    '—',
    'Open in new tab',
  ])
})

test('deleting a page asks for confirmation and then opens the home page', async () => {
  const { user, menu } = await open({}, { history })
  await user.click(menu.getByRole('menuitem', { name: 'Delete page' }))
  // The menu entry and the confirm button have the same name, so the second search is limited to
  // the dialog.
  const dialog = within(await screen.findByRole('dialog', { name: 'Delete "Paint"?' }))
  await user.click(dialog.getByRole('button', { name: 'Delete page' }))
  // The workspace starts at the page's own path, so this hash can only come from the navigation
  // after the deletion.
  await waitFor(() => expect(window.location.hash).toBe('#/'))
  vi.restoreAllMocks()
})
