/*
 * Drives the Trips page against two fake servers, one for trips and one for budget transactions,
 * and checks that expenses and their transactions stay in step. Requests stay open until a test
 * answers, refuses or loses them, so each test decides what has happened before the next step.
 * Changing a server row directly plays the part of another window or computer. The tables at the
 * end check the text of the notes without rendering anything.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { readJson, writeJson } from '@/lib/storage'
import { enterAccount, pendingLists } from '@/workspace/records/sending/outbox'
import { leaveRefused } from '@/workspace/records/sending/refused'
import { spacesKey } from '@/workspace/spaces/operations'
import { heldServer, settle, type WireRow } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace, renderPage } from '../../../../../test/renderer/render'
import { TRIPS_SETTINGS_SECTIONS } from '../settingsSections'
import { TripsPage } from '../TripsPage'
import { transactionOf, withTripName } from './transactionOf'

/** Trips and budget transactions have separate servers, so that a test can choose which one responds first. */
let trips: ReturnType<typeof heldServer>
/**
 * Serves every Budget page, so a transaction linked to the page `elsewhere` is found here too.
 */
let ledger: ReturnType<typeof heldServer>
/**
 * A new id for each test keeps the settings stored under it apart from those of other tests.
 */
let budget: string

// `heldServer` replaces the global `fetch`, so each replacement is picked up right after its call,
// before the next one covers it. The stub then chooses between them by path and answers any other
// request with an empty list.
beforeEach(() => {
  budget = randomId('b')
  ledger = heldServer('/api/budget/transactions/', 'transactions')
  const fetchBudget = fetch
  trips = heldServer('/api/trips/', 'trips')
  const fetchTrips = fetch
  vi.stubGlobal('fetch', (address: string, request: RequestInit) => {
    if (address.includes('/api/budget/')) return fetchBudget(address, request)
    if (address.includes('/api/trips/')) return fetchTrips(address, request)
    return Promise.resolve(new Response('[]'))
  })
})

/**
 * Has no link, so it counts as an expense that was not sent yet; tests that need a transaction add
 * `transaction_id` and `budget_page_id`. Amounts on the server are in hundredths: 9000 is 90.00.
 */
const flight = { id: 'e1', name: 'Flight', amount_minor: 9000, date: '2026-03-01', category: 'transport' }

/**
 * Settings and server rows have to be in place before the page is rendered and its first request
 * is answered. The `settings` argument is spread last, so a test can switch off `budgetLink`.
 */
async function open(expenses: readonly object[] = [flight], settings: object = {}) {
  const page = aPage(randomId('p'), 'trips')
  writeJson(`nuvra:trips-settings:${page.id}`, { budgetLink: true, budgetPageId: budget, ...settings })
  trips.add('Lisbon')
  Object.assign(trips.rows()[0] as WireRow, { expenses, status: 'booked' })
  const space = aSpace('s', 'Home', [page, aPage(budget, 'budget')])
  const { user, queries } = renderPage(<TripsPage page={page} space={space} />, { spaces: [space] })
  await act(() => trips.answerAll())
  await user.click(await screen.findByRole('button', { name: /Lisbon/ }))
  await user.click(screen.getByRole('tab', { name: 'Expenses' }))
  // The new name is committed on blur. The field is found by its current value, so this also
  // renames the trip itself, but the value must occur only once on the page.
  const rename = (from: string, to: string) => {
    const field = screen.getByDisplayValue(from)
    fireEvent.change(field, { target: { value: to } })
    fireEvent.blur(field)
  }
  // Each line has a button with the same label, so it is looked up within the line of the named
  // expense.
  const remove = (name: string) => {
    const line = screen.getByDisplayValue(name).closest('li') as HTMLElement
    return user.click(within(line).getByRole('button', { name: 'Remove expense' }))
  }
  return { user, queries, page, rename, remove }
}

const wait = () => act(() => settle())
/**
 * With `lose` the request fails with 503 and the server has not carried it out. A test that needs
 * a change carried out but its response lost calls `handle()` on the request before refusing it.
 */
const answer = async (
  server: typeof trips,
  method: string,
  outcome: 'answer' | 'refuse' | 'lose' = 'answer',
) => {
  const request = await server.request(method)
  await act(() => (outcome === 'lose' ? request.refuse(503) : request[outcome]()))
  await wait()
}
/**
 * An answer on one server can cause a request to the other: a saved expense leads to a POST for
 * its transaction, and that to a PATCH with the link. So this goes on until both are idle, and for
 * at least two rounds.
 */
const answerAll = async () => {
  for (let round = 0; trips.open().length + ledger.open().length > 0 || round < 2; round++) {
    await act(() => trips.answerAll())
    await act(() => ledger.answerAll())
  }
}
const transactionNames = () => ledger.rows().map(({ name }) => name)
/**
 * Returns the server's own rows, not what the window shows. Assigning to them changes the server
 * behind the window's back.
 */
const expenses = () => trips.rows()[0]?.expenses as Record<string, unknown>[]

// Enter in the amount field has to move focus back to the name, or `Hostel` would be typed into
// the wrong field.
test('expenses are entered one after another with Tab and Enter', async () => {
  const { user } = await open([], { budgetLink: false })
  await user.click(screen.getByPlaceholderText('What was it?'))
  await user.keyboard('Tram{Tab}2.5{Enter}Hostel{Tab}40{Enter}')
  await answerAll()
  expect(expenses()).toMatchObject([
    { name: 'Tram', amount_minor: 250 },
    { name: 'Hostel', amount_minor: 4000 },
  ])
})

test('an expense gets a transaction once the server has saved it, and keeps it through undo and redo', async () => {
  const { user } = await open([])
  const field = screen.getByPlaceholderText('What was it?')
  // There is no amount yet, so Enter must add nothing and keep the typed name.
  await user.type(field, ' Tram {Enter}')
  expect(screen.getByText('Nothing spent yet.')).toBeVisible()
  await user.type(screen.getByRole('textbox', { name: 'Amount' }), '{Control>}a{/Control}2.5')
  await user.type(field, '{Enter}')
  expect(field).toHaveValue('')
  // The PATCH of the trip is still open here. No transaction may be requested before it is
  // answered, since the server could refuse the expense.
  await wait()
  expect(ledger.open()).toEqual([])
  await answer(trips, 'PATCH')
  await answer(ledger, 'POST')
  await answerAll()
  expect(ledger.rows()).toEqual([
    expect.objectContaining({
      page: budget,
      kind: 'expense',
      name: 'Tram',
      amount_minor: 250,
      date: todayISO(),
      category: 'travel',
      notes: 'Trip: Lisbon',
    }),
  ])
  // The Budget page had no settings stored by this test, so the Travel category must have been
  // added along with the transaction.
  expect(readJson(`nuvra:budget-settings:${budget}`)).toMatchObject({
    categories: expect.arrayContaining([
      { id: 'travel', label: 'Travel', color: 'sky', limit: null },
    ]) as unknown,
  })
  // The ledger numbers its rows from `s1`, so this is the first transaction it created.
  const link = { transaction_id: 's1', budget_page_id: budget }
  expect(expenses()).toEqual([expect.objectContaining(link)])
  expect(screen.getByRole('img', { name: 'Also on the Budget page' })).toBeVisible()

  // Focus is still in the name field, where Ctrl+Z would belong to the typed text and not to the
  // page.
  act(() => (document.activeElement as HTMLElement).blur())
  await user.keyboard('{Control>}z{/Control}')
  await answerAll()
  expect(expenses()).toEqual([])
  expect(transactionNames()).toEqual([])
  // The link was stored outside the undo history, so redo brings the expense back with it. The
  // deleted transaction is then restored under its old id.
  await user.keyboard('{Control>}y{/Control}')
  await answerAll()
  expect(expenses()).toEqual([expect.objectContaining(link)])
  expect(transactionNames()).toEqual(['Tram'])
})

describe('an expense has exactly one transaction', () => {
  test('when it is renamed twice in a row', async () => {
    const { rename } = await open()
    rename('Flight', 'Train')
    await answer(trips, 'PATCH')
    rename('Train', 'Bus')
    await answer(trips, 'PATCH')
    // Both names are saved, yet only one POST is open: the second operation waits for the first,
    // then finds the link and renames that transaction.
    expect(ledger.open()).toEqual(['POST'])
    await answerAll()
    expect(transactionNames()).toEqual(['Bus'])
  })

  test('when the first response was lost', async () => {
    const { rename } = await open()
    rename('Flight', 'Train')
    await answer(trips, 'PATCH')
    // `handle()` lets the server create the transaction before the response fails. The repeated
    // POST carries the same idempotency key, so it gets `s1` back and not a second row.
    const lost = await ledger.request('POST')
    lost.handle()
    await act(() => lost.refuse(502))
    await waitFor(() => expect(ledger.open()).not.toEqual([]))
    await answerAll()
    expect(transactionNames()).toEqual(['Train'])
    expect(expenses()[0]).toMatchObject({ transaction_id: 's1' })
  })

  test('when the previous transaction was deleted on the Budget page', async () => {
    const { rename } = await open([{ ...flight, transaction_id: 'gone', budget_page_id: budget }])
    rename('Flight', 'Train')
    await answer(trips, 'PATCH')
    // A 404 makes `renameTransaction` return false, which leads to a new transaction on the page
    // named in the old link.
    await act(async () => (await ledger.request('PATCH')).refuse(404))
    await answerAll()
    expect(transactionNames()).toEqual(['Train'])
    expect(expenses()[0]).toMatchObject({ transaction_id: 's1' })
  })

  test('when another computer has moved the transaction to another Budget page', async () => {
    ledger.add('Flight')
    const { rename } = await open([{ ...flight, transaction_id: 'before', budget_page_id: budget }])
    rename('Flight', 'Train')
    await answer(trips, 'PATCH')
    // This window loaded the link `before` and does not learn of the move. After the 404 it has to
    // read the trip from the server, find `s1` there and rename that one.
    Object.assign(expenses()[0] as object, { transaction_id: 's1', budget_page_id: 'elsewhere' })
    await act(async () => (await ledger.request('PATCH')).refuse(404))
    await answerAll()
    expect(transactionNames()).toEqual(['Train'])
  })

  test('until the expense is deleted, even while the transaction is being created', async () => {
    const { rename, remove } = await open()
    rename('Flight', 'Train')
    await answer(trips, 'PATCH')
    // The POST is held while the expense is removed, so the removed expense carries no link. The
    // transaction can only be deleted by the link that its creation returns.
    const sending = await ledger.request('POST')
    await remove('Train')
    await answer(trips, 'PATCH')
    await act(() => sending.answer())
    await answerAll()
    expect(transactionNames()).toEqual([])
  })

  test('until another window deletes the expense, even while the transaction is being created', async () => {
    const { rename } = await open()
    rename('Flight', 'Train')
    await answer(trips, 'PATCH')
    const sending = await ledger.request('POST')
    // The expense disappears on the server only; this window still shows it and goes on to store
    // the link.
    Object.assign(trips.rows()[0] as WireRow, { expenses: [] })
    await act(() => sending.answer())
    const link = await trips.request('PATCH')
    // Status 412 says that the trip has changed since this window read it. The stored trip then
    // turns out to lack the expense, so the transaction just made is deleted again.
    await act(() => link.refuse(412))
    await answerAll()
    expect(expenses()).toEqual([])
    expect(transactionNames()).toEqual([])
  })
})

// The amount of 8500 differs from the 9000 of the expense and must survive the rename. The page
// `elsewhere` is not the one in the settings, because a rename follows the link and does not ask
// where new expenses go.
test('renaming an expense changes only the name of its transaction, also on a page that gets no new expenses', async () => {
  ledger.add('Flight')
  const corrected = { kind: 'expense', name: 'Flight', amount_minor: 8500, notes: 'With a suitcase' }
  Object.assign(ledger.rows()[0] as WireRow, corrected)
  const link = { transaction_id: 's1', budget_page_id: 'elsewhere' }
  const { rename } = await open([{ ...flight, ...link }])
  rename('Flight', 'Train')
  await answerAll()
  expect(ledger.rows()).toEqual([{ id: 's1', title: 'Flight', ...corrected, name: 'Train' }])
  expect(expenses()).toMatchObject([link])
})

test('renaming a trip updates its name in the notes of transactions, and keeps everything else in them', async () => {
  // Each row covers one case: a trip name in the middle of other text, notes without one, and a
  // transaction that mentions the trip but belongs to none of its expenses. Only the first may
  // change.
  ledger.add('Flight', 'Hotel', 'Other')
  const notes = () => ledger.rows().map((row) => row.notes)
  const written = ['Ann paid · Trip: Lisbon, by card', 'With a suitcase', 'Trip: Lisbon']
  for (const [index, row] of ledger.rows().entries()) Object.assign(row, { notes: written[index] })
  const link = (id: string) => ({ id, transaction_id: id, budget_page_id: budget })
  const { user, rename } = await open([
    { ...flight, ...link('s1') },
    { ...flight, name: 'Hotel', ...link('s2') },
  ])
  rename('Lisbon', 'Porto')
  await answerAll()
  expect(notes()).toEqual(['Ann paid · Trip: Porto, by card', ...written.slice(1)])
  await user.keyboard('{Control>}z{/Control}')
  await answerAll()
  expect(notes()).toEqual(written)

  // `Porto` is saved and `Rome` is refused, so the notes must end up with `Porto`. That works only
  // if the update waits for the outcome of the second name.
  rename('Lisbon', 'Porto')
  await answer(trips, 'PATCH')
  rename('Porto', 'Rome')
  await answer(trips, 'PATCH', 'refuse')
  await answerAll()
  expect(notes()).toEqual(['Ann paid · Trip: Porto, by card', ...written.slice(1)])
})

describe('the mark "Also on the Budget page"', () => {
  const mark = () => screen.queryByRole('img', { name: 'Also on the Budget page' })

  // The amount tells a restored transaction from a new one: one rebuilt from the expense would
  // have 9000, not the corrected 8500.
  test('comes back when a deleted expense is restored, together with the corrected transaction', async () => {
    ledger.add('Flight')
    const corrected = { name: 'Flight', amount_minor: 8500 }
    Object.assign(ledger.rows()[0] as WireRow, corrected)
    const { user, remove } = await open([{ ...flight, transaction_id: 's1', budget_page_id: budget }])
    await answerAll()
    expect(mark()).toBeVisible()
    await remove('Flight')
    await answerAll()
    expect(ledger.rows()).toEqual([])
    await user.keyboard('{Control>}z{/Control}')
    await answerAll()
    expect(ledger.rows()).toMatchObject([{ id: 's1', ...corrected }])
    expect(mark()).toBeVisible()
  })

  test('disappears when the Budget page is deleted, and new expenses are not sent any more', async () => {
    ledger.add('Flight')
    const { user, queries, page } = await open([{ ...flight, transaction_id: 's1', budget_page_id: budget }])
    await answerAll()
    // Puts a page tree without the Budget page into the cache. The transaction rows are still
    // there, so the mark can only disappear because the page no longer resolves.
    act(() => void queries.setQueryData(spacesKey, [aSpace('s', 'Home', [page])]))
    expect(await screen.findByText(/Want these in your budget too/)).toBeVisible()
    expect(mark()).toBeNull()
    await user.type(screen.getByPlaceholderText('What was it?'), 'Tram')
    await user.type(screen.getByRole('textbox', { name: 'Amount' }), '2{Enter}')
    await answer(trips, 'PATCH')
    // The trip has been saved by now, which is the moment when a POST would otherwise follow.
    expect(ledger.open()).toEqual([])
  })
})

// The stored setting is on although no Budget page exists. The switch must accept this one click
// to turn it off, and is disabled afterwards because there is no page to send to.
test('sending to a Budget page can be turned off when there is no such page any more', async () => {
  const page = aPage(randomId('p'), 'trips')
  writeJson(`nuvra:trips-settings:${page.id}`, { budgetLink: true, budgetPageId: budget })
  const space = aSpace('s', 'Home', [page])
  const money = TRIPS_SETTINGS_SECTIONS.map(({ id, Component }) => (
    <Component key={id} page={page} space={space} />
  ))
  const { user } = renderInWorkspace(money, { spaces: [space] })
  const toggle = screen.getByRole('switch', { name: 'Send to a Budget page' })
  await user.click(toggle)
  expect(toggle).not.toBeChecked()
  expect(toggle).toBeDisabled()
})

test('undo also reverts the name of a transaction, and sends no expense that was never sent', async () => {
  ledger.add('Flight')
  const link = { transaction_id: 's1', budget_page_id: budget }
  const { user, rename, remove } = await open([
    { ...flight, ...link },
    { ...flight, id: 'e2', name: 'Hotel' },
  ])
  rename('Flight', 'Train')
  await answerAll()
  // `Hotel` has no link. Undoing its deletion must not create a transaction, even though sending
  // to the Budget page is on.
  await remove('Hotel')
  await answerAll()
  await user.keyboard('{Control>}z{/Control}')
  await answerAll()
  expect(transactionNames()).toEqual(['Train'])
  // The second undo reaches the rename, and the linked transaction has to follow it back to
  // `Flight`.
  await user.keyboard('{Control>}z{/Control}')
  await answerAll()
  expect(expenses()).toMatchObject([{ name: 'Flight' }, { name: 'Hotel' }])
  expect(transactionNames()).toEqual(['Flight'])
})

test('undoing a deletion at once keeps the transaction', async () => {
  ledger.add('Flight')
  const link = { transaction_id: 's1', budget_page_id: budget }
  const { user, remove } = await open([{ ...flight, ...link }])
  await remove('Flight')
  // No request has been answered since the removal, so the expense is back before its transaction
  // could be deleted. One row at the end means that it was neither deleted nor doubled.
  await user.keyboard('{Control>}z{/Control}')
  await answerAll()
  expect(expenses()).toEqual([expect.objectContaining(link)])
  expect(ledger.rows()).toHaveLength(1)
})

test('deleting an expense also deletes a transaction that another window has moved to another page', async () => {
  ledger.add('Flight', 'Hotel')
  const { remove } = await open([{ ...flight, transaction_id: 'before', budget_page_id: budget }])
  await remove('Flight')
  const removal = await trips.request('PATCH')
  // Moves the transaction while the removal is under way. The 412 makes the window notice the
  // newer trip, and the link found there, not `before`, says which transaction to delete.
  Object.assign(expenses()[0] as object, { transaction_id: 's1', budget_page_id: 'elsewhere' })
  await act(() => removal.refuse(412))
  await answerAll()
  expect(expenses()).toEqual([])
  expect(ledger.rows().map(({ title }) => title)).toEqual(['Hotel'])
})

test('redoing a deletion also deletes a transaction that another window has moved in the meantime', async () => {
  ledger.add('Flight', 'Hotel')
  const { user, remove } = await open([{ ...flight, transaction_id: 's1', budget_page_id: budget }])
  await remove('Flight')
  await user.keyboard('{Control>}z{/Control}')
  await answerAll()
  // The undo history still holds the expense with `s1`, but the server now has `moved`. Deleting
  // by the remembered link would leave the `Flight` row behind.
  Object.assign(ledger.rows()[0] as WireRow, { id: 'moved' })
  Object.assign(expenses()[0] as object, { transaction_id: 'moved', budget_page_id: 'elsewhere' })
  await user.keyboard('{Control>}y{/Control}')
  await answerAll()
  expect(expenses()).toEqual([])
  expect(ledger.rows().map(({ title }) => title)).toEqual(['Hotel'])
})

test('a deletion that a closing window could not send is sent at the next start, and deletes the transaction as well', async () => {
  ledger.add('Flight', 'Hotel')
  const link = { transaction_id: 's1', budget_page_id: budget }
  const { remove, queries, page } = await open([{ ...flight, ...link }])
  await remove('Flight')
  // The page events around the lost PATCH imitate a window that closes and opens again. The server
  // still has the expense at that point.
  dispatchEvent(new Event('pagehide'))
  await answer(trips, 'PATCH', 'lose')
  dispatchEvent(new Event('pageshow'))
  expect(expenses()).toHaveLength(1)

  // Loading the trips again stands for the next start: the deletion left over is sent first, and
  // the transaction goes after it.
  void queries.refetchQueries({ queryKey: ['trips', page.id] })
  await answerAll()
  expect(expenses()).toEqual([])
  expect(ledger.rows().map(({ title }) => title)).toEqual(['Hotel'])
})

test('a transaction that was not confirmed before the window closed is sent again at the next start', async () => {
  const { rename, queries, page } = await open()
  rename('Flight', 'Train')
  await answer(trips, 'PATCH')
  // The trip itself is saved and only the transaction is open. The list must still count as
  // pending, or the next start would not know that there is something left to send.
  expect(ledger.open()).toEqual(['POST'])
  // The change is in the outbox already: a window that crashes fires no pagehide event.
  expect(pendingLists()).toEqual([['trips', page.id]])
  dispatchEvent(new Event('pagehide'))
  await answer(ledger, 'POST', 'lose')
  dispatchEvent(new Event('pageshow'))

  void queries.refetchQueries({ queryKey: ['trips', page.id] })
  await answerAll()
  expect(transactionNames()).toEqual(['Train'])
  expect(pendingLists()).toEqual([])
})

test('a change that the server refuses leaves the transactions as they are', async () => {
  ledger.add('Flight')
  const { rename, remove } = await open([{ ...flight, transaction_id: 's1', budget_page_id: budget }])
  rename('Flight', 'Train')
  await answer(trips, 'PATCH', 'refuse')
  await answerAll()
  await remove('Flight')
  await answer(trips, 'PATCH', 'refuse')
  await answerAll()
  // Rows added by `ledger.add` have only an id and a title here. A rename sent in spite of the
  // refusal would have added a `name`, and a deletion would have removed the row.
  expect(ledger.rows()).toEqual([{ id: 's1', title: 'Flight' }])
})

test('deleting a trip also deletes its transactions, and undo restores them even if new expenses are not sent', async () => {
  ledger.add('Flight', 'Other')
  const { user } = await open([{ ...flight, transaction_id: 's1', budget_page_id: budget }], {
    budgetLink: false,
    confirmDelete: false,
  })
  await user.click(screen.getByRole('button', { name: 'Delete trip' }))
  await wait()
  // The deletion of the trip is still open and may be refused, so the transaction must not be
  // deleted yet.
  expect(ledger.open()).not.toContain('DELETE s1/')
  await answerAll()
  expect(ledger.rows().map(({ title }) => title)).toEqual(['Other'])
  await user.keyboard('{Control>}z{/Control}')
  await answerAll()
  // The restored row comes last because it was added again. Its page comes from the link of the
  // expense, which is why `budgetLink: false` does not prevent it.
  expect(ledger.rows().map(({ title }) => title)).toEqual(['Other', 'Flight'])
})

test('the transactions of a deleted trip disappear at the next start if the response was lost', async () => {
  ledger.add('Flight', 'Other')
  const { user, queries, page } = await open([{ ...flight, transaction_id: 's1', budget_page_id: budget }], {
    confirmDelete: false,
  })
  await user.click(screen.getByRole('button', { name: 'Delete trip' }))
  const request = await trips.request('DELETE')
  // The server deletes the trip, but the window is told that it was refused. It therefore keeps
  // both transactions until it loads the trips again and finds that the trip is gone.
  request.handle()
  await act(() => request.refuse(403))
  await wait()
  expect(ledger.rows()).toHaveLength(2)
  act(leaveRefused)
  enterAccount()

  void queries.refetchQueries({ queryKey: ['trips', page.id] })
  await answerAll()
  expect(ledger.rows().map(({ title }) => title)).toEqual(['Other'])
})

test('an expense that cannot be sent stays in the trip, and a message says so', async () => {
  const { rename } = await open()
  rename('Flight', 'Train')
  await answer(trips, 'PATCH')
  // The expense is already saved when the POST is refused, so its new name stays on the page and
  // only the message reports the failure.
  await answer(ledger, 'POST', 'refuse')
  expect(
    await screen.findByText('Saved here, but could not send it to the Budget page. Edit it to try again.'),
  ).toBeVisible()
  expect(screen.getByDisplayValue('Train')).toBeVisible()
})

// The rows cover names that are easy to replace wrongly. `$&` has a special meaning in a
// replacement string and must stay literal. `a+b` must be matched whole, not as `a` followed by
// `+b`. `Romeo` and `RoadTrip: Rome` only contain an old name or label. `Rome, Italy` is already
// the new name and must not become `Rome, Italy, Italy`.
test.each([
  ['Trip: Untitled trip', 'Rome $& (2)', 'Trip: Rome $& (2)'],
  ['Trip: a+b · Trip: a', 'Rome', 'Trip: Rome · Trip: Rome'],
  [
    'Romeo · Trip: Romeo · RoadTrip: Rome · Trip: Rome',
    'Oslo',
    'Romeo · Trip: Romeo · RoadTrip: Rome · Trip: Oslo',
  ],
  ['Trip: Rome, Italy', 'Rome, Italy', 'Trip: Rome, Italy'],
])('in the notes %j the trip is renamed to %j', (notes, name, text) => {
  expect(withTripName(notes, name, new Set(['Rome', 'Untitled trip', 'a', 'a+b']))).toBe(text)
})

// The title comes first, then the destination, then `Untitled trip`; a title of spaces counts as
// empty. Trip entries at the end of the notes are replaced by a single one, so `Trip: Porto ·
// Trip: x` becomes `Trip: Lisbon`, while `Trip: home` before other text stays.
test.each([
  ['', { title: 'Lisbon', destination: 'Portugal' }, 'Trip: Lisbon'],
  ['', { title: '', destination: 'Portugal' }, 'Trip: Portugal'],
  [' Dinner\n', { title: ' ', destination: '' }, 'Dinner · Trip: Untitled trip'],
  [
    'Trip: home\nDinner  ·  Trip: Porto · Trip: x',
    { title: 'Lisbon', destination: '' },
    'Trip: home\nDinner · Trip: Lisbon',
  ],
])('the notes %j get the name of the trip at their end', (notes, trip, text) => {
  // The empty name also shows the fallback: the transaction is then called `Trip expense`.
  const expense = { id: 'e', name: '', amount: 1, date: '2026-03-01', category: 'food', notes }
  expect(transactionOf({ ...expense, transactionId: null, budgetPageId: null }, trip)).toMatchObject({
    name: 'Trip expense',
    notes: text,
  })
})
