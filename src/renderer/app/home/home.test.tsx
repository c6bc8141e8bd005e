/*
 * Tests the choice of tiles by calling `homeTiles` directly, and the clock by rendering the whole
 * page with fake timers.
 */
import { act, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { HomePage } from './HomePage'
import { homeTiles } from './tiles'

// Runs after a failed test too, so the fake time cannot leak into the next one.
afterEach(() => void vi.useRealTimers())

test('home offers the pages opened last, then the others except dashboards and Focus pages', () => {
  const space = aSpace('s', 'Home', [
    aPage('1', 'dashboard'),
    ...['2', '3', '4', '5', '6', '7', '8'].map((id) => aPage(id, id === '3' ? 'focus' : 'tasks')),
  ])
  const entry = (index: number) => ({
    space,
    page: space.pages[index] ?? aPage('x', 'tasks'),
    type: undefined,
  })
  const ids = homeTiles([entry(0), entry(4)], [space]).map(({ page }) => page.id)
  // The recent pages 1 and 5 lead, even though 1 is a dashboard. Then 3 is left out as a Focus
  // page, 5 is not repeated, and 8 would be the seventh tile.
  expect(ids).toEqual(['1', '5', '2', '4', '6', '7'])
})

test('the clock changes every minute, and the date at midnight', () => {
  // Months count from 0, so 11 is December. One second is left until midnight.
  vi.useFakeTimers({ now: new Date(2026, 11, 23, 23, 59, 59) })
  renderInWorkspace(<HomePage />)
  const clock = screen.getByText(/^\d\d$/, { selector: 'p' })
  expect(clock).toHaveTextContent('23:59')
  expect(screen.getByText('Wednesday, December 23, 2026')).toBeVisible()
  act(() => void vi.advanceTimersByTime(1000))
  expect(clock).toHaveTextContent('00:00')
  expect(screen.getByText('Thursday, December 24, 2026')).toBeVisible()
})
