/*
 * Runs the whole bookshelf page against a fake server that holds its answers back. A test opens
 * the page with a few rows, acts as a user would, and calls `answer` to let the pending requests
 * finish. What is checked before that call is what the page shows on its own; what is checked
 * after it includes the rows the server has stored.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { pageSettingsKey } from '@/lib/settings/pageSettings'
import { heldServer } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderPage } from '../../../../test/renderer/render'
import { BookshelfPage } from './BookshelfPage'

let server: ReturnType<typeof heldServer>
const answer = () => act(() => server.answerAll())

beforeEach(() => {
  server = heldServer('/api/books/', 'books')
})

/**
 * Stores the settings and the rows before rendering, because the page loads both when it opens.
 * The random page id keeps the settings of one test out of the next.
 */
async function open(rows: readonly Record<string, unknown>[], settings: object = {}) {
  const page = aPage(randomId('p'), 'bookshelf', { name: 'Shelf' })
  localStorage.setItem(pageSettingsKey('bookshelf', page.id), JSON.stringify(settings))
  server.add(...rows.map(({ title }) => String(title)))
  server
    .rows()
    .forEach((row, index) =>
      Object.assign(row, { status: 'tbr', created_at: `2026-01-0${9 - index}` }, rows[index]),
    )
  const space = aSpace('s', 'Home', [page])
  const { user } = renderPage(<BookshelfPage page={page} space={space} />, { spaces: [space] })
  await answer()
  await screen.findByRole('tab', { name: 'Shelf' })
  return user
}

const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * A function, so that each use finds the panel as it is at that moment.
 */
const panel = () => within(screen.getByRole('complementary', { name: 'Book details' }))
/**
 * The titles in document order, which is how the order of the table is checked.
 */
const names = () => [...document.querySelectorAll('.dt-title')].map(({ textContent }) => textContent)

test('a finished book keeps its place until the user searches for another one', async () => {
  const user = await open([{ title: 'Emma', length: 476, status: 'reading' }, { title: 'Ulysses' }], {
    view: 'table',
  })
  await user.click(screen.getByRole('checkbox', { name: 'Mark "Emma" read' }))
  // Checked before the server answers, so the book must not jump away at the click either.
  expect(names()).toEqual(['Emma', 'Ulysses'])
  await answer()
  // Marking the book read also moves the position to its length, 476, and sets today as the
  // finishing date.
  expect(server.rows()[0]).toMatchObject({ status: 'read', position: 476, date_finished: todayISO() })
  await user.click(button('Search books'))
  await user.keyboard('s')
  // The search text is empty again, so both books are listed and only their order can have
  // changed.
  await user.keyboard('{Backspace}')
  await waitFor(() => expect(names()).toEqual(['Ulysses', 'Emma']))
})

test('the shelf shows a book with a blank title as untitled', async () => {
  // One title belongs to a book being read and one to a book with the default status, so both have
  // to fall back.
  await open([{ title: ' ', status: 'reading' }, { title: ' ' }])
  expect(await screen.findAllByRole('heading', { name: 'Untitled book' })).toHaveLength(2)
})

test('a book on the shelf can be renamed from its menu, and logging the first pages starts it', async () => {
  const user = await open([{ title: 'Emma', status: 'reading' }, { title: 'Ulysses' }])
  expect(await screen.findByRole('region', { name: 'Reading now' })).toHaveTextContent(
    '0 pages in · length not set',
  )
  // Limited to this region because the book being read may have an actions button too. `getByRole`
  // fails on more than one match.
  await user.click(
    within(screen.getByRole('region', { name: 'The shelf' })).getByRole('button', { name: /^Actions/ }),
  )
  await user.click(await screen.findByRole('menuitem', { name: 'Rename' }))
  const title = panel().getByRole('textbox', { name: 'Title' })
  expect(title).toHaveFocus()
  await user.clear(title)
  await user.type(title, 'Ithaca{Enter}')

  // The panel still shows the renamed book, whose status is the default `tbr` until pages are
  // logged.
  await user.click(panel().getByRole('button', { name: 'Log' }))
  await user.type(await screen.findByPlaceholderText('Pages'), '12{Enter}')
  expect(await screen.findByRole('region', { name: 'Reading now' })).toHaveTextContent('Ithaca')
  await answer()
  expect(server.rows()[1]).toMatchObject({ title: 'Ithaca', status: 'reading', position: 12 })
})

test('a link that cannot be stored stays in its field, and Escape restores the previous amount', async () => {
  const user = await open([{ title: 'Emma', length: 300, position: 20 }])
  await user.dblClick(button('Emma'))
  const link = panel().getByRole('textbox', { name: 'E-book link' })
  // The rejected text is kept and marked invalid, so the user can correct it.
  await user.type(link, 'javascript:alert(1){Enter}')
  expect(link).toHaveValue('javascript:alert(1)')
  expect(link).toBeInvalid()
  await user.clear(link)
  // An address without a scheme is completed with https.
  await user.type(link, 'example.org{Enter}')
  expect(link).toHaveValue('https://example.org')

  const bookmark = panel().getByRole('textbox', { name: 'On page' })
  await user.type(bookmark, '9{Escape}')
  expect(bookmark).toHaveValue('20')
  await user.clear(bookmark)
  // The letter is dropped, which leaves 500, and that is capped at the length of 300. Had reading
  // stopped at the letter, the result would be 5.
  await user.type(bookmark, '5x00{Enter}')
  expect(bookmark).toHaveValue('300')
  await answer()
  expect(server.rows()[0]).toMatchObject({ ebook_url: 'https://example.org', position: 300 })
})

test('a cover is deleted once the server has confirmed that, and undo restores it', async () => {
  const user = await open([{ title: 'Emma', has_cover: true }])
  // Has to come after `open`, since the key contains the id that the server gave the row.
  localStorage.setItem(`nuvra:book-cover:${server.rows()[0]?.id}`, 'data:image/jpeg;base64,emma')
  const countStoredCovers = () => Object.keys(localStorage).filter((key) => key.includes('book-cover')).length
  const shown = () => document.querySelectorAll('article img').length

  await user.dblClick(button('Emma'))
  await user.click(panel().getByRole('button', { name: 'Remove the cover' }))
  // The stored cover must survive until the server has answered, in case the deletion fails.
  expect(countStoredCovers()).toBe(1)
  await answer()
  expect([shown(), countStoredCovers()]).toEqual([0, 0])

  fireEvent.keyDown(document.body, { key: 'z', ctrlKey: true })
  await answer()
  await waitFor(() => expect([shown(), countStoredCovers()]).toEqual([1, 1]))
})

test('Enter in an amount does not answer the question about the example rows', async () => {
  const user = await open([{ title: 'Emma', length: 300, is_sample: true }])
  await user.dblClick(button('Emma'))
  const length = panel().getByRole('textbox', { name: 'Length' })
  await user.clear(length)
  await user.type(length, '320{Enter}')
  // The question must still be open here. If Enter in the field had answered it too, this button
  // would not be found.
  await user.click(await screen.findByRole('button', { name: 'Keep them' }))
  await answer()
  expect(server.rows()[0]).toMatchObject({ length: 320 })
})
