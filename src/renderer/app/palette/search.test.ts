/*
 * Pins down the palette's scoring, the grouping of search results, and the choice of rows to
 * render. The expected points are exact, so a change to the scoring constants shows up here.
 */
import { expect, it, test } from 'vitest'
import type { PaletteEntry } from './entries'
import { rowsBetween } from './listLayout'
import { score, searchIndexItems } from './search'

const entry = (group: string, label: string, keywords?: string): PaletteEntry => ({
  id: label,
  group,
  label,
  keywords,
  // Searching never calls `run`, so an empty function will do.
  run: () => undefined,
})
const found = (entries: readonly PaletteEntry[], query: string) =>
  searchIndexItems(entries, query).map(({ label }) => label)

test.each([
  ['', 'Tasks', 0],
  ['ta', 'Tasks', 1000],
  ['TA', 'tasks', 1000],
  ['ta', 'Startup view', 799],
  ['dark', 'Theme — light, dark or system', 785],
  ['tsk', 'Tasks', 399],
  ['tz', 'Time zone', 396],
  ['logout', 'Account and log out', 399],
  ['new ', 'New tab', 1000],
  ['tab ', 'New tab', -1],
  ['sat', 'Tasks', -1],
  ['az', `a${'-'.repeat(600)}z`, 1],
  ['here', `${'-'.repeat(800)}here`, 0],
])('“%s” in “%s” scores %i', (query, text, points) => {
  // For example, “tz” spans six letters of “Time zone”, four more than it has itself: 400 - 4 =
  // 396. “here” at index 800 scores 800 - 800 = 0, which counts as no match.
  expect(score(query, text)).toBe(points)
})

it('puts the group of the best match first, and keeps the order of equal matches', () => {
  const entries = [
    entry('Pages', 'Theatre', 'Home Notes'),
    entry('Pages', 'Work', 'Theme park'),
    entry('Settings', 'Theme — light, dark or system', 'dark mode colour scheme'),
    entry('Settings', 'Accent colour', 'primary colour theme'),
    entry('Actions', 'New tab'),
  ]
  // “Accent colour” has 585 points and “Work” 800, yet it comes first, because its group holds the
  // best match with 1000.
  expect(found(entries, 'theme')).toEqual(['Theme — light, dark or system', 'Accent colour', 'Work'])
  expect(found(entries, 'the')).toEqual(['Theatre', 'Work', 'Theme — light, dark or system', 'Accent colour'])
  expect(found(entries, '  ')).toEqual(entries.map(({ label }) => label))
})

it('returns all rows that are at least partly in view, with or without headings between them', () => {
  // Rows are 38 px high and headings 35 px. The first row begins at 41 px, and the third, below the second heading, at
  // 152 px.
  const starts = [0, 2]
  expect(rowsBetween(0, 190, 500, starts)).toEqual(expect.arrayContaining([0, 1, 2, 3]))
  expect(rowsBetween(152, 153, 500, starts)).toContain(2)
  // Works out to rows 235 to 249, so 15 of the 500.
  expect(rowsBetween(9000, 9500, 500, starts).length).toBeLessThan(20)
  expect(rowsBetween(0, 600, 2, starts)).toEqual([0, 1])
})
