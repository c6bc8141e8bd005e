/*
 * Runs the bookshelf page against two fake servers, one for books and one for notes, whose
 * requests wait until a test answers them. Each test opens a book panel through open(), acts as
 * the user, then calls answer() to let the delivery chain finish. The results are read from the
 * server rows and not from the screen, so they show what was really stored. The servers and pages
 * are module variables that are replaced before each test.
 */
import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Note } from '@/features/notes/model'
import { randomId } from '@/lib/randomId'
import { API_BASE } from '@/lib/server/api'
import { stageReveal } from '@/workspace/revealBus'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../../test/renderer/render'
import { BookshelfPage } from '../BookshelfPage'

type Server = ReturnType<typeof heldServer>
let booksServer: Server
let notesServer: Server
let page: Page
let notesPage: Page

beforeEach(() => {
  notesServer = heldServer('/api/notes/', 'notes')
  // The global fetch has to be read right after each heldServer call. Read once at the end, both
  // constants would hold the same function and one server would get no requests.
  const fetchNotes = fetch
  booksServer = heldServer('/api/books/', 'books')
  const fetchBooks = fetch
  vi.stubGlobal('fetch', (url: string, options: RequestInit) =>
    (url.includes('/notes/') ? fetchNotes : fetchBooks)(url, options),
  )
  page = aPage(randomId('p'), 'bookshelf')
  notesPage = aPage(randomId('n'), 'notes', { name: 'Commonplace' })
})

/**
 * Delivery moves between the servers: it reads the notes, writes a note, then marks the quotes in
 * the book. An answer can therefore cause a new request on the other side, and the loop repeats
 * while a notes request is open.
 */
const answer = () =>
  act(async () => {
    do {
      await notesServer.answerAll()
      await booksServer.answerAll()
    } while (notesServer.open().length > 0)
  })
const button = (name: string | RegExp) => screen.getByRole('button', { name })
const quote = (text: string, fields = {}) => ({ id: randomId('q-'), text, page: '', sent: false, ...fields })
const book = () =>
  booksServer.rows()[0] as WireRow & { quotes: { sent: boolean }[]; quote_target: object | null }
/**
 * Lists each note as its title followed by its block texts, so a note with two quotes has 1 + 2 ×
 * 2 = 5 entries. A row without sheets gives just its title.
 */
const noteTexts = () =>
  notesServer
    .rows()
    .map(({ title, sheets }) => [
      title,
      ...((sheets as Note['sheets'] | undefined) ?? []).flatMap(({ blocks }) =>
        blocks.map(({ text }) => text),
      ),
    ])

async function open(fields: object, locked = false) {
  booksServer.add('Kiln')
  Object.assign(book(), { author: 'A. Moreau', created_at: '2026-01-01T08:00:00Z', ...fields })
  page = { ...page, locked }
  const space = aSpace('s', 'Home', [page, notesPage])
  // Staged before rendering, so that the page opens the panel of this book. Delivery runs from
  // that panel.
  stageReveal(page.id, book().id)
  const rendered = renderInWorkspace(<BookshelfPage page={page} space={space} />, { spaces: [space] })
  await answer()
  await screen.findByRole('complementary', { name: 'Book details' })
  // The panel may have started a delivery when it appeared, so its requests are answered before
  // the test goes on.
  await answer()
  return rendered
}

test('copies the quotes into one note of the chosen page, and undo reverts only the edits of the book', async () => {
  const { user } = await open({ quotes: [quote('Clay waits.', { page: '42' })] })
  await user.click(button('Kept in this book only'))
  await user.click(button('Home / Commonplace'))
  await answer()
  expect(noteTexts()).toEqual([['Quotes — Kiln', 'Clay waits.', '— Kiln, A. Moreau, p. 42']])
  expect(notesServer.rows()[0]).toMatchObject({ source: { kind: 'book', bookId: book().id } })
  expect(book()).toMatchObject({
    quotes: [{ sent: true }],
    quote_target: { pageId: notesPage.id, pageName: 'Commonplace', noteId: notesServer.rows()[0]?.id },
  })

  await user.click(button('Another quote'))
  await user.keyboard('Fire  does not.{Control>}{Enter}{/Control}')
  await answer()
  // Skips the title, the first quote and its attribution.
  expect(noteTexts()[0]?.slice(3)).toEqual(['Fire  does not.', '— Kiln, A. Moreau'])
  expect(book().quotes.map(({ sent }) => sent)).toEqual([true, true])
  expect(button('Another quote')).toHaveFocus()
  await user.keyboard('{Control>}z{/Control}')
  await answer()
  // The last change to the book was the delivery marking the quote as sent, yet undo removes the
  // quote itself. The copy in the note stays, hence still 5 entries below.
  expect(book().quotes).toHaveLength(1)
  expect(noteTexts()[0]).toHaveLength(5)
})

test('a deleted note is created again with all quotes, but not because a cached list is out of date', async () => {
  notesServer.add('Quotes — Kiln')
  const target = { pageId: notesPage.id, pageName: 'Commonplace', noteId: 's1' }
  const quotes = [quote('One', { sent: true }), quote('Two', { sent: true })]
  const { queries } = await open({ quotes, quote_target: target })
  // Empties the cached list while the server still has the note. The note must not be taken for
  // deleted, so neither it nor the target may change.
  act(() => void queries.setQueryData(['notes', notesPage.id], []))
  await answer()
  expect([noteTexts(), book().quote_target]).toEqual([[['Quotes — Kiln']], target])

  // Deletes the note behind the app's back; the app finds out from the refetch below.
  void fetch(`${API_BASE}/api/notes/s1/`, { method: 'DELETE' })
  await answer()
  act(() => void queries.refetchQueries({ queryKey: ['notes', notesPage.id] }))
  // The book is read again as well, since the note may only have moved.
  await answer()
  await answer()
  // Both quotes were already marked as sent. They are copied again because forgetting the note
  // clears those marks along with the note id.
  expect(noteTexts()).toEqual([['Quotes — Kiln', 'One', '— Kiln, A. Moreau', 'Two', '— Kiln, A. Moreau']])
  expect(book().quote_target).toEqual({ ...target, noteId: notesServer.rows()[0]?.id })
})

test('a quote that could not be copied is sent with the next one, and a half-typed quote is kept', async () => {
  const quote_target = { pageId: notesPage.id, pageName: 'Commonplace', noteId: null }
  const { user } = await open({ quotes: [], quote_target })
  await user.click(button('Add a quote'))
  await user.keyboard('One')
  await user.click(button('Done'))
  // Opens the panel again after Done. The text "One" was not saved before, so finding it stored
  // with page 7 shows that the draft was kept.
  act(() => stageReveal(page.id, book().id))
  await user.type(await screen.findByLabelText('Page or location'), '7{Enter}')
  // Answers the books alone, so that the quote is stored before the read of the notes is refused.
  // Delivery then stops before it creates a note.
  await act(() => booksServer.answerAll())
  await act(async () => (await notesServer.request('GET')).refuse())
  await answer()
  expect(screen.getByRole('alert')).toHaveTextContent('could not be written to your notes')
  expect([noteTexts(), book().quotes]).toMatchObject([[], [{ text: 'One', page: '7', sent: false }]])

  // A second quote changes the list of unsent ids, which permits another attempt. That attempt
  // carries both quotes.
  await user.click(button('Another quote'))
  await user.keyboard('Two')
  await user.click(button('Save'))
  await answer()
  expect(screen.queryByRole('alert')).toBeNull()
  expect(noteTexts()[0]).toHaveLength(5)
})

test('copies no quotes from a locked page', async () => {
  const quote_target = { pageId: notesPage.id, pageName: 'Commonplace', noteId: null }
  await open({ quotes: [quote('One')], quote_target }, true)
  // The quote is unsent and has a target, so the lock is the one thing that holds it back.
  expect(notesServer.rows()).toEqual([])
})
