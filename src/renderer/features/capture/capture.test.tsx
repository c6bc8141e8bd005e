/*
 * Tests the inbox and the capture editor as the user meets them, with real routes and a held
 * server whose requests stay open until a test answers or refuses them. `open` stores rows,
 * renders the workspace at an address and answers the first requests. The tests then type, force
 * the save with `waitForSave`, let the server reply with `answer`, and compare its rows with the
 * address and the fields. When text is sent to a page, `takeHandoff` plays the part of that page,
 * since the route behind the new address only shows a placeholder.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { Route, Routes } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { takeHandoff } from '@/workspace/revealBus'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { heldServer, type WireRow } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { captures } from './data'
import { CaptureNotePage } from './editor/CaptureNotePage'
import { QuickCapturePage } from './inbox/QuickCapturePage'
import { useStartCapture } from './startCapture'

let server: ReturnType<typeof heldServer>
// The rows are counted from zero in each test: `open` finds them by index, and the first one has
// the id `s1`.
beforeEach(() => {
  server = heldServer('/api/captures/', '')
})

/** Replaces the shell: it can start a new capture, and shows the paths of the open tabs. */
function FakeShell() {
  const start = useStartCapture()
  const { tabs } = useTabs()
  return (
    <>
      <button onClick={start}>Start</button>
      <p data-testid="tabs">{tabs.map(({ path }) => path).join(' ')}</p>
    </>
  )
}

/**
 * Stores the given rows, renders the app at `path` and answers the requests that are open by then.
 * The rows are stored before rendering, so that the first list already has them.
 */
async function open(path: string, ...stored: Partial<WireRow>[]) {
  for (const [index, fields] of stored.entries()) {
    // Adds an empty row and then overwrites its fields. The default creation time comes before
    // `fields`, so a test can set its own.
    server.add('')
    Object.assign(server.rows()[index] as WireRow, { created_at: '2026-03-09T08:30:00.000Z', ...fields })
  }
  const pages = [
    aPage('t', 'tasks', { name: 'This week' }),
    aPage('n', 'notes', { name: 'Notes', locked: true }),
  ]
  const { user } = renderInWorkspace(
    <>
      <FakeShell />
      <Routes>
        <Route path="/quick-capture" element={<QuickCapturePage />} />
        <Route path="/quick-capture/:captureId" element={<CaptureNotePage />} />
        <Route path="*" element={<p>Elsewhere</p>} />
      </Routes>
    </>,
    { spaces: [aSpace('s', 'Home', pages)], path },
  )
  await act(() => server.answerAll())
  return user
}

/**
 * Runs in `act`, so that what the replies change is rendered before the next check.
 */
const answer = () => act(() => server.answerAll())
const title = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Title' })
const body = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Text' })
/**
 * One string per row, without empty parts. A title of a single space still counts as a part, so it
 * leaves two spaces before the bar.
 */
const texts = () => server.rows().map((row) => [row['title'], row['body']].filter(Boolean).join(' | '))
/**
 * Forces the save and returns once a request with this method is open. It does not answer the
 * request, so a test can type more or refuse it in the meantime.
 */
const waitForSave = async (method: string) => {
  // Drafts are saved at once when the window loses the focus.
  fireEvent.blur(window)
  await waitFor(() => expect(server.open().join()).toContain(method))
}
/** Chooses menu items with the keyboard. */
const pick = async (user: Awaited<ReturnType<typeof open>>, ...names: string[]) => {
  // The last name is chosen with Enter, and each one before it opens its submenu with the right
  // arrow. The items of a submenu appear later, so each name is waited for.
  for (const [index, name] of names.entries()) {
    const entry = await screen.findByRole('menuitem', { name })
    act(() => entry.focus())
    await user.keyboard(index < names.length - 1 ? '{ArrowRight}' : '{Enter}')
  }
}

test('the inbox shows pinned captures first, then the newest, with as much text as they need', async () => {
  // Noon in UTC falls on the same calendar day in time zones from UTC-12 to UTC+11, so the
  // expected dates hold there.
  const at = (day: string) => ({ created_at: `${day}T12:00:00.000Z` })
  const long = 'x'.repeat(100)
  await open(
    '/quick-capture',
    { title: 'Old', body: 'With\nlines', ...at('2020-03-08') },
    { body: '\nPlumber\n', ...at('2020-03-10') },
    { body: long, ...at('2020-03-09') },
    { title: 'Pinned', pinned: true, triaged_to: 't', triaged_to_name: 'This week', ...at('2020-03-01') },
  )
  // The pinned capture is the oldest and still comes first. Without a title, the text provides the
  // heading: `Plumber` fits and is not repeated, while 100 letters are cut after 80 and then shown
  // in full below.
  expect((await screen.findAllByRole('article')).map(({ textContent }) => textContent)).toEqual([
    'PinnedMar 1, 2020Filed in This week',
    'PlumberMar 10, 2020',
    `${'x'.repeat(80)}…Mar 9, 2020${long}`,
    'OldMar 8, 2020With\nlines',
  ])
})

test('a capture that is sent to a page as a whole is marked as filed once that page has stored it', async () => {
  const user = await open('/quick-capture', { title: 'Paper', body: 'Heavy, grey' })
  await user.click(await screen.findByRole('button', { name: 'Capture actions' }))
  await pick(user, 'Send to a page', 'Add to Tasks', 'Home / This week')
  await waitFor(() => expect(location.hash).toBe('#/p/t'))
  // Arriving at the page is not enough to mark the capture as filed. The PATCH follows only when
  // `onStored` is called.
  expect(server.open()).toEqual([])
  act(() => takeHandoff('t')?.onStored?.())
  expect((await server.request('PATCH')).body).toEqual({ triaged_to: 't' })
})

test('the question before a filed capture is deleted says that its page keeps the text', async () => {
  const filed = { triaged_to: 't', triaged_to_name: 'This week' }
  const user = await open('/quick-capture', { title: 'Paper', ...filed })
  await user.click(await screen.findByRole('button', { name: 'Capture actions' }))
  await pick(user, 'Delete')
  expect(await screen.findByText(/^What was filed in This week stays there/)).toBeVisible()
})

test('typing creates a capture, and the fields stay mounted when its address changes', async () => {
  const user = await open('/quick-capture/new')
  expect(title()).toHaveFocus()
  expect(screen.getByText('Saves as you write')).toBeVisible()
  await user.keyboard(' {Enter}Tides')
  // Keeps the element itself, so that the checks with `toBe` below fail if the field is mounted
  // again.
  const typing = body()
  await waitForSave('POST')
  // Typed while the POST is still open, so this character has to reach the server in a PATCH of
  // its own.
  await user.keyboard('?')
  await answer()
  await waitForSave('PATCH')
  await answer()
  expect(location.hash).toBe('#/quick-capture/s1')
  expect(texts()).toEqual(['  | Tides?'])
  expect(body()).toBe(typing)
  expect(typing).toHaveFocus()
  expect(screen.getByText(/^Saved \d\d:\d\d$/)).toBeVisible()

  // A capture without title and text is deleted on the server, and the address goes back to that
  // of a new one. The field must survive this change too.
  await user.clear(title())
  await user.clear(typing)
  await waitForSave('DELETE')
  await answer()
  expect(location.hash).toBe('#/quick-capture/new')
  expect([texts(), body() === typing, document.activeElement]).toEqual([[], true, typing])
  expect(screen.getByText('Saves as you write')).toBeVisible()
})

test('every start creates a new capture, however quickly the next one follows', async () => {
  const user = await open('/quick-capture/new')
  const start = async () => {
    // The click and the first key follow each other without waiting for the new editor. The title
    // must then be exactly `N`, with nothing left from the capture before.
    fireEvent.click(screen.getByRole('button', { name: 'Start' }))
    // The user may type before the field is rendered.
    await user.keyboard('N')
    await waitFor(() => expect(title()).toHaveValue('N'))
    expect(title()).toHaveFocus()
  }
  for (let count = 0; count < 7; count++) {
    await start()
    await user.keyboard(`o ${count}`)
  }
  await start()
  // On a slow machine, the last capture may already be saved. This saves it on every machine.
  fireEvent.blur(window)
  await answer()
  // Seven captures come from the loop and the eighth from the last start, which got only its first
  // letter.
  expect(texts()).toEqual(['No 0', 'No 1', 'No 2', 'No 3', 'No 4', 'No 5', 'No 6', 'N'])
})

test('keys that are pressed before the fields are rendered have the same effect as in the fields', async () => {
  await open('/quick-capture')
  // The keys go to the document body, not to a field. `x` is taken back by Backspace, Shift adds
  // nothing, and Enter moves on to the text, which leaves `A` for the title and `B` for the text.
  act(() => {
    screen.getByRole('button', { name: 'Start' }).click()
    for (const key of ['A', 'x', 'Backspace', 'Shift', 'Enter', 'B'])
      fireEvent.keyDown(document.body, { key })
  })
  await waitFor(() => expect(body()).toHaveFocus())
  expect([title().value, body().value]).toEqual(['A', 'B'])
})

test('keeps the text when the first save is refused', async () => {
  const user = await open('/quick-capture/new')
  await user.keyboard('Kept')
  await waitForSave('POST')
  // Only this request is refused. Whatever is open after it gets a normal answer, and the message
  // must still be there.
  await act(async () => (await server.request('POST')).refuse())
  await answer()
  expect(screen.getByRole('alert')).toHaveTextContent('Not saved yet')
  expect(title()).toHaveValue('Kept')
})

test('a capture that was deleted elsewhere is created again when the user continues to type', async () => {
  const user = await open('/quick-capture/s1', { title: 'Paper' })
  await user.type(body(), 'Grey')
  await waitForSave('PATCH')
  await answer()
  // Deletes the row through the collection and not through the editor, whose draft therefore keeps
  // its text.
  act(() => captures.delete.mutate('s1'))
  await answer()
  expect(location.hash).toBe('#/quick-capture/new')
  expect([title().value, body().value, texts()]).toEqual(['Paper', 'Grey', []])
  // One more character is enough to create the capture again, with the whole text and not just the
  // change.
  await user.keyboard('!')
  await waitForSave('POST')
  await answer()
  expect(texts()).toEqual(['Paper | Grey!'])
})

test('sends only the selected text, and Escape clears the selection before it opens the inbox', async () => {
  const user = await open('/quick-capture/s1', { title: 'Paper', body: 'Heavy, grey' })
  const select = () => {
    act(() => body().focus())
    // Selects the characters 0 to 5 of `Heavy, grey`, which is `Heavy`. The editor reads the
    // selection in its `onSelect` handler, so the event is fired here as well.
    body().setSelectionRange(0, 5)
    fireEvent.select(body())
  }
  select()
  expect(screen.getByRole('toolbar')).toHaveTextContent('“Heavy”')
  await user.keyboard('{Escape}')
  expect(screen.queryByRole('toolbar')).toBeNull()
  expect(location.hash).toBe('#/quick-capture/s1')
  select()
  await user.click(within(screen.getByRole('toolbar')).getByRole('button', { name: 'Tasks' }))
  await waitFor(() => expect(location.hash).toBe('#/p/t'))
  // Only the selected text is handed over, without the title of the capture.
  expect(takeHandoff('t')?.fields).toEqual({ title: 'Heavy', notes: '' })
  expect(server.open()).toEqual([])
})

test('sends the whole capture with its latest text, and marks it as filed', async () => {
  const user = await open('/quick-capture/s1', { title: 'Paper' })
  // This text has not been saved on purpose before the capture is sent, so the handoff must take
  // it from the draft.
  await user.type(body(), 'Grey')
  await user.click(await screen.findByRole('button', { name: 'Capture actions' }))
  await pick(user, 'Send this capture to', 'Add to Tasks', 'Home / This week')
  await waitFor(() => expect(location.hash).toBe('#/p/t'))
  const handoff = takeHandoff('t')
  expect(handoff?.fields).toEqual({ title: 'Paper Grey', notes: '' })
  act(() => handoff?.onStored?.())
  await answer()
  // The row has both the typed text and the page, so marking the capture as filed does not undo
  // the edit.
  expect(server.rows()[0]).toMatchObject({ body: 'Grey', triaged_to: 't' })
})

test('a capture that does not exist shows a message with a way back to the inbox', async () => {
  // The server has no rows here, so the list loads but has no `s9`, and the inbox behind the
  // button is empty.
  const user = await open('/quick-capture/s9')
  expect(await screen.findByText('This capture is gone')).toBeVisible()
  await user.click(screen.getByRole('button', { name: 'Back to the inbox' }))
  expect(await screen.findByText('Nothing captured yet')).toBeVisible()
})
