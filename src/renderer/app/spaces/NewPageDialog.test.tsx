/*
 * Runs the dialog against a mocked server interface and checks which request goes out, what the
 * user reads meanwhile, and when the callbacks fire. The tests share one set of spaces and two
 * callback mocks, which are reset before each test. Creating and copying are covered with mouse
 * and keyboard, including held keys and double clicks. The copy tests vary what the server reports
 * as copied, because the client has to supply the rest.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { dropHeldKeys } from '@/lib/input/heldKeys'
import { api, ApiError } from '@/lib/server/api'
import { workspace } from '@/workspace/spaces/api'
import type { CopiedPage } from '@/workspace/spaces/operations'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { NewPageDialog } from './NewPageDialog'

/**
 * The names matter. Home already has a page called Tasks, so the type chosen at the start has a
 * taken name and the name field shows. Notes is free in Home, so choosing that type hides the
 * field.
 */
const spaces = [
  aSpace('s1', 'Home', [
    aPage('1', 'tasks', { name: 'Tasks' }),
    aPage('2', 'dashboard', { name: 'Overview' }),
  ]),
  aSpace('s2', 'Budget talks', [
    aPage('3', 'notes', { name: 'Minutes' }),
    aPage('4', 'budget', { name: 'Money' }),
  ]),
]

/**
 * The keys are random, so the tests can only check that one was sent.
 */
const KEY = expect.any(String) as string
const onCreated = vi.fn()
const onOpenChange = vi.fn()

// The reset comes first because it also clears mock implementations. The new page takes over the
// type and name of the request, so a test can read the name that was sent from `onCreated`.
beforeEach(() => {
  vi.resetAllMocks()
  vi.spyOn(workspace, 'listSpaces').mockResolvedValue(spaces)
  vi.spyOn(workspace, 'createPage').mockImplementation((_, { typeId, name }) =>
    Promise.resolve(aPage('new', typeId, { name })),
  )
})

const open = () =>
  renderInWorkspace(<NewPageDialog spaceId="s1" onOpenChange={onOpenChange} onCreated={onCreated} />, {
    spaces,
  })
const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * Sets what the server reports as copied. A flag that is false makes the client copy that part
 * itself.
 */
const copied = (flags: CopiedPage['copied']) =>
  vi.spyOn(workspace, 'copyPage').mockResolvedValue({ ...aPage('new', 'tasks'), copied: flags })

it('creates a page of a type, with a name that is free', async () => {
  onTestFinished(dropHeldKeys())
  fireEvent.keyDown(document.body, { key: 'Enter' })
  const { user } = open()
  const name = screen.getByRole('textbox', { name: 'Page name' })
  expect([name, document.activeElement]).toEqual([name, name])
  expect(name).toHaveValue('Tasks 2')
  // Typing replaces “Tasks 2” instead of adding to it, because the field selects its text when it
  // gets the focus.
  await user.keyboard('Shop')
  expect(name).toHaveValue('Shop')
  // A new choice drops the typed name, and “Notes” is free, so the sentence appears without a
  // field.
  await user.click(button(/^Notes.*Documents/))
  expect(screen.getByText('Adds a Notes page to Home.')).toBeInTheDocument()
  await user.click(button(/^Tasks.*table/))
  expect(screen.getByRole('textbox', { name: 'Page name' })).toHaveValue('Tasks 2')

  await user.clear(screen.getByRole('textbox', { name: 'Page name' }))
  // The spaces around the name must not reach the server.
  await user.type(screen.getByRole('textbox', { name: 'Page name' }), ' Errands {Enter}')
  await waitFor(() => expect(onOpenChange).toHaveBeenCalledWith(false))
  expect(workspace.createPage).toHaveBeenCalledWith('s1', { typeId: 'tasks', name: 'Errands' }, KEY)
  expect(onCreated).toHaveBeenCalledWith(expect.objectContaining({ id: 'new', name: 'Errands' }))
})

it('creates a page by keyboard', async () => {
  const { user } = open()
  button(/^Notes.*Documents/).focus()
  // The first Enter only chooses the type. The second finds it chosen already and creates the
  // page.
  await user.keyboard('{Enter}')
  expect(workspace.createPage).not.toHaveBeenCalled()
  await user.keyboard('{Enter}')
  await waitFor(() => expect(onCreated).toHaveBeenCalled())
  expect(workspace.createPage).toHaveBeenCalledExactlyOnceWith('s1', { typeId: 'notes', name: 'Notes' }, KEY)
})

it('creates nothing while the Enter key that has opened the dialog is held down', async () => {
  onTestFinished(dropHeldKeys())
  fireEvent.keyDown(document.body, { key: 'Enter' })
  const { user } = open()
  const name = screen.getByRole('textbox', { name: 'Page name' })
  // The key handler of the name field does not look at `repeat`, which is why this test calls
  // `dropHeldKeys` before the first key press.
  fireEvent.keyDown(name, { key: 'Enter', repeat: true })
  expect(workspace.createPage).not.toHaveBeenCalled()
  await user.keyboard('{Enter}')
  await waitFor(() => expect(onCreated).toHaveBeenCalled())
})

it('says why the server has refused, keeps the name and allows another try', async () => {
  const no = new ApiError(400, { name: ['This may hold at most 1000 characters.'] })
  // Only the first request fails. The next one uses the implementation from `beforeEach` again.
  vi.mocked(workspace.createPage).mockRejectedValueOnce(no)
  const { user } = open()
  await user.keyboard('Shop{Enter}')
  expect(await screen.findByRole('alert')).toHaveTextContent('This may hold at most 1000 characters.')
  const name = screen.getByRole('textbox', { name: 'Page name' })
  expect([name, document.activeElement]).toEqual([name, name])
  expect([onOpenChange.mock.calls, onCreated.mock.calls]).toEqual([[], []])
  // The letter is added to “Shop”, which shows that the text was neither cleared nor selected
  // again after the error.
  await user.keyboard('s{Enter}')
  await waitFor(() => expect(onCreated).toHaveBeenCalledWith(expect.objectContaining({ name: 'Shops' })))
  const keys = vi.mocked(workspace.createPage).mock.calls.map(([, , key]) => key)
  // A refused request created nothing, so the second try must carry a new key.
  expect(new Set(keys).size).toBe(2)
})

it('finds pages by name, space and type', async () => {
  const { user } = open()
  const search = screen.getByRole('textbox', { name: 'Find a page' })
  const found = () =>
    ['Tasks', 'Overview', 'Minutes', 'Money'].filter((name) => screen.queryByRole('button', { name }))
  // “Minutes” matches only through the name of its space, “Budget talks”. Case and outer spaces do
  // not count.
  await user.type(search, ' BUDGET ')
  expect(found()).toEqual(['Minutes', 'Money'])
  await user.clear(search)
  await user.type(search, 'xyz')
  expect(screen.getByText('No page matches “xyz”.')).toBeInTheDocument()
})

it('copies the settings itself if the server did not', async () => {
  copied({ entries: true, settings: false })
  // Page 1 is the source. The copy gets the id “new”, so its settings are expected under that id
  // below.
  localStorage.setItem('nuvra:tasks-settings:1', '{"wide":true}')
  const put = vi.spyOn(api, 'put')
  const { user } = open()
  await user.click(button('Tasks'))
  await user.click(screen.getByRole('switch', { name: 'Bring its entries across' }))
  await user.click(button('Create copy'))
  await waitFor(() => expect(onCreated).toHaveBeenCalled())
  expect(workspace.copyPage).toHaveBeenCalledWith(
    '1',
    { spaceId: 's1', name: 'Tasks 2', entries: true, setup: true },
    KEY,
  )
  expect(localStorage.getItem('nuvra:tasks-settings:new')).toBe('{"wide":true}')
  // The server reported the entries as copied, so sending them again would be wrong.
  expect(put).not.toHaveBeenCalled()
})

it('copies the rows itself if the server did not', async () => {
  copied({ entries: false, settings: true })
  vi.spyOn(api, 'get').mockResolvedValue([{ id: '7', title: 'Milk' }])
  const put = vi.spyOn(api, 'put').mockResolvedValue([])
  const { user } = open()
  await user.click(button('Tasks'))
  await user.click(screen.getByRole('switch', { name: 'Bring its entries across' }))
  // The switch was turned on before the double click. Choosing the page again must not reset it,
  // and the clicks together must create one copy only.
  await user.dblClick(button('Tasks'))
  await waitFor(() => expect(onCreated).toHaveBeenCalledOnce())
  expect(put).toHaveBeenCalledWith(expect.stringContaining('/api/tasks/bulk/?page=new'), {
    tasks: [expect.objectContaining({ title: 'Milk' })],
  })
})

it('copies the double-clicked page, even if its options appear under the pointer', async () => {
  copied({ entries: true, settings: true })
  open()
  fireEvent.click(button('Minutes'), { detail: 1 })
  const option = screen.getByRole('switch', { name: 'Bring its entries across' })
  // Simulates the second click of a double click that lands on the switch, because the layout
  // moved after the first. The copy must start, and `entries` must stay false.
  fireEvent.click(option, { detail: 2 })
  await waitFor(() => expect(onCreated).toHaveBeenCalledOnce())
  expect(workspace.copyPage).toHaveBeenCalledWith('3', expect.objectContaining({ entries: false }), KEY)
})

it('does not offer to copy the entries of a dashboard', async () => {
  const { user } = open()
  await user.click(button('Overview'))
  expect(screen.getByRole('switch', { name: 'Bring its entries across' })).toBeDisabled()
  expect(screen.getByText('This page has no entries of its own.')).toBeInTheDocument()
})
