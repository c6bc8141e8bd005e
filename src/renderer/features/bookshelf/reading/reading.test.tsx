/*
 * Tests the goal arithmetic directly, and the daily plan and the goals through the rendered boxes.
 * The arithmetic runs on a fixed date, the rendered tests on the real current day. In those,
 * settings are really stored in localStorage and flow back into the view, while changes to books
 * only reach mocks, so a test has to rerender with new books to show their effect.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { addDays, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { createRowIds, type RowIdStore } from '@/workspace/records/ids'
import { renderInWorkspace } from '../../../../../test/renderer/render'
import { emptyBook, type Book } from '../model'
import { SETTINGS_KEY, useBookshelfSettings, type BookshelfSettings, type ReadingGoal } from '../settings'
import { ReadingBoxes } from './ReadingBoxes'
import { describeGoal, emptyReadingGoal, measureGoal } from './measureGoal'

const DAY = '2026-03-31'
const session = (date: string, amount: number) => ({ id: randomId('s-'), date, amount })
/**
 * The dates lie on the edges of the periods around DAY: the last day of the year and the first of
 * the next, the first and last day of the month and the last of the month before.
 */
const shelf = [
  emptyBook({ status: 'read', dateFinished: '2026-12-31' }),
  emptyBook({ status: 'read', dateFinished: '2027-01-01' }),
  emptyBook({ status: 'read', dateFinished: null }),
  emptyBook({ status: 'abandoned', sessions: [session('2026-03-31', 30), session('2026-02-28', 50)] }),
  emptyBook({ unit: 'minutes', sessions: [session('2026-03-01', 90)] }),
]

// Percentages are rounded, so 1 of 12 gives 8. The third case turns a target of 0 into 1 and caps
// 2 of 1 at 100. The pages come from an abandoned book: 30 in the month, and 30 + 50 = 80 in the
// year.
test.each<[Partial<ReadingGoal>, number, string]>([
  [{}, 8, '1 of 12 books · this year'],
  [{ target: 1 }, 100, '1 of 1 books · this year'],
  [{ target: 0, period: 'all' }, 100, '2 of 1 books · all time'],
  [{ unit: 'pages', target: 1000, period: 'month' }, 3, '30 pages of 1000 pages · this month'],
  [{ unit: 'pages', target: 100 }, 80, '80 pages of 100 pages · this year'],
  [{ unit: 'minutes', target: 600, period: 'all' }, 15, '1h 30m of 10h · all time'],
])('computes the progress of a goal with %o from the books', (fields, percent, text) => {
  const goal = { ...emptyReadingGoal(), ...fields }
  const measure = measureGoal(goal, shelf, DAY)
  expect([Math.round(measure.fraction * 100), describeGoal(goal, measure)]).toEqual([percent, text])
})

const today = todayISO()
let pageId: string
let ids: RowIdStore
const calls = { onLog: vi.fn(), onOpen: vi.fn(), onUnlog: vi.fn() }
/**
 * Reads localStorage directly, so the assertions check what was saved and not just what is on
 * screen.
 */
const stored = () =>
  JSON.parse(localStorage.getItem(SETTINGS_KEY(pageId)) ?? '{}') as Partial<BookshelfSettings>

/**
 * Connects the boxes to the real settings hook, so a saved plan or goal shows up again without a
 * rerender by the test.
 */
function Boxes({ books, locked = false }: { books: readonly Book[]; locked?: boolean }) {
  const { settings, update } = useBookshelfSettings(pageId)
  return <ReadingBoxes {...calls} {...{ settings, update, books, ids, locked }} />
}

// A new page id gives each test its own settings key, so nothing carries over. The stubbed fetch
// answers with an empty object and keeps the tests off the network.
beforeEach(() => {
  pageId = randomId('p')
  ids = createRowIds()
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('{}')))
})

const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * Text content joins neighbouring elements without spaces, which is why the expected strings run
 * together.
 */
const box = (name: string) => screen.getByRole('region', { name }).textContent

test('reading meets the plan of the day, and a plan of another day is ignored', async () => {
  const kiln = emptyBook({ id: 'tmp-kiln', title: 'Kiln', status: 'reading', sessions: [session(today, 10)] })
  // Yesterday's plan of 5 pages would be met by the 10 read today. If it were not ignored, "Plan
  // today" would be missing and the entry would have a tick.
  const plan = { date: addDays(today, -1), items: [{ bookId: kiln.id, amount: 5 }] }
  localStorage.setItem(SETTINGS_KEY(pageId), JSON.stringify({ plan }))
  const { user, rerender } = renderInWorkspace(<Boxes books={[kiln]} />)
  expect(box('Today')).toBe('Today10 pagesKiln10 pagesPlan todayLog reading')
  await user.click(button('Plan today'))
  // The first Enter submits 0 and must do nothing. The form stays open, so the digits typed next
  // still reach it.
  await user.keyboard('0{Enter}30{Enter}')
  // "Plan today" is gone because the only book being read is now planned.
  expect(box('Today')).toBe('Today10 pagesKiln10 of 30 pagesKiln10 pagesLog reading')
  expect(stored().plan).toEqual({ date: today, items: [{ bookId: 'tmp-kiln', amount: 30 }] })

  // The server has given the book its id.
  ids.rename([['tmp-kiln', 'b1']])
  const known = { ...kiln, id: 'b1' }
  rerender(<Boxes books={[known]} />)
  expect(box('Today')).toContain('10 of 30 pages')
  expect(stored().plan?.items).toEqual([{ bookId: 'b1', amount: 30 }])

  rerender(<Boxes books={[{ ...known, sessions: [...known.sessions, session(today, 20)] }]} />)
  expect(box('Today')).toBe('Today30 pagesKiln10 pagesKiln20 pagesLog reading')
  // 10 + 20 pages meet the plan of 30, so its row disappears and both entries are ticked.
  expect(screen.getAllByRole('img', { name: "Met today's target" })).toHaveLength(2)
  await user.click(button('Remove this 20 pages entry'))
  expect(calls.onUnlog.mock.calls).toEqual([[expect.objectContaining({ id: 'b1' }), expect.any(String)]])

  rerender(<Boxes books={[known]} locked />)
  const left = within(screen.getByRole('region', { name: 'Today' })).getAllByRole('button')
  // Only the title buttons of the planned row and the logged row remain when locked.
  expect(left.map(({ title }) => title)).toEqual(['Open this book', 'Open this book'])
  rerender(<Boxes books={[known]} />)
  await user.click(button("Remove from today's plan"))
  // Removing the last item leaves an empty plan for today, not null.
  expect(stored().plan).toEqual({ date: today, items: [] })
})

test('goals can be added, edited in place and deleted', async () => {
  const { user } = renderInWorkspace(<Boxes books={[]} />)
  expect(screen.queryByRole('region', { name: 'Today' })).toBeNull()
  // Types without choosing a field first, so it relies on the form putting the focus into the
  // label when it opens.
  const add = async (label: string) => {
    await user.click(button('Add a reading goal'))
    await user.keyboard(`${label}{Enter}`)
  }
  // A label of spaces must not be saved: the form stays open with Save disabled.
  await add('  ')
  expect(button('Save')).toBeDisabled()
  await user.click(button('Cancel'))
  await add(' Many ')
  await add('Few')
  await user.click(button(/^Many/))
  await user.clear(screen.getByLabelText('Target'))
  await user.type(screen.getByLabelText('Target'), '1,200')
  await user.click(button('Pages'))
  await user.click(button('Save'))
  // Matches part of each goal, since the ids are random. The order and the length of the list do
  // count, so this also proves that the edit kept its place and that the spaces around "Many" and
  // the comma in "1,200" were removed.
  expect(stored().readingGoals).toMatchObject([
    { label: 'Many', target: 1200, unit: 'pages', period: 'year' },
    { label: 'Few', target: 12, unit: 'books' },
  ])
  await user.click(button(/^Many/))
  await user.click(button('Delete this goal'))
  expect(stored().readingGoals).toMatchObject([{ label: 'Few' }])
})
