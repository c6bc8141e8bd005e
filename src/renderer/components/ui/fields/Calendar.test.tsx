/*
 * Renders the calendar with fixed dates and checks the range of its grid, the movement by
 * keyboard, the tab order and the choice of months and years. Days are found by their accessible
 * names, which hold the full date, since a bare number can occur twice in one grid.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { updateSettings } from '@/lib/settings/appSettings'
import { Calendar } from './Calendar'

const day = (name: string) => screen.getByRole('button', { name })

test('the grid begins with the week that contains the first of the month', () => {
  const first = (weekStartsOn: number) => {
    // 1 March 2026 is a Sunday. Weeks from Sunday therefore start on that day, weeks from Monday
    // six days earlier.
    updateSettings({ weekStartsOn })
    const { unmount } = render(<Calendar value="2026-03-10" onSelect={() => undefined} />)
    const days = screen
      .getAllByRole('gridcell')
      .map((cell) => cell.querySelector('button')?.getAttribute('aria-label'))
    // Without this the second render would leave two grids on the page, and the query would return
    // 84 cells.
    unmount()
    return [days.length, days[0], days.at(-1)]
  }
  expect(first(0)).toEqual([42, '1 March 2026', '11 April 2026'])
  expect(first(1)).toEqual([42, '23 February 2026', '5 April 2026'])
})

test('the arrow keys move from day to day, and change the month at the end of the grid', async () => {
  const user = userEvent.setup()
  const onSelect = vi.fn()
  render(<Calendar value="2026-03-31" onSelect={onSelect} />)
  day('31 March 2026').focus()
  await user.keyboard('{ArrowRight}')
  expect(day('1 April 2026')).toHaveFocus()
  // 1 April is already in the last week of the March grid, so the title stays.
  expect(screen.getByText('March 2026')).toBeInTheDocument()
  // With weeks from Monday, End goes to 5 April and Home to 30 March. The first step down reaches
  // 6 April, which is beyond the March grid, so the month changes.
  await user.keyboard('{End}{Home}{ArrowDown}{ArrowDown}')
  expect(day('13 April 2026')).toHaveFocus()
  expect(screen.getByText('April 2026')).toBeInTheDocument()
  expect(onSelect).not.toHaveBeenCalled()
  await user.keyboard('{Enter}')
  expect(onSelect).toHaveBeenCalledExactlyOnceWith('2026-04-13')
})

test('Tab leaves the grid, whichever day the arrow keys have reached', async () => {
  const user = userEvent.setup()
  render(<Calendar value="2026-03-31" onSelect={() => undefined} />)
  day('31 March 2026').focus()
  await user.keyboard('{ArrowLeft}{ArrowLeft}')
  await user.tab()
  expect(screen.getByRole('grid')).not.toContainElement(document.activeElement as HTMLElement)
  await user.tab({ shift: true })
  // The focus returns to the selected day, not to 29 March, where the arrow keys had left it.
  expect(day('31 March 2026')).toHaveFocus()
})

test('months and years can be chosen after a click on the title', async () => {
  const user = userEvent.setup()
  const onMonth = vi.fn()
  const { rerender } = render(<Calendar onSelect={() => undefined} month="2030-05-17" onMonth={onMonth} />)
  await user.click(screen.getByRole('button', { name: 'May 2030' }))
  await user.click(screen.getByRole('button', { name: '2030' }))
  expect(screen.getByRole('button', { name: '2028 – 2039' })).toBeInTheDocument()
  await user.click(screen.getByRole('button', { name: '2033' }))
  expect(screen.getByRole('button', { name: 'May' })).toHaveFocus()
  expect(onMonth).toHaveBeenLastCalledWith('2033-05-01')
  // The caller controls the month here, so the new one has to be passed in.
  rerender(<Calendar onSelect={() => undefined} month="2033-05-01" onMonth={onMonth} />)
  await user.click(screen.getByRole('button', { name: 'Feb' }))
  expect(onMonth).toHaveBeenLastCalledWith('2033-02-01')
  // `month` is still May, because the test does not pass February back.
  expect(day('1 May 2033')).toHaveFocus()
  expect(screen.getByRole('grid')).toBeInTheDocument()
})
