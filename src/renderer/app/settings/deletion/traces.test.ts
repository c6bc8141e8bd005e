import { expect, test, vi } from 'vitest'
import { emptyTrip } from '@/features/trips/model'
import { mediaStore } from '../../../../../test/renderer/mediaStore'
import { aPage } from '../../../../../test/renderer/render'
import { findTraces } from './traces'

/** Stores on this device what each account would have there, with one page and one row of it. */
function storeData(...accounts: [account: string, page: string, row: string][]) {
  // Builds one object with an entry for each account, from its page and its row.
  const map = (entry: (page: string, row: string) => [string, unknown]) =>
    Object.fromEntries(accounts.map(([, page, row]) => entry(page, row)))
  // Most keys contain the id of a page, a row or an account, so they can be removed whole. The
  // unsent page settings, the drafts and the finished sessions are single keys shared by all
  // accounts, from which only the entries of one account may go.
  const data = {
    ...map((page) => [`nuvra:banner-img:${page}`, 'a banner']),
    ...map((page) => [`nuvra:banner-img:focus:${page}`, 'a background']),
    ...map((_, row) => [`nuvra:banner-img:note:${row}`, 'the cover of a note']),
    ...map((_, row) => [`nuvra:book-cover:${row}`, 'the cover of a book']),
    ...map((page) => [`nuvra:notes-settings:${page}`, {}]),
    ...Object.fromEntries(accounts.map(([account]) => [`nuvra:tips-seen:${account}`, []])),
    'nuvra:unsent-page-settings': map((page) => [`nuvra:notes-settings:${page}`, null]),
    'nuvra:drafts': map((_, row) => [`trips:draft:${row}:notes`, { title: { text: 'words', over: '' } }]),
    'nuvra:finished-focus-sessions': accounts.map(([account, pageId, id]) => ({
      pageId,
      account,
      session: { id },
    })),
    ...Object.fromEntries(
      accounts.map(([account, , id]) => [`nuvra:unsent-changes:${id}`, { id, list: '["notes"]', account }]),
    ),
  }
  for (const [key, value] of Object.entries(data)) localStorage.setItem(key, JSON.stringify(value))
}

/**
 * Sorted, since the order of the keys in `localStorage` is not fixed.
 */
const stored = () => Object.entries(localStorage).sort()

test('deletes everything of a deleted account from this device, and nothing of other accounts', async () => {
  const photos = mediaStore()
  // The second photo came with an imported trip. The third was removed from its place, but is not deleted yet.
  for (const id of ['old', 'imported', 'removed', 'theirs']) photos.set(id, new Blob())
  // A mark names an account and a photo. 'imported' is used by a place of u1 but also marked for
  // u2, so it must stay. 'removed' is in no place any more and is found only through its mark.
  for (const mark of ['u2/imported', 'u1/removed']) photos.set(mark, new Blob())
  const place = { id: 'l1', name: '', visitedOn: '', notes: '', rating: null, media: ['old', 'imported'] }
  const rows = {
    notes: [{ id: 'r1' }],
    books: [{ id: 'r1' }],
    trips: [emptyTrip({ id: 'r1', places: [place] })],
  }
  // Picks the rows by the word after `api/` in the address, so a request for `api/books/` gets the
  // books.
  vi.stubGlobal('fetch', (address: string) => {
    const type = /api\/(\w+)\//.exec(address)?.[1] as keyof typeof rows
    return Promise.resolve(new Response(JSON.stringify(rows[type])))
  })

  // The snapshot is taken with u2 alone. Storing both accounts then overwrites the shared keys
  // with entries of both, and removal has to bring them back to exactly this state.
  storeData(['u2', 'p2', 'r2'])
  const theirs = stored()
  storeData(['u1', 'p1', 'r1'], ['u2', 'p2', 'r2'])
  // These two keys are missing from the snapshot, so they have to disappear completely.
  localStorage.setItem('nuvra:tabs', '{"tabs":[{"titleOverride":"words"}]}')
  localStorage.setItem('nuvra:tab-state', '{"a":{"query":"words"}}')
  const pages = ['notes', 'bookshelf', 'trips'].map((typeId) => aPage('p1', typeId))
  const traces = await findTraces('u1', pages)
  traces.remove()
  expect(stored()).toEqual(theirs)
  // `remove` does not wait for the photos to be deleted, so the test has to.
  await vi.waitFor(() => expect([...photos.keys()]).toEqual(['imported', 'theirs', 'u2/imported']))
})
