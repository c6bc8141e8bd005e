/*
 * Operates the palette with keys and clicks in a workspace of two spaces, and checks the list, the
 * active tab and the requests for rows. A fake `fetch` answers by page id, except that page 4
 * stays pending until a test calls `answerOrders`, which holds the palette in its loading state.
 * `Screen` hands the current tabs to the tests through a shared variable.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { useState } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { Dialog, DialogContent, DialogTitle } from '@/components/ui/layers/Dialog'
import { emptyTask } from '@/features/tasks/model'
import { takeReveal } from '@/workspace/revealBus'
import { workspace } from '@/workspace/spaces/api'
import { useTabs, type Tabs } from '@/workspace/tabs/TabsProvider'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { CommandPalette } from './CommandPalette'

/**
 * Studio is a favorite, so the tests expect its page ahead of those in Home, although it stands
 * second here.
 */
const spaces = [
  aSpace('s1', 'Home', [
    aPage('1', 'tasks', { name: 'Chores' }),
    aPage('2', 'notes', { name: 'Journal' }),
    aPage('3', 'budget', { name: 'Money' }),
  ]),
  aSpace('s2', 'Studio', [aPage('4', 'tasks', { name: 'Orders' })], { favorite: true }),
]

let tabs: Tabs
let answerOrders: () => void
const requestedPages: string[] = []

beforeEach(() => {
  requestedPages.length = 0
  // The first title has spaces around it and the second is blank. Pages 3 and 4 have no entry, so
  // their answer is an empty list.
  const rows: Record<string, unknown[]> = {
    '1': [
      { ...emptyTask(), id: 't1', title: ' Water the plants ' },
      { id: 't2', title: ' ' },
    ],
    '2': [{ id: 'n1', title: 'Plans for the garden' }],
  }
  vi.stubGlobal('fetch', (url: string) => {
    const pageId = new URL(url).searchParams.get('page') ?? ''
    requestedPages.push(pageId)
    const answer = new Response(JSON.stringify(rows[pageId] ?? []))
    // `answerOrders` is set only when page 4 is requested, so a test must not call it before that.
    return pageId === '4'
      ? new Promise((resolve) => (answerOrders = () => resolve(answer)))
      : Promise.resolve(answer)
  })
})

function Screen({ seed }: { seed: string }) {
  const [open, setOpen] = useState(true)
  const current = useTabs()
  // The inline ref is a new function at each render, so React calls it after each commit and
  // `tabs` stays current.
  return (
    <div ref={() => void (tabs = current)}>
      <button type="button" onClick={() => setOpen(true)}>
        Search
      </button>
      <CommandPalette
        open={open}
        initialQuery={seed}
        onOpenChange={setOpen}
        onToggleSidebar={() => undefined}
        onNewSpace={() => undefined}
      />
    </div>
  )
}
const open = (seed = '') => renderInWorkspace(<Screen seed={seed} />, { spaces })
const options = () => screen.queryAllByRole('option').map((option) => option.textContent)
/**
 * Throws unless exactly one option is selected.
 */
const chosen = () => screen.getByRole('option', { selected: true }).textContent

it('lists everything at first, reads no rows for a single letter, and wraps around with the arrow keys', async () => {
  const { user } = open()
  const field = screen.getByRole('combobox', { name: 'Search' })
  expect(field).toHaveFocus()
  expect(options().slice(0, 5)).toEqual(['Home', 'OrdersStudio', 'ChoresHome', 'JournalHome', 'MoneyHome'])
  await user.keyboard('{ArrowUp}')
  expect(chosen()).toBe(options().at(-1))
  await user.keyboard('{ArrowDown}')
  expect(chosen()).toBe('Home')
  // Two steps down select the third row. Typing then drops that selection, so the first row is
  // chosen again.
  await user.keyboard('{ArrowDown}{ArrowDown}h')
  expect(chosen()).toBe('Home')
  // The query is now a space and one letter, which still counts as a single letter.
  await user.keyboard('{Backspace} p')
  expect(requestedPages).toEqual([])
})

it('shows that it is searching while rows are loading, and then opens a task on its page', async () => {
  const { user } = open('plan')
  expect(screen.getByRole('combobox')).toHaveValue('plan')
  await screen.findByRole('option', { name: /Water the plants/ })
  // The query becomes “plants in pots”, which no loaded row matches, but page 4 has not answered
  // yet.
  await user.keyboard('ts in pots')
  await waitFor(() => expect(screen.getByRole('status')).toHaveTextContent('Searching…'))
  act(() => answerOrders())
  await waitFor(() =>
    expect(screen.getByRole('status')).toHaveTextContent('Nothing matches “plants in pots”.'),
  )

  // Removes the 8 characters of “ in pots”, which leaves “plants”.
  await user.keyboard('{Backspace>8/}')
  await waitFor(() => expect(chosen()).toBe('Water the plantsHome / Chores'))
  await user.keyboard('{Enter}')
  expect(screen.queryByRole('dialog')).not.toBeInTheDocument()
  expect([tabs.active.path, takeReveal('1')?.rowId]).toEqual(['/p/1', 't1'])
  // Each page is read once, although the query has changed many times, and the budget page is not
  // read.
  expect(requestedPages.toSorted()).toEqual(['1', '2', '4'])
})

it('after an early Enter, runs the first result as soon as everything has loaded', async () => {
  const { user } = open('water')
  await user.keyboard('{Enter}')
  await screen.findByRole('option', { name: /Water the plants/ })
  // The task is already listed, but page 4 is still loading, so the Enter is held back.
  expect(screen.getByRole('dialog')).toBeVisible()
  act(() => answerOrders())
  await waitFor(() => expect(tabs.active.path).toBe('/p/1'))
  expect(screen.queryByRole('dialog')).not.toBeInTheDocument()
})

function OverSettings() {
  const [open, setOpen] = useState(true)
  return (
    <>
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent aria-describedby={undefined}>
          <DialogTitle>Settings</DialogTitle>
        </DialogContent>
      </Dialog>
      <Screen seed="chores" />
    </>
  )
}

it('closes the dialog below it, which would hide the chosen page', () => {
  renderInWorkspace(<OverSettings />, { spaces })
  expect(screen.getByText('Settings')).toBeVisible()
  // With two dialogs open, `hidden` finds the field even if it is marked as hidden from assistive
  // technology.
  fireEvent.keyDown(screen.getByRole('combobox', { hidden: true }), { key: 'Enter' })
  expect(tabs.active.path).toBe('/p/1')
  expect(screen.queryByRole('dialog')).not.toBeInTheDocument()
})

it('opens a note directly', async () => {
  const { user } = open('garden')
  await user.click(await screen.findByRole('option', { name: /Plans for the garden/ }))
  // A note has a path of its own, whereas a task opens its page and leaves the row id for
  // `takeReveal`.
  expect(tabs.active.path).toBe('/p/2/n/n1')
})

it('creates new pages in the first space of the list', async () => {
  const created = aPage('9', 'goals', { name: 'Goals' })
  const create = vi.spyOn(workspace, 'createPage').mockResolvedValue(created)
  vi.spyOn(workspace, 'listSpaces').mockResolvedValue([aSpace('s2', 'Studio', [created])])
  const { user } = open('new goals')
  await user.keyboard('{Enter}')
  await waitFor(() => expect(tabs.active.path).toBe('/p/9'))
  expect(create).toHaveBeenCalledWith('s2', { typeId: 'goals', name: 'Goals' }, expect.any(String))
})

it('offers to turn focus mode on or off, and opens the settings', async () => {
  const { user, openSettings } = open('focus mode')
  await user.keyboard('{Enter}')
  // The palette starts with the same seed again, so the entry is listed without typing.
  await user.click(screen.getByRole('button', { name: 'Search' }))
  const entry = within(screen.getByRole('option', { name: /^Turn focus mode/ }))
  expect(entry.getByText('Turn focus mode off')).toBeInTheDocument()
  expect(entry.getByText('On')).toBeInTheDocument()
  await user.clear(screen.getByRole('combobox'))
  await user.keyboard('dark{Enter}')
  expect(openSettings).toHaveBeenCalledWith('appearance')
})
