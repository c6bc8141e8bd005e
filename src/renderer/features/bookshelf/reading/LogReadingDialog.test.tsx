/*
 * Tests the dialog through what the user sees: the preview sentence, the shortcut for the rest of
 * the book, and the arguments passed to onLog. The table covers the arithmetic of the preview, and
 * the last test goes through one complete entry.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { formatDayDate, todayISO } from '@/lib/dates'
import { LogReadingDialog } from './LogReadingDialog'
import { emptyBook, type Book } from '../model'

const nothing = () => undefined
const half = { length: 300, position: 180 }

// The columns are book fields, typed text, shortcut label (null if it is absent) and preview. In
// "1,5" the comma is dropped, so 40 + 15 gives 55. A book with status "read" stays at 100%
// although 185 of 300 is less.
test.each<[Partial<Book>, string, string | null, string]>([
  [half, '0', 'The rest of it — 120 pages', 'Leaves you at 180 of 300 pages · 60%'],
  [half, '200', 'The rest of it — 120 pages', 'Leaves you at 300 of 300 pages · 100% — that is past the end'],
  [{ length: 300, position: 300 }, '', null, 'Leaves you at 300 of 300 pages · 100%'],
  [{ ...half, status: 'read' }, '5', 'The rest of it — 120 pages', 'Leaves you at 185 of 300 pages · 100%'],
  [{ position: 40 }, '1,5', null, 'Leaves you 55 pages in'],
  [
    { unit: 'minutes', length: 300, position: 165 },
    '15',
    'The rest of it — 2h 15m',
    'Leaves you at 3h of 5h · 60%',
  ],
])('previews the bookmark of a book with %o after typing "%s"', async (fields, typed, rest, preview) => {
  render(<LogReadingDialog open book={emptyBook(fields)} onLog={nothing} onClose={nothing} />)
  const field = screen.getByLabelText('How much did you read?')
  expect(field).toHaveFocus()
  if (typed) await userEvent.type(field, typed)
  expect(screen.getByText(/^Leaves you/)).toHaveTextContent(preview)
  expect(screen.queryByRole('button', { name: /^The rest/ })?.textContent ?? null).toBe(rest)
})

test('logs an amount and a day, but nothing without an amount', async () => {
  const user = userEvent.setup()
  const [log, close] = [vi.fn(), vi.fn()]
  const book = emptyBook(half)
  render(<LogReadingDialog open book={book} onLog={log} onClose={close} />)
  // The letter is dropped and "0" is no amount, so Enter must neither log nor close.
  await user.keyboard('x0{Enter}')
  expect(screen.getByRole('button', { name: 'Log it' })).toBeDisabled()
  expect([log, close].flatMap(({ mock }) => mock.calls)).toEqual([])

  await user.click(screen.getByRole('button', { name: /^The rest/ }))
  await user.click(screen.getByRole('button', { name: 'Day, Today' }))
  const first = `${todayISO().slice(0, 8)}01`
  // Picks a day of this month other than today, since today would keep the label "Today".
  const other = first === todayISO() ? `${todayISO().slice(0, 8)}02` : first
  await user.click(document.querySelector(`[data-day="${other}"]`) as Element)
  expect(screen.getByRole('button', { name: `Day, ${formatDayDate(other)}` })).toBeVisible()
  // Types no digits, so the logged 120 comes from the shortcut: 300 − 180.
  await user.type(screen.getByLabelText('How much did you read?'), '{Enter}')
  expect([log.mock.calls, close.mock.calls.length]).toEqual([[[book, 120, other]], 1])
})
