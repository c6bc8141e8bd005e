/*
 * Runs the reminder hosts in a rendered workspace against a fake server, a fake Notification and a
 * fake desktop host, all on fake timers. A test fills `lists` with the rows that the server
 * returns, opens a host and advances the clock. It then checks `shown`, the notifications of the
 * window itself, and `schedules`, the lists passed to the desktop host. This state is shared by
 * all tests and reset before each one, so rows, settings and the time have to be set before
 * open().
 */
import { act } from '@testing-library/react'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { ReminderItem } from '@platform'
import { events } from '@/features/calendar/data'
import { emptyEvent } from '@/features/calendar/model'
import { tasks } from '@/features/tasks/data'
import { emptyTask } from '@/features/tasks/model'
import { updateSettings } from '@/lib/settings/appSettings'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { remindersOf } from './remindersOf'
import { HabitReminderHost } from './HabitReminderHost'
import { ReminderHost } from './ReminderHost'

const { env } = (globalThis as unknown as { process: { env: { TZ?: string } } }).process
const home = env.TZ
const MINUTE = 60_000
const HOUR = 60 * MINUTE

type Row = Record<string, unknown>
let lists: Record<string, Row[]>
/**
 * The type whose requests fail with status 500. `deleted` is the type that is answered with 404
 * instead.
 */
let refused: string | null
let deleted: string | null
let requestedTypes: string[]
let shown: string[]
let schedules: ReminderItem[][]
let report: (reports: { key: string; at: number }[]) => void

/**
 * The page ids begin the keys that the tests expect, such as "t:Task@…" for the tasks and
 * "c:e:30@…" for the calendar.
 */
const spaces = [
  aSpace('s', 'Home', [
    aPage('t', 'tasks', { name: 'To do' }),
    aPage('c', 'calendar'),
    aPage('h', 'habits'),
    aPage('n', 'notes'),
  ]),
]

// Loads the code in advance. That takes real time, while the tests use fake timers.
beforeAll(async () => {
  // An empty list is enough here: the calls below only have to get through their imports.
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('[]')))
  for (const typeId of ['tasks', 'calendar']) await remindersOf({ id: 'x', typeId, name: '', space: '' })
  await Promise.all([import('@/features/habits/data'), import('@/features/habits/model')])
})

beforeEach(() => {
  env.TZ = 'UTC'
  // The clock starts 30 seconds into a minute, while moment() cuts the seconds off. So moment(0)
  // is 08:00, already 30 seconds ago, and moment(1 / 60) is 08:01, only 30 seconds ahead.
  vi.useFakeTimers({ now: new Date('2026-05-04T08:00:30Z') })
  lists = {}
  refused = deleted = null
  ;[requestedTypes, shown, schedules] = [[], [], []]
  // Has to be a plain function: Notification is a constructor, and an arrow function cannot be
  // called with `new`.
  const show = vi.fn(function (title: string, { body }: { body: string }) {
    shown.push(`${title}: ${body}`)
  })
  vi.stubGlobal('Notification', Object.assign(show, { permission: 'granted' }))
  vi.stubGlobal('fetch', (address: string, { method = 'GET', body }: RequestInit) => {
    const type = address.split('/')[4] ?? ''
    requestedTypes.push(type)
    if (deleted === type) return Promise.resolve(new Response('{}', { status: 404 }))
    if (refused === type) return Promise.resolve(new Response('{}', { status: 500 }))
    const rows = lists[type] ?? []
    // A change lands on the first row, whatever id was meant, so a test lists the edited row
    // first. Other methods store nothing: a test that creates or replaces rows has to put them
    // into `lists` itself.
    if (method === 'PATCH') Object.assign(rows[0] ?? {}, JSON.parse(body as string))
    return Promise.resolve(new Response(JSON.stringify(method === 'GET' ? rows : rows[0])))
  })
  vi.stubGlobal('nuvra', {
    system: { setLaunchAtLogin: () => Promise.resolve(false), setBackground: () => Promise.resolve(false) },
    reminders: {
      set(schedule: ReminderItem[]) {
        schedules.push(schedule)
        // Accepts the whole schedule. Delivery treats a count above 0 as accepted and then leaves
        // these reminders to the host.
        return Promise.resolve(schedule.length)
      },
      onFired(handler: typeof report) {
        // Keeps the handler, so that a test can report reminders as shown by the host.
        report = handler
        return () => undefined
      },
    },
  })
})
afterEach(() => vi.useRealTimers())
afterAll(() => {
  // Assigning undefined to a variable of the environment would store the text "undefined", so a
  // missing zone is deleted again.
  if (home === undefined) delete env.TZ
  else env.TZ = home
})

/**
 * The async variant lets promises settle between timers, and act applies the React updates that
 * follow.
 */
const advance = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
async function open(Host = ReminderHost) {
  const rendered = renderInWorkspace(<Host />, { spaces })
  await advance(0)
  return rendered
}
/**
 * The title doubles as the id, which makes keys predictable.
 */
const task = (title: string, ...reminders: string[]) => ({ id: title, title, status: 'todo', reminders })
/** The time in a number of hours, such as "2026-05-04T11:00". */
const moment = (hours: number) => new Date(Date.now() + hours * HOUR).toISOString().slice(0, 16)
/**
 * The titles of the latest schedule only, or undefined if none has been passed yet.
 */
const scheduled = () => schedules.at(-1)?.map(({ title }) => title)

// Apart from UTC, each zone changes its clocks on the day of the reminder. Berlin is at UTC+2 by
// 9:00 on 29 March, which gives 07:00Z. Lord Howe moves by just half an hour, to UTC+11, which
// gives 22:00Z on the day before.
test.each([
  ['UTC', '2026-05-05T09:00', '2026-05-05T09:00Z'],
  ['Europe/Berlin', '2026-03-29T09:00', '2026-03-29T07:00Z'],
  ['Europe/Berlin', '2026-10-25T09:00', '2026-10-25T08:00Z'],
  ['America/New_York', '2026-11-01T09:00', '2026-11-01T14:00Z'],
  ['Australia/Lord_Howe', '2026-10-04T09:00', '2026-10-03T22:00Z'],
])('in %s, a reminder for %s is scheduled for that local time', async (zone, reminder, instant) => {
  env.TZ = zone
  const day = reminder.slice(0, 10)
  const due = Date.parse(instant)
  // 26 hours ahead is within the horizon of 48 hours but before the clocks change, so the offset
  // that applies now would give a wrong result.
  vi.setSystemTime(due - 26 * HOUR)
  // All three rows fall due at 9:00: the task, whose doubled reminder must count once, the event
  // at 9:30 with 30 minutes' notice, and the all-day event with 0 minutes.
  lists = {
    tasks: [{ ...task('Task', reminder, reminder), due_date: day }],
    events: [
      {
        id: 'e',
        title: 'Event',
        start_at: `${day}T09:30`,
        end_at: `${day}T10:00`,
        reminders: [30],
        location: 'Pier 4',
      },
      { id: 'a', all_day: true, start_at: day, end_at: day, reminders: [0] },
    ],
  }
  await open()
  expect(schedules.at(-1)).toEqual([
    {
      key: `t:Task@${reminder}`,
      at: due,
      title: 'Task',
      body: expect.stringMatching(/^Home \/ To do · 9 AM · Due /) as string,
    },
    { key: `c:e:30@${day}`, at: due, title: 'Event', body: '9:30 AM · Pier 4 · Home / calendar c' },
    { key: `c:a:0@${day}`, at: due, title: 'Untitled event', body: 'All day · Home / calendar c' },
  ])
})

test('shows reminders once that were missed while Nuvra was closed, but only a few and no old ones', async () => {
  // Reminders are caught up for 12 hours and scheduled 48 hours ahead. So 11 hours ago and 47
  // hours ahead are inside, 13 hours ago and 49 hours ahead are outside.
  const missed = ['a', 'b', 'c', 'd', 'e'].map((title) => task(title, moment(-11)))
  lists.tasks = [task('old', moment(-13)), ...missed, task('ahead', moment(47)), task('far', moment(49))]
  const { unmount } = await open()
  expect(shown.map((text) => text.charAt(0))).toEqual(['a', 'b', 'c', 'd'])
  expect(scheduled()).toEqual(['ahead'])

  unmount()
  expect(schedules.at(-1)).toEqual([])
  await open()
  await advance(2 * HOUR)
  // The fifth one, "e", was over the limit of four but counts as delivered, so it does not come up
  // after the restart. Two hours later "far" is within the horizon.
  expect(shown).toHaveLength(4)
  expect(scheduled()).toEqual(['ahead', 'far'])
})

test('shows no reminders of an example row, until the user has edited it', async () => {
  const example = task('example', moment(-1), moment(1))
  lists.tasks = [{ ...example, is_sample: true }]
  await open()
  expect([shown, scheduled()]).toEqual([[], []])
  tasks.page('t').update.mutate({ id: 'example', patch: { status: 'in_progress' } })
  lists.tasks = [{ ...example, is_sample: false }]
  await advance(2 * MINUTE)
  // Of the edited row, only the later reminder counts. The one from an hour ago was overdue before
  // the last check and stays silent.
  expect([shown, scheduled()]).toEqual([[], ['example']])
})

test('leaves reminders to the host once it has accepted them, even if they are overdue', async () => {
  lists.tasks = [task('soon', moment(0.05))]
  await open()
  await advance(5 * MINUTE)
  // The reminder was due at 08:03 and is now overdue, but stays in the schedule until the host
  // reports it.
  expect(scheduled()).toEqual(['soon'])
  act(() => report(schedules.at(-1) ?? []))
  await advance(5 * MINUTE)
  expect(scheduled()).toEqual([])
  expect(shown).toEqual([])
})

test('without a host, shows reminders itself within a minute', async () => {
  vi.stubGlobal('nuvra', undefined)
  lists.tasks = [task('soon', moment(0.05))]
  await open()
  await advance(2 * MINUTE)
  // It is 08:02:30 now, and the reminder is due at 08:03. The next minute passes that time.
  expect(shown).toEqual([])
  await advance(MINUTE)
  expect(shown).toHaveLength(1)
  await advance(HOUR)
  expect(shown).toHaveLength(1)
})

test('updates the schedule as soon as a list changes', async () => {
  lists.tasks = [task('a', moment(1)), task('b', moment(1))]
  await open()
  tasks.page('t').update.mutate({ id: 'a', patch: { status: 'done' } })
  // Far less than a minute, so the change itself has to trigger the update, not the regular check.
  await advance(200)
  expect(scheduled()).toEqual(['b'])
})

test.each(['tasks', 'events'] as const)(
  'new %s cause one notification, however late they get their id',
  async (type) => {
    const reminder = moment(1 / 60)
    await open()
    const answer = globalThis.fetch
    vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
      // Only the creation is delayed. The reminder falls due at 08:01, while the row gets its id
      // after three minutes.
      if (init.method === 'POST') await new Promise((resolve) => setTimeout(resolve, 3 * MINUTE))
      return answer(address, init)
    })
    if (type === 'tasks') {
      lists.tasks = [task('late', reminder)]
      tasks.page('t').create.mutate({ ...emptyTask(), title: 'late', reminders: [reminder] })
    } else {
      // Starts at 08:31 with 30 minutes' notice, so it is due at 08:01 like the task.
      const event = {
        ...emptyEvent({ day: '2026-05-04', startMin: 8 * 60 + 31 }),
        title: 'late',
        reminders: [30],
      }
      lists.events = [{ id: 'e', title: 'late', start_at: event.start, end_at: event.end, reminders: [30] }]
      events.page('c').create.mutate(event)
    }
    await advance(2 * MINUTE)
    expect(shown).toEqual([])
    await advance(2 * MINUTE)
    expect(shown).toHaveLength(1)
  },
)

test('never shows a reminder that was set in the past, unless it is moved to the future', async () => {
  vi.stubGlobal('nuvra', undefined)
  lists.tasks = [task('a', moment(1 / 60))]
  const { unmount } = await open()
  await advance(MINUTE)
  expect(shown).toHaveLength(1)

  // A copy of the task, and a reminder whose time the user has typed before its day.
  const [copied, typed] = [task('b', moment(0)), task('a', moment(-1))]
  // It is 08:01:30: the copy was due at 08:01 and the typed reminder at 07:01. Both were overdue
  // when they were set, so neither may appear, not even after the restart below.
  tasks.page('t').replace.mutate([copied, typed].map((row) => ({ ...emptyTask(), ...row, status: 'todo' })))
  lists.tasks = [copied, typed]
  await advance(3 * MINUTE)
  unmount()
  await advance(5 * MINUTE)
  const again = await open()
  await advance(3 * MINUTE)
  expect(shown).toHaveLength(1)

  tasks.page('t').update.mutate({ id: 'a', patch: { reminders: [moment(2)] } })
  lists.tasks = [task('a', moment(2))]
  await advance(MINUTE)
  again.unmount()
  // The reminder, moved to 10:12, falls due while the window is closed and is caught up when it
  // opens again.
  await advance(3 * HOUR)
  await open()
  expect(shown).toHaveLength(2)
})

test('shows no old reminders of a page whose reminders have just been turned on', async () => {
  vi.stubGlobal('nuvra', undefined)
  updateSettings({ eventReminders: false })
  lists.events = [1, 3].map((hour) => ({
    id: `${hour}`,
    start_at: moment(hour),
    end_at: moment(hour),
    reminders: [0],
  }))
  await open()
  await advance(2 * HOUR)
  // At 10:00:30 the event of 09:00 is overdue. The calendar has not been checked yet, so the last
  // check of the other pages decides, and that was after 09:00.
  act(() => updateSettings({ eventReminders: true }))
  await advance(MINUTE)
  expect(shown).toEqual([])
  await advance(2 * HOUR)
  expect(shown).toHaveLength(1)
})

test('neither repeats nor skips reminders when the clock is set back', async () => {
  vi.stubGlobal('nuvra', undefined)
  lists.tasks = [task('a', moment(1 / 60)), task('b', moment(2))]
  await open()
  await advance(MINUTE)
  // Back to 07:01:30, so 08:01 comes a second time. "a" must not be repeated then, and "b" must
  // still appear at 10:00.
  vi.setSystemTime(Date.now() - HOUR)
  await advance(2 * HOUR)
  expect(shown).toHaveLength(1)
  await advance(2 * HOUR)
  expect(shown).toHaveLength(2)
})

test('shows one notification for two windows, and another one after an event is moved within its day', async () => {
  vi.stubGlobal('nuvra', undefined)
  const event = (hour: number) => ({
    id: 'e',
    start_at: moment(hour),
    end_at: moment(hour + 1),
    reminders: [0],
  })
  lists.events = [event(1)]
  await open()
  await open()
  await advance(2 * HOUR)
  expect(shown).toHaveLength(1)
  lists.events = [event(1)]
  await advance(MINUTE)
  // Moves the event from 11:00 to 09:01, an hour ago, before the later start was reached. It was
  // set overdue, so nothing is shown.
  lists.events = [event(-1)]
  await advance(2 * HOUR)
  expect(shown).toHaveLength(1)
  // Now 13:01 on the same day. The key is unchanged, but its recorded delivery is older than the
  // new time, so the reminder counts as undelivered.
  lists.events = [event(1)]
  await advance(2 * HOUR)
  expect(shown).toHaveLength(2)
})

test('keeps the schedule while a list cannot be read, and requests that list once a minute', async () => {
  lists.tasks = [task('a', moment(3))]
  await open()
  const before = schedules.length
  refused = 'events'
  requestedTypes = []
  await advance(10 * MINUTE)
  // A failed request must not be repeated before the next regular check. The line below makes sure
  // that checking goes on at all.
  expect(requestedTypes.filter((type) => type === 'events').length).toBeLessThanOrEqual(10)
  expect(requestedTypes.length).toBeGreaterThan(5)
  // Holds too if no further schedule was passed. What must not happen is one without the task.
  expect(schedules.slice(before).every((schedule) => schedule.length === 1)).toBe(true)
})

test('a page that was deleted elsewhere does not block the reminders of others', async () => {
  lists.tasks = [task('a', moment(1))]
  deleted = 'events'
  await open()
  expect(scheduled()).toEqual(['a'])
})

test('the settings turn the reminders of each type on and off', async () => {
  lists = {
    tasks: [task('task', moment(1))],
    events: [{ id: 'e', title: 'event', start_at: moment(2), end_at: moment(3), reminders: [0] }],
  }
  await open()
  expect(scheduled()).toEqual(['task', 'event'])
  act(() => updateSettings({ taskReminders: false }))
  await advance(0)
  expect(scheduled()).toEqual(['event'])
  act(() => updateSettings({ notifications: false }))
  await advance(0)
  expect(scheduled()).toEqual([])
  // Cleared after the switch, so that the hour below proves that nothing is requested while
  // notifications are off.
  requestedTypes = []
  await advance(HOUR)
  expect(requestedTypes).toEqual([])
})

const habit = (target: number, count: number, more: Row = {}) => ({
  id: `${target}${count}`,
  target,
  log: { '2026-05-04': count },
  ...more,
})
/** A schedule without Monday, which is the day of these tests. */
const otherDays = { schedule: { kind: 'weekdays', days: [2, 3], timesPerWeek: 3 } }

// The notification comes at 09:00 and 12:59, but not at 08:59 or 13:01. A habit counts while its
// log is below its target, so 2 of 3 is still to do. Finished, archived and example habits and
// those of other days are left out.
test.each([
  ['08:59', [habit(1, 0)], null],
  ['09:00', [habit(1, 0), habit(2, 2), habit(1, 0, { archived: true })], '1 habit'],
  ['12:59', [habit(1, 0), habit(3, 2)], '2 habits'],
  ['13:01', [habit(1, 0)], null],
  ['10:00', [habit(1, 1)], null],
  ['10:00', [habit(1, 0, otherDays), habit(1, 0, { is_sample: true })], null],
])('at %s, the habits of the day cause one notification or none', async (time, habits, notice) => {
  vi.setSystemTime(`2026-05-04T${time}Z`)
  updateSettings({ habitReminders: true })
  lists.habits = habits
  await open(HabitReminderHost)
  const expected = notice ? [`Habits: ${notice} still to do today.`] : []
  expect(shown).toEqual(expected)

  // Habits that are added later on the same day cause no other notification.
  if (time === '08:59') return
  // One check settles the day, even if it found nothing to do: at 10:00 with 1 of 1 done, the new
  // habit stays silent. The case of 08:59 ends earlier, since 09:00 falls within these three
  // hours.
  lists.habits = [...habits, habit(9, 0)]
  await advance(3 * HOUR)
  expect(shown).toEqual(expected)
})

test('shows the reminder of habits as soon as they can be read', async () => {
  vi.setSystemTime('2026-05-04T09:00Z')
  updateSettings({ habitReminders: true })
  lists.habits = [habit(1, 0)]
  refused = 'habits'
  await open(HabitReminderHost)
  // The failed read must not use up the notification of the day.
  refused = null
  await advance(MINUTE)
  expect(shown).toHaveLength(1)
})
