/*
 * Checks when reminders are shown, reported and held back, with a fake shell that records notices
 * and events. Time is simulated: advancing the timers also moves the clock that the reminders
 * compare with. `set` only plans, so even an overdue reminder appears only after the timers have
 * run.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeShell } from '../../test/fakeShell.ts'
import { registerReminders } from './reminders.ts'

const HOUR = 3_600_000
const NOW = Date.UTC(2026, 4, 4, 8)

// The returned function runs after each test and restores the real clock.
beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  return () => vi.useRealTimers()
})

function setUp() {
  const shell = fakeShell()
  const reminders = registerReminders(shell)
  const set = (list: unknown) => reminders.requests['reminders:set'](list)
  const titles = () => shell.notices.map((notice) => notice.title)
  return { shell, reminders, set, titles }
}

test('shows each reminder when it is due and reports it', () => {
  const { shell, set, titles } = setUp()
  const list = [
    { key: 'past', at: NOW - HOUR, title: 'Call', body: '' },
    { key: 'soon', at: NOW + 400, title: null },
    { key: 'later', at: NOW + 3 * HOUR, title: 'Walk', body: 'Park', source: 'tasks' },
  ]
  expect(set(list)).toBe(3)
  // Runs the timer that has no delay. "soon" is 400 ms ahead, within the tolerance of 500 ms, so
  // it is shown together with "past".
  vi.advanceTimersByTime(0)
  expect(titles()).toEqual(['Call', 'Reminder'])
  // Stops one second early, outside the tolerance, so "later" must still be waiting although the
  // timer has woken up every minute.
  vi.advanceTimersByTime(3 * HOUR - 1000)
  expect(titles()).toHaveLength(2)
  vi.advanceTimersByTime(1000)
  expect(titles()).toEqual(['Call', 'Reminder', 'Walk'])
  expect(shell.events).toEqual([
    {
      event: 'reminders:fired',
      payload: [
        { key: 'past', at: NOW - HOUR },
        { key: 'soon', at: NOW + 400 },
      ],
    },
    { event: 'reminders:fired', payload: [{ key: 'later', at: NOW + 3 * HOUR }] },
  ])
  shell.notices[2]?.onClick?.()
  expect(shell.log).toEqual(['show'])
})

test('shows a reminder only once a day, however often the web page sends it', () => {
  const { set, titles } = setUp()
  const list = [{ key: 'a', at: NOW, title: 'Call', body: '' }]
  void set(list)
  vi.advanceTimersByTime(0)
  vi.advanceTimersByTime(23 * HOUR)
  // Shown 23 hours ago, so the reminder is still remembered and is filtered out.
  expect(set(list)).toBe(0)
  vi.advanceTimersByTime(2 * HOUR)
  // After 25 hours the memory of it has expired, and the same entry is accepted again.
  expect(set(list)).toBe(1)
  vi.advanceTimersByTime(0)
  expect(titles()).toHaveLength(2)
  // The key was shown just now, but the new time is an hour later, so it counts as postponed and
  // not as a repeat.
  expect(set(list.map((item) => ({ ...item, at: Date.now() + HOUR })))).toBe(1)
})

test('a new schedule replaces the old one, and invalid entries are ignored', () => {
  const { set, titles } = setUp()
  void set([{ key: 'a', at: NOW + 1000, title: 'Dropped', body: '' }])
  // Only "c" is valid: the others are not objects, have a key that is not a string, or have a time
  // that is not finite.
  expect(set([null, 'x', { key: 1, at: NOW }, { key: 'b', at: NaN }, { key: 'c', at: NOW + HOUR }])).toBe(1)
  // Anything but a list clears the schedule, so "c" is not shown either.
  expect(set('nothing')).toBe(0)
  vi.advanceTimersByTime(2 * HOUR)
  expect(titles()).toEqual([])
})

test('after sleep, all missed reminders are shown at once and reported together', () => {
  const { shell, reminders, set } = setUp()
  void set([1, 2].map((hour) => ({ key: `k${hour}`, at: NOW + hour * HOUR, title: 'Missed', body: '' })))
  // Moves the clock without running any timers, as when the machine sleeps. `resumed` then has to
  // find both reminders itself.
  vi.setSystemTime(NOW + 5 * HOUR)
  reminders.resumed()
  expect(shell.notices).toHaveLength(2)
  expect(shell.events).toHaveLength(1)
})
