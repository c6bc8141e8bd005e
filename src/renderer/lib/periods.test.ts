/*
 * Checks period ranges and anchor steps where month lengths and year ends matter.
 */
import { expect, test } from 'vitest'
import { normalizeAnchor, periodRange, previousRange, stepAnchor } from './periods'

// The day is clamped when stepping back: 31 March 2026 becomes 28 February, whose range is that
// whole month.
test.each([
  ['month', '2024-02-10', ['2024-02-01', '2024-02-29'], ['2024-01-01', '2024-01-31']],
  ['month', '2026-03-31', ['2026-03-01', '2026-03-31'], ['2026-02-01', '2026-02-28']],
  ['month', '2026-01', ['2026-01-01', '2026-01-31'], ['2025-12-01', '2025-12-31']],
  ['day', '2026-03-01', ['2026-03-01', '2026-03-01'], ['2026-02-28', '2026-02-28']],
  ['year', '2024-02-29', ['2024-01-01', '2024-12-31'], ['2023-01-01', '2023-12-31']],
  ['all', '2026-03-01', [null, null], [null, null]],
] as const)(
  'a period of "%s" at %s has the right range, and so has the one before',
  (period, anchor, now, before) => {
    expect(Object.values(periodRange(period, anchor))).toEqual(now)
    expect(Object.values(previousRange(period, anchor))).toEqual(before)
  },
)

test('stepping by months keeps the day if the month has it', () => {
  const february = stepAnchor('month', '2026-01-31', 1)
  // The second step starts from the clamped day, so it gives 28 March and does not return to the
  // 31st.
  expect([february, stepAnchor('month', february, 1)]).toEqual(['2026-02-28', '2026-03-28'])
  expect(normalizeAnchor('2026-03')).toBe('2026-03-01')
})
