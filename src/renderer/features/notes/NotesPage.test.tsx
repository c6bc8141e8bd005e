/*
 * Tests the notes page in a rendered workspace, against a server that holds each request until the
 * test answers it. That lets a test check the screen both before and after a reply. The `open`
 * helper sets the shared `page`, fills the server, renders the wall and waits for the cards.
 * `address` and the calls that stage a handoff or a reveal read `page`, so a test must call `open`
 * or set `page` itself before it uses them.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react'
import { Route, Routes } from 'react-router'
import { beforeEach, expect, test } from 'vitest'
import { randomId } from '@/lib/randomId'
import { stageHandoff, stageReveal } from '@/workspace/revealBus'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace, renderPage } from '../../../../test/renderer/render'
import { NoteEditorPage } from './editor/NoteEditorPage'
import { emptyBlock, emptySheet } from './model'
import { NotesPage } from './NotesPage'

let server: ReturnType<typeof heldServer>
let page: Page
/**
 * Runs inside `act`, so that React has applied the updates caused by the replies before the next
 * expectation reads the screen.
 */
const answer = () => act(() => server.answerAll())

beforeEach(() => {
  server = heldServer('/api/notes/', 'notes')
})

async function open(rows: readonly Partial<WireRow>[], fields: Partial<Page> = {}) {
  page = aPage(randomId('p'), 'notes', fields)
  server.add(...rows.map(({ title }) => String(title)))
  // Each row gets a stamp one day later than the row before it, so the last row passed in is the
  // most recently edited. The test's own fields are assigned last and win over these defaults. The
  // stamp has room for one digit, which limits this to nine rows.
  server.rows().forEach((row, index) => {
    const stamp = `2026-01-0${index + 1}T08:00:00`
    Object.assign(row, { sheets: [emptySheet()], created_at: stamp, updated_at: stamp }, rows[index])
  })
  const space = aSpace('s', 'Home', [page])
  const rendered = renderPage(<NotesPage page={page} space={space} />, {
    spaces: [space],
    path: `/p/${page.id}`,
  })
  // The list request has to be answered first, since the cards cannot appear while it is held.
  await answer()
  await waitFor(() => expect(titles()).toHaveLength(rows.length))
  return rendered.user
}

const titles = () => screen.queryAllByRole('article').map((card) => card.querySelector('h2')?.textContent)
const button = (name: string) => screen.getByRole('button', { name })
/**
 * The part of the address after the page, so `#/p/<page id>/n/s1` becomes `/n/s1`.
 */
const address = () => location.hash.replace(`#/p/${page.id}`, '')

test('pinned notes come first, then the most recently edited, and the search covers every sheet', async () => {
  const sheets = [emptySheet(), emptySheet('More', [emptyBlock('table', { rows: [['Ravi']] })])]
  const user = await open([{ title: 'Old', pinned: true }, { title: 'Mid', sheets }, { title: 'New' }])
  // “Old” has the earliest stamp, January 1, and leads because it is pinned. “New” (January 3)
  // then comes before “Mid” (January 2).
  expect(titles()).toEqual(['Old', 'New', 'Mid'])
  await user.click(button('Search notes'))
  // The word occurs in a table cell on the second sheet of “Mid”, with a capital letter, so this
  // covers later sheets, tables and letter case at once.
  await user.type(screen.getByRole('textbox', { name: 'Search notes' }), 'ravi')
  expect(titles()).toEqual(['Mid'])
})

test('a focused card opens with Enter and can be deleted with the Delete key', async () => {
  const user = await open([{ title: 'Plan' }, { title: '' }])
  // Focus alone is enough here: the card has not been selected, so the Delete key has to find its
  // note through the focused element.
  button('Plan').focus()
  await user.keyboard('{Delete}')
  expect(screen.getByText('Delete “Plan”?')).toBeVisible()
  await user.keyboard('{Escape}')
  button('Untitled').focus()
  await user.keyboard('{Enter}')
  expect(address()).toBe('/n/s2')
})

test('a note sent from another page is created and opened at once, even during a search', async () => {
  const user = await open([{ title: 'Plan' }])
  await user.click(button('Search notes'))
  await user.type(screen.getByRole('textbox', { name: 'Search notes' }), 'pl')
  // “Sent” does not match the search for “pl”, yet its card has to show up.
  act(() => stageHandoff(page.id, { title: 'Sent', notes: 'Two\nlines' }))
  expect(titles()).toEqual(['Sent', 'Plan'])
  // The request is still held, so the note is open under a temporary id that starts with `tmp-`.
  expect(address()).toMatch(/^\/n\/tmp-/)
  await answer()
  expect(server.rows().at(-1)).toMatchObject({
    title: 'Sent',
    sheets: [{ name: 'Sheet 1', blocks: [{ type: 'text', text: 'Two\nlines' }] }],
  })
})

test('text that is typed into a note while it is being created is saved', async () => {
  // Sets up the page without `open`, because this test also needs the editor's route to follow the
  // note from the wall.
  page = aPage(randomId('p'), 'notes')
  const space = aSpace('s', 'Home', [page])
  const routes = (
    <Routes>
      <Route path="/p/:pageId" element={<NotesPage page={page} space={space} />} />
      <Route path="/p/:pageId/n/:itemId" element={<NoteEditorPage page={page} space={space} />} />
    </Routes>
  )
  const { user } = renderInWorkspace(routes, { spaces: [space], path: `/p/${page.id}` })
  await answer()
  act(() => stageHandoff(page.id, { title: 'Sent', notes: 'Two' }))
  // Types while the create request is unanswered, so these words are not part of what that request
  // sent.
  await user.type(await screen.findByDisplayValue('Two'), ' words')
  await answer()
  // The reply replaces the temporary id, and the address has to follow it.
  await waitFor(() => expect(address()).toBe('/n/s1'))
  // Waits for the save of the typed words to be sent; answering earlier could find no request to
  // answer.
  await waitFor(() => expect(server.open()).not.toEqual([]))
  await answer()
  // The focus shows that the field outlived the change of id.
  expect(screen.getByDisplayValue('Two words')).toHaveFocus()
  expect(server.rows()).toMatchObject([{ title: 'Sent', sheets: [{ blocks: [{ text: 'Two words' }] }] }])
})

test('a revealed note opens, and "New note" opens the editor without creating a note', async () => {
  const user = await open([{ title: 'Plan' }])
  act(() => stageReveal(page.id, 's1'))
  expect(address()).toBe('/n/s1')
  await user.click(button('New note'))
  expect(address()).toBe('/n/new')
  // No request is waiting, so opening the editor has not created anything on the server.
  expect(server.open()).toEqual([])
})

test('a duplicate has the same content with new block ids, but no calendar event', async () => {
  const sheets = [emptySheet('A', [emptyBlock('todo', { text: 'Ink', done: true })])]
  const user = await open([
    { title: 'Plan', sheets, pinned: true, calendar_page_id: 'c', calendar_event_id: 'e' },
  ])
  await user.click(button('Actions for Plan'))
  await user.click(await screen.findByText('Duplicate'))
  await answer()
  const [first, copy] = server.rows() as [WireRow, WireRow]
  expect(copy).toMatchObject({
    title: 'Plan (copy)',
    pinned: true,
    calendar_event_id: null,
    sheets: [{ name: 'A', blocks: [{ type: 'todo', text: 'Ink', done: true }] }],
  })
  // Collects the ids as text from the serialized sheets, then checks that the first id of the
  // original does not occur in the copy.
  const idsOf = (row: WireRow) => JSON.stringify(row['sheets']).match(/"id":"[^"]+"/g)
  expect(idsOf(copy)).not.toEqual(expect.arrayContaining([idsOf(first)?.[0]]))
})

test('notes on a locked page cannot be added, changed or deleted', async () => {
  await open([{ title: 'Plan' }], { locked: true })
  fireEvent.contextMenu(screen.getByRole('article'))
  expect(screen.queryByRole('menu')).toBeNull()
  // Sent to the body, so no card has the focus and the key goes through the page's own handler.
  fireEvent.keyDown(document.body, { key: 'Delete' })
  expect(screen.queryByRole('dialog')).toBeNull()
  // On a locked page the handoff must end in a message that names the note, with no request sent.
  act(() => stageHandoff(page.id, { title: 'Sent' }))
  expect(screen.getByText(/“Sent” was not added/)).toBeVisible()
  expect(server.open()).toEqual([])
})
