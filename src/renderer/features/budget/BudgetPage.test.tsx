/*
 * Tests the budget page as a user sees it, against a fake server that holds each request until the
 * test answers it. `open` fills the server, renders the page and answers the first load. The tests
 * then act through the keyboard and the mouse and read the result from the screen, often before
 * calling `answer`, which proves that a change shows without waiting for the server. Amounts are
 * in minor units, so 1000 stands for $10.00. The last two tests also read the category limits,
 * which are kept in the stored page settings.
 */
import { act, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { addMonths, formatDate, formatDayDate, startOfMonth, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { periodLabel } from '@/lib/periods'
import { readStoredSettings, writeStoredSettings } from '@/lib/settings/pageSettings'
import { stageHandoff, stageReveal } from '@/workspace/revealBus'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { BudgetPage } from './BudgetPage'
import { transactions } from './data'
import { load, SETTINGS_KEY } from './settings'

const today = todayISO()
/**
 * The default date of the rows, so that a row without a date of its own falls into the visible
 * month.
 */
const first = startOfMonth(today)
const lastMonth = addMonths(first, -1)

let server: ReturnType<typeof heldServer>
let page: Page
/**
 * Wrapped in `act`, so React has applied the answers before the next assertion runs.
 */
const answer = () => act(() => server.answerAll())

beforeEach(() => {
  server = heldServer('/api/budget/transactions/', 'transactions')
})

/**
 * `rows` may give only the fields that matter to a test. The rest is filled in below, with the
 * given fields assigned last so that they win. `created_at` is the index, which keeps rows of the
 * same day distinguishable in their order.
 */
async function open(rows: readonly Partial<WireRow>[], fields: Partial<Page> = {}) {
  page = aPage(randomId('p'), 'budget', { name: 'Money', ...fields })
  server.add(...rows.map(({ name }) => String(name)))
  server
    .rows()
    .forEach((row, index) =>
      Object.assign(
        row,
        { kind: 'expense', date: first, amount_minor: 1000, created_at: `${index}` },
        rows[index],
      ),
    )
  const space = aSpace('s', 'Home', [page])
  const rendered = renderInWorkspace(<BudgetPage page={page} space={space} />, { spaces: [space] })
  await answer()
  // Waits for the tiles, because the page shows them only after the load.
  await screen.findByRole('region', { name: 'Balance' })
  return rendered.user
}

/**
 * Reads the DOM directly to get the names in the order on screen.
 */
const names = () => [...document.querySelectorAll('.dt-title')].map(({ textContent }) => textContent)
const column = (label: string) =>
  [...document.querySelectorAll(`[data-row-id] [data-label="${label}"]`)].map(
    ({ textContent }) => textContent,
  )
const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * Queries anew on each call, so a test never holds on to a panel that has been replaced.
 */
const panel = () => within(screen.getByRole('complementary', { name: 'Transaction details' }))
const tile = (name: string) => screen.getByRole('region', { name })

test('a changed amount updates all later balances, the tiles and the limits', async () => {
  const user = await open([
    { name: 'Rent', category: 'food', amount_minor: 34000 },
    { name: 'Salary', kind: 'income', amount_minor: 50000, date: lastMonth },
    { name: 'Shop', category: 'food', amount_minor: 1500 },
  ])
  expect(names()).toEqual(['Rent', 'Shop'])
  // The salary of last month is not listed but counts: 500 − 340 = 160, then 160 − 15 = 145.
  expect(column('Balance after')).toEqual(['$160.00', '$145.00'])
  // The limit for food is $350 here, which leaves 10 after the rent and −5 after the shop.
  expect(column('Limit after')).toEqual(['$10.00', '−$5.00'])

  await user.click(screen.getByText('$340.00'))
  // The symbol, the comma and the stray letter are ignored, so this enters 1000.50. The balance
  // becomes 500 − 1000.50 = −500.50, and the limit 350 − 1000.50 = −650.50.
  await user.keyboard('{Control>}a{/Control}$1,0x00.5{Enter}')
  expect(column('Balance after')).toEqual(['−$500.50', '−$515.50'])
  expect(column('Limit after')).toEqual(['−$650.50', '−$665.50'])
  expect(tile('Balance')).toHaveTextContent('Balance−$515.50')
  expect(tile('Money out')).toHaveTextContent('$1,015.50')
  expect(tile('Limits')).toHaveTextContent('1 over')

  await user.click(screen.getByText('$1,000.50'))
  // An emptied amount is not saved as 0: the old one stays.
  await user.keyboard('{Control>}a{/Control}{Backspace}{Enter}')
  expect(column('Amount')).toEqual(['$1,000.50', '$15.00'])
})

test('Escape saves the name of a new transaction', async () => {
  const user = await open([{ name: 'Rent' }])
  await user.click(button('Add a new transaction'))
  // Escape keeps what was typed here and does not discard the new row.
  await user.keyboard('Coffee{Escape}')
  await answer()
  expect(server.rows().map(({ name }) => name)).toEqual(['Rent', 'Coffee'])
})

test('a new transaction is visible, whatever month and filters were set before', async () => {
  const user = await open([
    { name: 'Old', date: lastMonth },
    { name: 'New', kind: 'income' },
  ])
  await user.click(button('Previous'))
  expect(names()).toEqual(['Old'])
  await user.click(button('Filter'))
  await user.click(button('Add condition'))
  await user.click(button('Amount'))
  // One cent more than the $10.00 of both rows, so the filter excludes them all.
  await user.type(screen.getByRole('textbox', { name: 'Least' }), '10.01{Enter}')
  expect(
    screen.getByText(
      `No transaction in ${periodLabel('month', lastMonth)} matches the current search and filters.`,
    ),
  ).toBeVisible()
  await user.keyboard('{Escape}')

  await user.click(button('Add a new transaction'))
  await user.keyboard('Stamps{Enter}')
  // Adding a row has to go back to the current month and drop the filter, otherwise neither name
  // would be listed.
  expect(names()).toEqual(['New', 'Stamps'])
  await answer()
  expect(server.rows().at(-1)).toMatchObject({
    name: 'Stamps',
    kind: 'expense',
    date: today,
    amount_minor: 0,
  })

  const stamps = within(screen.getByRole('row', { name: /Stamps/ }))
  await user.click(stamps.getByText(formatDayDate(today)))
  await user.click(button('Previous month'))
  await user.click(button(formatDate(lastMonth, 'd MMMM yyyy')))
  await answer()
  // Stamps now belongs to last month, but stays in the list until the user leaves the row by
  // clicking another one.
  expect(names()).toEqual(['New', 'Stamps'])
  await user.click(screen.getByText('New'))
  await user.keyboard('{Escape}')
  expect(names()).toEqual(['New'])
})

test('at midnight the page moves to the new month, but a row that is being edited stays until it is left', async () => {
  // Only `Date` is faked. Timers stay real, since waiting for the page depends on them.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 23, 59) })
  try {
    // These rows need dates of their own, because `first` was computed from the real clock.
    const user = await open([
      { name: 'Fireworks', date: '2026-12-31' },
      { name: 'Rent', date: '2027-01-01' },
    ])
    await user.click(button('Previous'))
    // Returns to the current month by hand. The page must still follow the calendar afterwards,
    // and not treat December as a fixed choice.
    await user.click(button('Next'))
    await user.click(screen.getByText('Fireworks'))
    await user.keyboard(' for')
    vi.setSystemTime(new Date(2027, 0, 1))
    // The page is expected to notice the new date when the window gets the focus.
    act(() => void dispatchEvent(new Event('focus')))
    expect(screen.getByRole('button', { name: 'January 2027' })).toBeVisible()
    // Typing goes on in the same field, which shows that the change of month did not close it.
    // Enter leaves the row, and only then does it vanish.
    await user.keyboard(' all{Enter}')
    expect(names()).toEqual(['Rent'])
    await answer()
    expect(server.rows()[0]).toMatchObject({ name: 'Fireworks for all' })
  } finally {
    // In `finally`, so that a failing assertion does not leave the fake date to the tests that
    // follow.
    vi.useRealTimers()
  }
})

test('a transaction that is sent to the page or opened from elsewhere is shown in the panel', async () => {
  await open([{ name: 'Old', date: lastMonth }, { name: 'New' }])
  act(() => stageHandoff(page.id, { title: 'Lunch', notes: 'Maya paid' }))
  // The name is already given, so the focus goes to the amount, which is still open.
  await waitFor(() => expect(panel().getByRole('textbox', { name: 'Amount' })).toHaveFocus())
  expect(panel().getByRole('textbox', { name: 'Name' })).toHaveValue('Lunch')
  expect(panel().getByRole('textbox', { name: 'Note' })).toHaveValue('Maya paid')
  await answer()

  act(() => stageReveal(page.id, 's1'))
  await waitFor(() => expect(panel().getByRole('textbox', { name: 'Name' })).toHaveValue('Old'))
  // Revealing a row of last month also moves the table to that month.
  expect(names()).toEqual(['Old'])
})

test('the panel edits a transaction and shows what it did to its limit', async () => {
  const user = await open([{ name: 'Shop', category: 'food', amount_minor: 36000 }])
  await user.click(button('Open Shop'))
  const month = periodLabel('month', first)
  // $360 spent against the limit of $350.
  expect(panel().getByText(`Food & groceries in ${month} — after this one, $10.00 over.`)).toBeVisible()
  const amount = panel().getByRole('textbox', { name: 'Amount' })
  await user.clear(amount)
  await user.tab()
  // Leaving the emptied field brings back the saved amount, without a currency symbol or decimals.
  expect(amount).toHaveValue('360')
  await user.clear(amount)
  await user.type(amount, '12.345{Enter}')
  await user.click(panel().getByRole('radio', { name: 'Income' }))
  expect(panel().getByText('Income is not counted against a category limit.')).toBeVisible()
  await answer()
  // The third decimal is dropped, not rounded: 12.345 gives 1234 and not 1235.
  expect(server.rows()[0]).toMatchObject({ amount_minor: 1234, kind: 'income' })
})

test('a limit can be added in one step, and the date filter opens on the visible month', async () => {
  const user = await open([{ name: 'Old', date: lastMonth }])
  await user.click(button(/^Set a limit/))
  await user.click(button('Category, Pick a category'))
  await user.click(button('Health'))
  // Once a category is picked, no button for another one may be left on screen.
  expect(screen.queryByRole('button', { name: 'Home & bills' })).toBeNull()
  await user.type(screen.getByRole('textbox', { name: 'Monthly limit' }), '60{Enter}')
  expect(within(tile('Limits')).getByText('Health')).toBeVisible()

  await user.click(button('Previous'))
  await user.click(button('Filter'))
  await user.click(button('Add condition'))
  await user.click(button('Date'))
  await user.click(button('From'))
  // The calendar opens on the month of the table and not on today's.
  expect(screen.getByRole('grid', { name: periodLabel('month', lastMonth) })).toBeVisible()
})

test('before a deletion, the question names the amount and the date', async () => {
  // The empty name tests the fallback, as the menu button is then labelled "Actions for
  // transaction".
  const user = await open([{ name: '', amount_minor: 1250 }, { name: 'Stays' }])
  await user.click(button('Actions for transaction'))
  await user.click(await screen.findByRole('menuitem', { name: 'Delete transaction' }))
  const question = screen.getByRole('dialog', { name: 'Delete this transaction?' })
  expect(question).toHaveTextContent(
    `Expense of $12.50 on ${formatDayDate(first)}. Every balance after it changes. You can undo it.`,
  )
  await user.click(within(question).getByRole('button', { name: 'Delete' }))
  expect(names()).toEqual(['Stays'])
})

test('the statistics cover the same period as the table, and leaving a period clears its date filter', async () => {
  const user = await open([{ name: 'Old', date: lastMonth, amount_minor: 300 }, { name: 'New' }])
  await user.click(button('Filter'))
  await user.click(button('Add condition'))
  await user.click(button('Date'))
  await user.click(button('From'))
  // Today has the focus.
  await user.keyboard('{Enter}')
  expect(button(`From, ${formatDayDate(today)}`)).toBeVisible()
  await user.keyboard('{Escape}{Escape}')
  await user.click(button('Previous'))
  // A filter that still began today would hide this row of last month.
  expect(names()).toEqual(['Old'])
  await user.click(screen.getByRole('tab', { name: 'Statistics' }))
  // Only the 300 of Old counts. The $10.00 of New lies outside the period.
  expect(screen.getByRole('img', { name: /^Cumulative/ })).toHaveAccessibleName(
    'Cumulative money in and money out. Money in $0.00, money out $3.00.',
  )
  expect(screen.getByRole('img', { name: 'Spending by category: Uncategorised 100%' })).toBeVisible()
})

test('a locked page shows everything, but nothing can be changed', async () => {
  const user = await open([{ name: 'Shop' }], { locked: true })
  await user.click(screen.getByText('Shop'))
  expect(screen.queryByRole('textbox')).toBeNull()
  await user.click(button('Actions for Shop'))
  // The menu still opens on a locked page, but without any item that changes something.
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(['Open details'])
  expect(screen.queryByRole('button', { name: /^Set a limit/ })).toBeNull()
  expect(server.open()).toEqual([])
})

/**
 * Lists the limits as strings such as "food 40000", in the order of the categories. Categories
 * without a limit are left out.
 */
const limits = () =>
  readStoredSettings(SETTINGS_KEY(page.id), load).categories.flatMap(({ id, limit }) =>
    limit ? [`${id} ${limit}`] : [],
  )
/**
 * Writes to the stored settings directly, in place of a user who edits a limit.
 */
const changeLimit = (id: string, limit: number | null) =>
  act(() => {
    // Reads the settings again each time, so that earlier changes and all other settings survive
    // the write.
    const { categories, ...settings } = readStoredSettings(SETTINGS_KEY(page.id), load)
    const changed = categories.map((each) => (each.id === id ? { ...each, limit } : each))
    writeStoredSettings(SETTINGS_KEY(page.id), { ...settings, categories: changed })
  })

test('the default limits are cleared with the example data, and restored by undo', async () => {
  const user = await open([{ name: 'Own' }, { name: 'Example', is_sample: true }])
  changeLimit('food', 40000)
  const before = limits()

  await user.click(button('Page details for Money'))
  await user.click(await screen.findByRole('menuitem', { name: 'Clear example data' }))
  await user.click(await screen.findByRole('button', { name: 'Clear' }))
  await answer()
  // Food keeps its limit because it was changed before the clearing. The untouched defaults go.
  expect([names(), limits()]).toEqual([['Own'], ['food 40000']])
  changeLimit('transport', 100)
  await user.keyboard('{Control>}z{/Control}')
  await answer()
  expect(names()).toEqual(['Own', 'Example'])
  // Undo brings back the cleared defaults, but must not overwrite the transport limit that was set
  // in between.
  expect(limits()).toEqual(before.map((limit) => (limit.startsWith('transport') ? 'transport 100' : limit)))
  await user.keyboard('{Control>}y{/Control}')
  await answer()
  // Redo clears the defaults again and spares both limits that the user has set.
  expect([names(), limits()]).toEqual([['Own'], ['food 40000', 'transport 100']])
})

test('cleared limits come back with new example data, except for those that the user has changed', async () => {
  const user = await open([{ name: 'Example', is_sample: true }])
  // Removed before the clearing, so it is missing from `before` and must not come back later.
  changeLimit('learning', null)
  const before = limits()
  await user.click(button('Page details for Money'))
  await user.click(await screen.findByRole('menuitem', { name: 'Clear example data' }))
  await user.click(await screen.findByRole('button', { name: 'Clear' }))
  await answer()
  expect(limits()).toEqual([])
  changeLimit('food', 100)
  changeLimit('transport', 100)
  // Transport ends without a limit, just as the clearing left it, yet it counts as changed by the
  // user.
  changeLimit('transport', null)

  await user.click(button('Fill with example data'))
  const samples = await server.request('GET')
  // The example rows come from a request of their own, which has to be answered before the page
  // can go on.
  await act(() => samples.answer([{ id: 'x', name: 'Example', is_sample: true }]))
  await answer()
  const restored = before.filter((limit) => !/food|transport/.test(limit))
  // Food keeps the user's 100, transport stays empty, and the other cleared limits return.
  expect(limits()).toEqual(['food 100', ...restored])
  await user.keyboard('{Control>}z{/Control}')
  await answer()
  // Undoing the example data takes the restored limits away again, but not the user's own.
  expect(limits()).toEqual(['food 100'])

  // Both are started together, because the server holds its requests: awaiting the reset alone
  // could wait for an answer that is never given.
  await act(() => Promise.all([transactions.reset(page.id, true), server.answerAll()]))
  expect(limits()).toEqual(['food 100', ...restored])
})
