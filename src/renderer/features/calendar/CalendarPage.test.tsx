/*
 * Mounts a whole calendar page in a workspace and drives it as a user would, then checks both what
 * is on screen and which rows the server holds. Requests wait until a test calls answer(), so a
 * test can look at the page before and after the response. Each test first calls open(), which
 * fills the server, renders the page and leaves it loaded. The variables server and page are
 * shared: the first is replaced before each test, the second by open().
 */
import { defaultScheduler, notifyManager } from '@tanstack/react-query'
import { act, screen, waitFor, within } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { addDays, startOfWeek, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { resetSettings, updateSettings } from '@/lib/settings/appSettings'
import { stageReveal } from '@/workspace/revealBus'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { fillStorage } from '../../../../test/renderer/storage'
import { CalendarPage } from './CalendarPage'

/**
 * Day 0 of all offsets below. It is taken from the current week because the page opens on today,
 * so events on days 0 and 1 are on screen without any navigation.
 */
const monday = startOfWeek(todayISO(), 1)
/**
 * Builds the start and end of a row as local times without a zone. The end falls on the start day
 * unless `end` says otherwise: on(1, '22:00', '00:30', 2) runs from Tuesday 22:00 to Wednesday
 * 00:30.
 */
const on = (day: number, from: string, to: string, end = day) => ({
  start_at: `${addDays(monday, day)}T${from}`,
  end_at: `${addDays(monday, end)}T${to}`,
})

let server: ReturnType<typeof heldServer>
let page: Page
/**
 * Runs inside act, so the state updates that follow the responses are rendered before the next
 * expectation.
 */
const answer = () => act(() => server.answerAll())

beforeEach(() => {
  server = heldServer('/api/events/', 'events')
})
// App settings outlive a test, and one test below changes the clock format.
afterEach(resetSettings)

/**
 * Writes the stored settings of a page directly, for a page that is never opened itself. The move
 * test calls it before rendering.
 */
const storeSettings = (pageId: string, settings: object) =>
  localStorage.setItem(`nuvra:calendar-settings:${pageId}`, JSON.stringify(settings))

/**
 * Returns the user of a page that has finished loading. The rows must be on the server before the
 * render, and the wait for "Today" makes sure that the header has replaced the skeleton.
 */
async function open(
  rows: readonly Partial<WireRow>[],
  fields: Partial<Page> = {},
  others: readonly Page[] = [],
) {
  page = aPage(randomId('p'), 'calendar', fields)
  server.add(...rows.map(({ title }) => String(title)))
  // Rows are matched by index with those just added. Later sources win in Object.assign, so a
  // test's own calendar_id or reminders replace the defaults given here.
  server
    .rows()
    .forEach((row, index) => Object.assign(row, { calendar_id: 'work', reminders: [] }, rows[index]))
  const space = aSpace('s', 'Home', [page, ...others])
  const rendered = renderInWorkspace(<CalendarPage page={page} space={space} />, { spaces: [space] })
  await answer()
  await screen.findByText('Today')
  return rendered.user
}

/**
 * getByRole throws on no match and on several, so each use also checks that exactly one such
 * button exists.
 */
const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * Looks the panel up anew on each call, so it fails once the panel is closed and never works on an
 * old element.
 */
const panel = () => within(screen.getByRole('complementary', { name: 'Event details' }))
const stored = (title: string) => server.rows().find((row) => row.title === title)

test('an end time picked from the list gives the event the length shown beside it, also after midnight', async () => {
  const user = await open([{ title: 'Party', ...on(1, '22:00', '23:00') }])
  await user.dblClick(button('Party, 10 PM'))
  await user.click(panel().getByRole('textbox', { name: 'End time' }))
  // The label holds the resulting time and length: from 22:00, two and a half hours lead to 00:30
  // on the next day, which is why the end is expected on day 2.
  const [entry] = screen.getAllByRole('button', { name: '12:30 AM 2h 30m' })
  await user.click(entry as HTMLElement)
  await answer()
  expect(stored('Party')).toMatchObject(on(1, '22:00', '00:30', 2))
})

/** Opens an event and types another end time. `ends` is the day of its old end, by default that of its start. */
async function typeEnd(from: string, to: string, typed: string, ends?: number) {
  const user = await open([{ title: 'Party', ...on(1, from, to, ends) }])
  // An event that crosses midnight may be drawn as more than one button, so the first one is taken
  // instead of demanding a single match.
  await user.dblClick(screen.getAllByRole('button', { name: /^Party/ })[0] as HTMLElement)
  const field = panel().getByRole('textbox', { name: 'End time' })
  await user.clear(field)
  await user.type(field, `${typed}{Enter}`)
  await answer()
}

// The last column holds the expected start, end and end day. From 22:00, 00:30 and 1:30 pass
// midnight and land on day 2. An end that does not fit, such as 09:00 for a start at 10:00 or 1:30
// pm for one at 22:00, becomes 15 minutes after the start. A bare hour takes the half of the day
// that suits the start: 8 after 18:00 is 20:00, while 11 after 06:00 stays 11:00.
test.each([
  ['22:00', '23:00', '00:30', ['22:00', '00:30', 2]],
  ['10:00', '11:00', '09:00', ['10:00', '10:15', 1]],
  ['22:00', '23:00', '1:30', ['22:00', '01:30', 2]],
  ['22:00', '23:00', '1:30 pm', ['22:00', '22:15', 1]],
  ['18:00', '19:00', '8', ['18:00', '20:00', 1]],
  ['06:00', '22:00', '11', ['06:00', '11:00', 1]],
] as const)(
  'for an event from %s to %s, the typed end %s is after the start',
  async (from, to, typed, [start, end, day]) => {
    await typeEnd(from, to, typed)
    expect(stored('Party')).toMatchObject(on(1, start, end, day))
  },
)

// Here the old end is already on the next day. On the 24-hour clock, 10:00 and 1000 mean the next
// morning, whereas a bare 9 becomes 21:00 on the same evening. On the 12-hour clock, 10:00 is
// ambiguous and becomes 22:00, the first ten o'clock after 20:30.
test.each([
  [false, '10:00', ['10:00', 2]],
  [false, '1000', ['10:00', 2]],
  [false, '9', ['21:00', 1]],
  [true, '10:00', ['22:00', 1]],
] as const)(
  'with the 12-hour clock set to %s, an event from 20:30 to 08:00 gets the right end for the typed time "%s"',
  async (hour12, typed, [end, day]) => {
    // Set before typeEnd renders the page, so the field has the right clock from the start.
    updateSettings({ hour12 })
    await typeEnd('20:30', '08:00', typed, 2)
    expect(stored('Party')).toMatchObject(on(1, '20:30', end, day))
  },
)

test('moving the start keeps the length, and an event that becomes all-day gets whole days', async () => {
  const user = await open([{ title: 'Class', ...on(1, '10:00', '11:30') }])
  await user.dblClick(button('Class, 10 AM'))
  const start = panel().getByRole('textbox', { name: 'Start time' })
  await user.clear(start)
  await user.type(start, '23:00{Enter}')
  await answer()
  // The 90 minutes from 10:00 to 11:30 are kept, so a start at 23:00 pushes the end to 00:30 on
  // day 2.
  expect(stored('Class')).toMatchObject(on(1, '23:00', '00:30', 2))

  await user.click(panel().getByRole('switch', { name: 'All day' }))
  await answer()
  // The event now touches Tuesday and Wednesday, so both become its days, stored as plain dates
  // without a time.
  expect(stored('Class')).toMatchObject({
    all_day: true,
    start_at: addDays(monday, 1),
    end_at: addDays(monday, 2),
  })
})

test('picking another calendar for an event closes the list of calendars', async () => {
  const user = await open([{ title: 'Class', ...on(1, '10:00', '11:30') }])
  await user.dblClick(button('Class, 10 AM'))
  await user.click(panel().getByRole('button', { name: 'Calendar, Work' }))
  await user.click(button('Health'))
  // Checked before the server answers: the new calendar shows at once, and focus is back on the
  // button that opened the list. The text on the next line belongs to that list, so its absence
  // means that the list is closed.
  expect(panel().getByRole('button', { name: 'Calendar, Health' })).toHaveFocus()
  expect(screen.queryByText('Edit calendars in page settings')).toBeNull()
  await answer()
  expect(stored('Class')).toMatchObject({ calendar_id: 'health' })
})

test('a title is saved if its field loses the focus after the response to the new event but before the next render', async () => {
  const user = await open([{ title: 'Class', ...on(1, '10:00', '11:30') }])
  await user.click(button('Create'))
  await user.type(panel().getByRole('textbox', { name: 'Event title' }), 'Market')
  // React Query tells its observers about changes through this scheduler. Collecting the callbacks
  // instead of running them holds the page in the short gap where the response has arrived but no
  // component knows it yet.
  const notifications: (() => void)[] = []
  notifyManager.setScheduler((notify) => notifications.push(notify))
  await server.answerAll()
  // Enter ends the editing of the title within that gap.
  await user.keyboard('{Enter}')
  // The default scheduler returns before the collected callbacks run, so that updates they cause
  // are scheduled as usual. It is global and would otherwise affect later tests too.
  notifyManager.setScheduler(defaultScheduler)
  act(() => notifications.forEach((notify) => notify()))
  await answer()
  expect(stored('Market')).toBeDefined()
})

test('events on a locked page can be opened, but not created or changed', async () => {
  const user = await open([{ title: 'Class', ...on(1, '10:00', '11:30') }], { locked: true })
  await user.click(button('Class, 10 AM'))
  // The click has selected the event, so on an unlocked page this key would ask for confirmation.
  await user.keyboard('{Delete}')
  expect(screen.queryByRole('alertdialog')).toBeNull()
  await user.pointer({ keys: '[MouseRight]', target: button('Class, 10 AM') })
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(['Open details'])
  await user.keyboard('{Escape}')
  expect(button('Create')).toHaveAttribute('aria-disabled', 'true')
  // No request is waiting for an answer, so none of the attempts above has reached the server.
  expect(server.open()).toEqual([])
})

test('Escape clears the selection and leaves the panel open', async () => {
  const user = await open([{ title: 'Class', ...on(1, '10:00', '11:30') }])
  await user.dblClick(button('Class, 10 AM'))
  // Moves the focus out of the panel, so that the keys go to the page and not to a text field.
  await user.click(document.body)
  // Delete acts on the selected event. If Escape had left the selection in place, the confirmation
  // dialog would open.
  await user.keyboard('{Escape}{Delete}')
  expect(screen.queryByRole('alertdialog')).toBeNull()
  expect(panel().getByRole('textbox', { name: 'Event title' })).toHaveValue('Class')
})

test('closing an event that was opened from the list of a full day returns the focus to the button of that list', async () => {
  // Ten events at the same hour are more than a day of the month view shows, so some end up behind
  // the "more" button.
  const titles = ['A', 'B', 'C', 'D', 'E', 'F', 'G', 'H', 'I', 'J']
  const user = await open(titles.map((title) => ({ title, ...on(1, '10:00', '11:30') })))
  await user.keyboard('m')
  // The number depends on how many events fit, so the pattern leaves it open.
  const more = button(/^\+\d+ more$/)
  more.focus()
  await user.keyboard('{Enter}')
  await user.click(within(await screen.findByRole('dialog')).getByRole('button', { name: /^J/ }))
  await user.click(panel().getByRole('button', { name: 'Close details' }))
  await waitFor(() => expect(more).toHaveFocus())
})

test('a calendar stays visible when it is renamed by keyboard', async () => {
  const user = await open([{ title: 'Class', ...on(1, '10:00', '11:30') }])
  await user.click(button('Actions for Work'))
  await user.click(screen.getByRole('menuitem', { name: 'Rename' }))
  const name = screen.getByRole('textbox', { name: 'Rename Work' })
  await user.clear(name)
  await user.type(name, 'School{Enter}')
  // The label has changed, but the event must still find its calendar and the calendar must not
  // count as hidden.
  expect(screen.getByRole('checkbox', { name: 'Show School' })).toBeChecked()
  expect(button('Class, 10 AM')).toBeVisible()
})

test('a new calendar is created when its name field closes, and gets the events that were filed under that name', async () => {
  // Neither event has a calendar in the settings. The id calendar-5 is in use by Old, so the
  // suggested name moves on to Calendar 6 and the new calendar does not take over Old by accident.
  const user = await open([
    { title: 'Old', calendar_id: 'calendar-5', ...on(1, '10:00', '11:30') },
    { title: 'Swim', calendar_id: 'kids', ...on(1, '12:00', '13:00') },
  ])
  await user.click(button('Add a new calendar'))
  const name = screen.getByRole('textbox', { name: 'Rename Calendar 6' })
  // While the name field is open, the calendar does not exist yet and has no checkbox.
  expect(screen.queryByRole('checkbox', { name: 'Show Calendar 6' })).toBeNull()
  await user.clear(name)
  await user.type(name, 'Kids{Enter}')
  expect(button('Add a new calendar')).toHaveFocus()
  // Hiding Kids must hide Swim and leave Old, which shows that Swim belongs to the new calendar.
  await user.click(screen.getByRole('checkbox', { name: 'Show Kids' }))
  expect(screen.queryByText('Swim')).toBeNull()
  expect(button('Old, 10 AM')).toBeVisible()
})

// The calendar on the other page is found by its label, regardless of case: Studio matches studio,
// with the id studio-2. Elsewhere matches nothing and falls back to the default calendar, post.
// The other page also has a calendar with the id work, under the label Customers, so a match by id
// would give the wrong result in both cases.
test.each([
  ['Studio', 'studio-2'],
  ['Elsewhere', 'post'],
])(
  'an event of the calendar "%s" that moves to another page gets the calendar "%s"',
  async (label, there) => {
    const other = aPage(randomId('p'), 'calendar', { name: 'Office' })
    storeSettings(other.id, {
      calendars: [
        { id: 'work', label: 'Customers', color: 'red' },
        { id: 'studio-2', label: 'studio', color: 'red' },
      ],
      defaults: { calendarId: 'post' },
    })
    const user = await open([{ title: 'Class', ...on(1, '10:00', '11:30') }], {}, [other])
    await user.click(button('Actions for Work'))
    await user.click(screen.getByRole('menuitem', { name: 'Rename' }))
    await user.clear(screen.getByRole('textbox', { name: 'Rename Work' }))
    await user.keyboard(`${label}{Enter}`)
    await user.pointer({ keys: '[MouseRight]', target: button('Class, 10 AM') })
    screen.getByRole('menuitem', { name: 'Move to' }).focus()
    await user.keyboard('{Enter}')
    await screen.findByRole('menuitem', { name: 'Home / Office' })
    await user.keyboard('{Enter}')
    await act(() => server.answerUntil('POST'))
    expect((await server.request('POST')).body).toMatchObject({ title: 'Class', calendar_id: there })
  },
)

test('deleting a calendar also deletes its events, and removes the calendar only after the server has confirmed that', async () => {
  const user = await open([
    { title: 'Class', ...on(1, '10:00', '11:30') },
    { title: 'Swim', calendar_id: 'health', ...on(1, '07:00', '08:00') },
  ])
  await user.click(button('Actions for Work'))
  await user.click(screen.getByRole('menuitem', { name: 'Delete calendar' }))
  await screen.findByText('This also deletes the 1 event filed under it. You can undo it.')
  await user.click(button('Delete'))
  // The event disappears before the server answers, while its calendar must stay until the
  // deletion is confirmed.
  await waitFor(() => expect(screen.queryByText('Class')).toBeNull())
  expect(screen.getByRole('checkbox', { name: 'Show Work' })).toBeVisible()
  await answer()
  await waitFor(() => expect(screen.queryByRole('checkbox', { name: 'Show Work' })).toBeNull())
  expect(server.rows().map(({ title }) => title)).toEqual(['Swim'])
})

test('a revealed event is brought into view and opened, even if its calendar is hidden and a search is active', async () => {
  // Day 30 lies outside the week on screen, so the page must also move to another date.
  const user = await open([{ title: 'Later', ...on(30, '10:00', '11:30') }])
  await user.click(screen.getByRole('checkbox', { name: 'Show Work' }))
  await user.click(button('Search events'))
  await user.type(screen.getByRole('textbox', { name: 'Search events' }), 'zzz')
  expect(screen.getByText(/Nothing on screen matches/)).toBeVisible()
  // Reads page and the stored row only now, since open() sets both.
  act(() => stageReveal(page.id, String(stored('Later')?.id)))
  expect(await screen.findByRole('button', { name: 'Later, 10 AM' })).toBeVisible()
  expect(panel().getByRole('textbox', { name: 'Event title' })).toHaveValue('Later')
})

// With a full storage, a dismissal cannot be written down, yet the card must not return.
test.each(['free', 'full'])('a reminder is shown only once while the storage is %s', async (storage) => {
  if (storage === 'full') fillStorage()
  // shouldAdvanceTime lets the fake clock run along with the real one, so that waiting queries do
  // not hang. At 08:55, the reminders of 08:50 and of 09:00 the day before are both due.
  vi.useFakeTimers({ shouldAdvanceTime: true, now: new Date(`${monday}T08:55`) })
  try {
    const user = await open([{ title: 'Class', reminders: [10, 1440], ...on(0, '09:00', '10:00') }])
    const card = await screen.findByRole('button', { name: /Class.*9 AM · 10 minutes before/ })
    await user.click(card)
    expect(panel().getByRole('textbox', { name: 'Event title' })).toHaveValue('Class')
    // Finds exactly one button, so the two due reminders have led to one card.
    await user.click(button('Dismiss'))
    // Gives the page a further minute in which a dismissed reminder could come back.
    await act(() => vi.advanceTimersByTimeAsync(60_000))
    expect(screen.queryByRole('button', { name: 'Dismiss' })).toBeNull()
  } finally {
    vi.useRealTimers()
  }
})

test('reminders are not shown for a past example event, disappear with their event, and name the day if it is not today', async () => {
  // At 11:00, Past has ended and Now is still running until 11:30. The reminder for Class, a day
  // before Tuesday 10:00, became due at 10:00 today.
  vi.useFakeTimers({ shouldAdvanceTime: true, now: new Date(`${monday}T11:00`) })
  try {
    const user = await open([
      { title: 'Past', is_sample: true, reminders: [10], ...on(0, '09:00', '10:00') },
      { title: 'Now', is_sample: true, reminders: [10], ...on(0, '10:30', '11:30') },
      { title: 'Class', reminders: [1440], ...on(1, '10:00', '11:30') },
    ])
    // The page can hold several status regions. The reminder cards are rendered last, hence the
    // last one.
    const cards = () => within(screen.getAllByRole('status').at(-1) as HTMLElement)
    expect(
      await cards().findByRole('button', { name: /Class.*Tue, .* · 10 AM · 1 day before/ }),
    ).toBeVisible()
    expect(cards().getByRole('button', { name: /^Now 10:30 AM/ })).toBeVisible()
    expect(cards().queryByText('Past')).toBeNull()
    await user.click(button('Class, 10 AM'))
    await user.keyboard('{Delete}')
    await user.click(button('Delete'))
    // No answer() comes before this: the card must go together with the event, not with the
    // response.
    expect(cards().queryByText('Class')).toBeNull()
  } finally {
    vi.useRealTimers()
  }
})
