import { expect, test } from 'vitest'
import { emptyEvent } from '../model'
import { draggedTimes, startAt, type GridPoint, type Grip } from './drag'

const event = (start: string, end: string) => ({
  ...emptyEvent(),
  start: `2026-03-${start}`,
  end: `2026-03-${end}`,
})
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

test.each<[string, Grip, from: string, to: string, start: string, end: string]>([
  ['down makes an event', create, '10T09:00', '10T10:30', '10T09:00', '10T10:30'],
  ['up makes one that ends at the press', create, '10T09:00', '10T07:45', '10T07:45', '10T09:00'],
  ['away and back makes a quarter hour', create, '10T09:00', '10T09:02', '10T09:00', '10T09:15'],
  ['sideways stays in the pressed day', create, '10T09:00', '12T10:00', '10T09:00', '10T10:00'],
  ['past the bottom ends the day', create, '10T23:00', '10T24:00', '10T23:00', '10T23:59'],
  ['in the last minutes makes a quarter hour', create, '10T23:58', '10T24:00', '10T23:45', '10T23:59'],
  ['moves by days and hours', move('10T10:00', '10T11:00'), '10T10:20', '12T14:20', '12T14:00', '12T15:00'],
  ['moves over midnight', move('10T10:00', '10T12:00'), '10T11:00', '10T24:00', '10T23:00', '11T01:00'],
  [
    'moves both halves of a night',
    move('10T22:00', '11T02:00'),
    '11T01:00',
    '11T03:00',
    '11T00:00',
    '11T04:00',
  ],
  // The clocks go forward in the night to 29 March.
  [
    'counts no hours of the clock change',
    move('28T10:00', '28T11:00'),
    '28T10:00',
    '30T10:00',
    '30T10:00',
    '30T11:00',
  ],
  [
    'resizes no further than a quarter hour',
    resize('end', '10T09:00', '10T10:00'),
    '10T10:00',
    '10T09:05',
    '10T09:00',
    '10T09:15',
  ],
  [
    'resizes the start likewise',
    resize('start', '10T09:00', '10T10:00'),
    '10T09:00',
    '10T09:55',
    '10T09:45',
    '10T10:00',
  ],
  [
    'resizes to the end of the day',
    resize('end', '10T09:00', '10T10:00'),
    '10T10:00',
    '10T24:00',
    '10T09:00',
    '10T23:59',
  ],
  [
    'resizes the end of a night',
    resize('end', '10T22:00', '11T02:00'),
    '11T02:00',
    '11T03:30',
    '10T22:00',
    '11T03:30',
  ],
  [
    'pulls the end of a night back over midnight',
    resize('end', '10T22:00', '11T02:00'),
    '10T23:58',
    '10T23:00',
    '10T22:00',
    '10T23:00',
  ],
])('a drag %s', (_, grip, from, to, start, end) => {
  expect(draggedTimes(grip, at(from), at(to))).toEqual({ start: `2026-03-${start}`, end: `2026-03-${end}` })
})

test('a click makes an event at the nearest quarter hour that has room for one', () => {
  expect([607, 608, 1439].map(startAt)).toEqual([600, 615, 1425])
})
