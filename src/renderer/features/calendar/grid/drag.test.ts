/*
 * Checks the arithmetic of a drag without a browser: `draggedTimes` gets a grip and two points,
 * and `startAt` gets minutes. The helpers expand short texts such as `10T09:00` to days in March
 * 2026, so that a row of the table reads as a drag from one time to another.
 */
import { expect, test } from 'vitest'
import { emptyEvent } from '../model'
import { draggedTimes, startAt, type GridPoint, type Grip } from './drag'

/**
 * The times stay strings and are compared as such, so the results must have exactly this format.
 */
const event = (start: string, end: string) => ({
  ...emptyEvent(),
  start: `2026-03-${start}`,
  end: `2026-03-${end}`,
})
/**
 * Unlike an event, a point may be at `24:00`: it becomes minute 1440 of the same day, the lower
 * edge of the column.
 */
const at = (text: string): GridPoint => {
  const [day = '', hours = 0, minutes = 0] = text.split(/[T:]/)
  return { day: `2026-03-${day}`, minute: Number(hours) * 60 + Number(minutes) }
}
const create: Grip = { kind: 'create' }
const move = (start: string, end: string): Grip => ({ kind: 'move', event: event(start, end) })
const resize = (edge: 'start' | 'end', start: string, end: string): Grip => ({
  kind: 'resize',
  edge,
  event: event(start, end),
})

// Each row has the name, the grip, the points of press and release, and the expected start and
// end. In the first move, the pointer travels 2 * 1440 + 240 minutes. The event moves by as much,
// so it starts at 14:00 although the pointer is at 14:20.
test.each<[string, Grip, from: string, to: string, start: string, end: string]>([
  ['down creates an event', create, '10T09:00', '10T10:30', '10T09:00', '10T10:30'],
  [
    'up creates an event that ends where the drag started',
    create,
    '10T09:00',
    '10T07:45',
    '10T07:45',
    '10T09:00',
  ],
  ['away and back creates an event of 15 minutes', create, '10T09:00', '10T09:02', '10T09:00', '10T09:15'],
  [
    'sideways creates an event on the day where it started',
    create,
    '10T09:00',
    '12T10:00',
    '10T09:00',
    '10T10:00',
  ],
  [
    'past the bottom creates an event until the end of the day',
    create,
    '10T23:00',
    '10T24:00',
    '10T23:00',
    '10T23:59',
  ],
  [
    'in the last minutes creates an event in the last quarter of an hour',
    create,
    '10T23:58',
    '10T24:00',
    '10T23:45',
    '10T23:59',
  ],
  [
    'moves an event by days and hours',
    move('10T10:00', '10T11:00'),
    '10T10:20',
    '12T14:20',
    '12T14:00',
    '12T15:00',
  ],
  [
    'moves an event over midnight',
    move('10T10:00', '10T12:00'),
    '10T11:00',
    '10T24:00',
    '10T23:00',
    '11T01:00',
  ],
  [
    'moves an event that lasts over midnight',
    move('10T22:00', '11T02:00'),
    '11T01:00',
    '11T03:00',
    '11T00:00',
    '11T04:00',
  ],
  // The clocks go forward in the night to 29 March.
  [
    'keeps the time of an event when the clocks change',
    move('28T10:00', '28T11:00'),
    '28T10:00',
    '30T10:00',
    '30T10:00',
    '30T11:00',
  ],
  [
    'makes an event no shorter than 15 minutes',
    resize('end', '10T09:00', '10T10:00'),
    '10T10:00',
    '10T09:05',
    '10T09:00',
    '10T09:15',
  ],
  [
    'moves the start no closer than 15 minutes to the end',
    resize('start', '10T09:00', '10T10:00'),
    '10T09:00',
    '10T09:55',
    '10T09:45',
    '10T10:00',
  ],
  [
    'moves the end to the end of the day',
    resize('end', '10T09:00', '10T10:00'),
    '10T10:00',
    '10T24:00',
    '10T09:00',
    '10T23:59',
  ],
  [
    'moves the end of an event that lasts over midnight',
    resize('end', '10T22:00', '11T02:00'),
    '11T02:00',
    '11T03:30',
    '10T22:00',
    '11T03:30',
  ],
  [
    'moves the end back over midnight',
    resize('end', '10T22:00', '11T02:00'),
    '10T23:58',
    '10T23:00',
    '10T22:00',
    '10T23:00',
  ],
])('a drag %s', (_, grip, from, to, start, end) => {
  // Compares both ends, so a resize that changed the other edge would fail too.
  expect(draggedTimes(grip, at(from), at(to))).toEqual({ start: `2026-03-${start}`, end: `2026-03-${end}` })
})

// 607 is nearer to 600, and 608 is nearer to 615. 1439 would round to midnight, so the limit of
// 1440 - 15 applies.
test('a click creates an event at the nearest quarter of an hour that leaves room for it', () => {
  expect([607, 608, 1439].map(startAt)).toEqual([600, 615, 1425])
})
