/*
 * Puts one wrong value at a time into the rows or the stored settings of a page, and checks that
 * nothing on screen throws while rendering. A generator makes the damaged copies, and open renders
 * the page, its settings, a dashboard and the item's own page within one error boundary. The
 * function findErrors then applies the copies in turn and restores a harmless state after each
 * failure. The two tests differ only in how a change gets in: through the query cache for rows,
 * through local storage for settings.
 */
import { act } from '@testing-library/react'
import { Route, Routes } from 'react-router'
import { expect, test, vi } from 'vitest'
import { DashboardPage } from '@/features/dashboard/DashboardPage'
import { newWidget } from '@/features/dashboard/settings'
import { isRecord } from '@/lib/asRecord'
import { todayISO } from '@/lib/dates'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { pageSettingsKey, readStoredSettings } from '@/lib/settings/pageSettings'
import type { AnyRecords } from '@/workspace/records/records'
import type { Wire } from '@/workspace/records/wire/wireForm'
import { useTabStateAccess, type TabStateAccess } from '@/workspace/tabState'
import type { PageTypeId } from '@/workspace/types'
import { rowTypes } from '../../server/rows/rowTypes.ts'
import { settle } from '../../../test/renderer/heldServer'
import { aPage, aSpace, renderPage } from '../../../test/renderer/render'
import { featureOf, recordsOf } from './features'

type Feature = NonNullable<ReturnType<typeof featureOf>>

/**
 * Has values of several types, empty containers and a list with mixed entries. In settings,
 * undefined stands for a missing field, since JSON leaves it out.
 */
const WRONG = [undefined, null, 5, 'text', [], {}, [null, 5, {}]]

/** Yields copies of a value in each of which one part is wrong, after a name for this fault. */
function* damage(value: unknown, path = ''): Generator<[fault: string, copy: unknown]> {
  // The outermost value has no path and is never replaced as a whole. For { a: { b: 1 } } this
  // gives 14 faults: seven for .a and seven for .a.b.
  if (path) for (const wrong of WRONG) yield [`${path} = ${JSON.stringify(wrong)}`, wrong]
  if (Array.isArray(value))
    for (const [index, entry] of value.entries()) {
      // Each type of block in a note has other fields.
      const type = isRecord(entry) && typeof entry['type'] === 'string' ? entry['type'] : ''
      // The name holds the type of the entry but not its index, so equal faults in two entries of
      // one type share a name and are tried once. The list is copied, so the original stays
      // intact.
      for (const [fault, copy] of damage(entry, `${path}[${type}]`)) yield [fault, value.with(index, copy)]
    }
  else if (isRecord(value))
    for (const [key, entry] of Object.entries(value)) {
      // Keys that begin like a date share one name too, or the same fault would be tried for each
      // day.
      const name = /^\d{4}-/.test(key) ? 'day' : key
      for (const [fault, copy] of damage(entry, `${path}.${name}`)) yield [fault, { ...value, [key]: copy }]
    }
}

/** The example rows of a page type, with every fault once. */
function wrongRows(typeId: string) {
  const link = { pageId: 'p', rowId: 'r', label: 'Linked' }
  const samples = rowTypes.find(({ name }) => name === typeId)?.samples(todayISO(), () => link) ?? []
  // The property a is the one that the settings below define, so its value is damaged along with
  // the row's own fields.
  const faults = samples.flatMap((row) => [...damage({ ...row, properties: { a: 'x' } })])
  // A map keeps the last entry for a key, so the reversal makes the first sample with a fault win.
  // The id is put back to r, even where it was the damaged part, because the address and the open
  // panel look for that row.
  return new Map(faults.toReversed().map(([fault, row]) => [fault, { ...(row as object), id: 'r' }]))
}

/**
 * Views of one type must stand next to each other: the list of first screens below compares each
 * entry only with the one before it.
 */
const SCREENS: [PageTypeId, view: string][] = [
  ['tasks', 'table'],
  ['habits', 'tracker'],
  ['habits', 'table'],
  ['habits', 'stats'],
  ['goals', 'diagram'],
  ['goals', 'table'],
  ['calendar', 'week'],
  ['calendar', 'month'],
  ['notes', 'wall'],
  ['budget', 'table'],
  ['budget', 'stats'],
  ['bookshelf', 'shelf'],
  ['bookshelf', 'table'],
  ['focus', 'page'],
  ['trips', 'plan'],
  ['trips', 'expenses'],
  ['trips', 'packing'],
  ['trips', 'places'],
]

const value = { id: 'a', label: 'A', color: 'red', type: 'text' }
/**
 * One object serves all page types. Its ids match the test data: a is the property of the rows,
 * and r the row to read.
 */
const SETTINGS = {
  properties: [value],
  library: [{ id: 'a', name: 'Rain.mp3' }],
  stats: { tasks: { on: true, pageId: 'p' } },
  former: [value],
  columnOrder: ['name'],
  columnWidths: { name: 20 },
  columnLabels: { name: 'Title' },
  readingGoals: [{ ...value, unit: 'pages', target: 9, period: 'week' }],
  plan: { date: todayISO(), items: [{ bookId: 'r', amount: 5 }] },
}

/** Shows a page, its settings, a widget for it on a dashboard, and its item "r" on a page of its own. */
async function open(typeId: PageTypeId, view: string) {
  // Keeps the expected errors out of the output and also collects them: findErrors takes the
  // message from these calls.
  const log = vi.spyOn(console, 'error').mockReturnValue()
  // Creates a new response for each request, since a body can be read only once.
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json([])))
  const { page: Page, item: Item, settings } = featureOf(typeId) as Feature
  const [sections = []] = await Promise.all([settings?.(), Page.load(), Item?.load()])

  const page = aPage('p', typeId)
  const dashboard = aPage('d', 'dashboard')
  const space = aSpace('s', 'Home', [page, dashboard])
  const key = pageSettingsKey(typeId, page.id)
  localStorage.setItem(key, JSON.stringify({ ...SETTINGS, view, defaultView: view }))
  const widgets = typeId === 'trips' || typeId === 'dashboard' ? [] : [newWidget(typeId)]
  localStorage.setItem(pageSettingsKey('dashboard', dashboard.id), JSON.stringify({ widgets }))

  let tab: TabStateAccess | undefined
  let retry: (() => void) | undefined
  // Serves as the fallback of the error boundary. A stored retry function is the sign that
  // something threw while rendering.
  const note = (again: () => void) => {
    retry = again
    return null
  }
  function Screen() {
    tab = useTabStateAccess()
    return (
      <ErrorBoundary fallback={note}>
        <Page.Page page={page} space={space} />
        <DashboardPage page={dashboard} space={space} />
        {Item && (
          <Routes>
            <Route path="/p/:pageId/n/:itemId" element={<Item.Page page={page} space={space} />} />
          </Routes>
        )}
        {sections.map(({ id, Component }) => (
          <Component key={id} page={page} space={space} />
        ))}
      </ErrorBoundary>
    )
  }
  const { queries } = renderPage(<Screen />, { spaces: [space], path: '/p/p/n/r' })
  await act(settle)
  // The tab state is known only after the first render, so the panel, period and section are
  // opened here.
  act(() => {
    tab?.set(`${typeId}:p:panel`, 'r')
    tab?.set('budget:p:period', 'all')
    tab?.set('trips:p:section', view)
  })

  /** Makes each of these changes, and returns the errors by the names of the changes. */
  async function findErrors(faults: Iterable<[string, unknown]>, change: (value: unknown) => void) {
    const errors: string[] = []
    for (const [fault, value] of faults) {
      await act(async () => {
        change(value)
        // Queries report new data a moment later.
        await new Promise((resolve) => setTimeout(resolve, 0))
      })
      if (!retry) continue
      // Names the first logged Error; the boundary itself passes on only the way to retry.
      errors.push(`${fault}: ${String(log.mock.calls.flat().find((each) => each instanceof Error))}`)
      log.mockClear()
      // The harmless state must be in place before the retry, or the same value would throw again
      // and hide the faults that follow.
      change(undefined)
      act(retry)
      retry = undefined
    }
    return errors
  }
  return { queries, key, findErrors }
}

test.each(SCREENS)('no wrong value in a row breaks %s (%s)', async (typeId, view) => {
  const { queries, findErrors } = await open(typeId, view)
  const records = (await recordsOf(typeId)?.()) as AnyRecords
  const readReminders = await featureOf(typeId)?.reminders?.load()
  const errors = await findErrors(wrongRows(typeId), (wire) => {
    // Undefined is the reset by findErrors and gives an empty list. An error thrown by the
    // conversion itself isn't collected but fails the test directly.
    const rows = wire === undefined ? [] : [records.fromWire(wire as Wire)]
    queries.setQueryData(records.listQuery('p').queryKey, rows)
    readReminders?.({ id: 'p', typeId, name: '', space: '' }, rows)
  })
  expect(errors).toEqual([])
})

/**
 * Settings are tested once per type: of the three habits views, only tracker stays.
 */
const FIRST_SCREENS = SCREENS.filter(([typeId], index) => typeId !== SCREENS[index - 1]?.[0])

test.each([...FIRST_SCREENS, ['dashboard', 'overview'] as const])(
  'no wrong value in its settings breaks a page of %s',
  async (typeId, view) => {
    const { key, findErrors } = await open(typeId, view)
    // Reads back the raw settings that open has stored, including the view, so that these are
    // damaged too.
    const settings = readStoredSettings<unknown>(key, (stored) => stored)
    const errors = await findErrors(new Map([...damage(settings)]), (damaged) => {
      localStorage.setItem(key, JSON.stringify(damaged ?? {}))
      // A window gets no storage event for its own writes, so the page has to be told.
      dispatchEvent(new StorageEvent('storage', { key }))
    })
    expect(errors).toEqual([])
  },
)
