/*
 * Checks the drag helpers on elements whose rectangles are set by hand, so every expected shift,
 * index and speed follows from plain arithmetic. `box` puts such elements into the body, and
 * `drag` builds on it a record like the one `measureBlocks` would supply. Settings and the body
 * are shared by all tests and are therefore reset after each one.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { resetSettings, updateSettings } from '../settings/appSettings'
import {
  autoScroller,
  captureRects,
  displaceBlocks,
  edgeSpeed,
  followPointer,
  measureBlocks,
  playFlip,
  type Drag,
} from './drag'

afterEach(() => {
  resetSettings()
  document.body.replaceChildren()
})

/** An element with the given position and height. */
function box(top: number, height: number, attributes: Record<string, string> = {}) {
  const element = document.createElement('div')
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value)
  // The rectangle is fixed: neither a transform nor a new parent changes what is measured.
  element.getBoundingClientRect = () => new DOMRect(0, top, 100, height)
  document.body.append(element)
  return element
}

/** A drag among three blocks of 40 px, from 0 px on. */
function drag(from: number, rest: Partial<Drag> = {}): Drag {
  const blocks = ['a', 'b', 'c'].map((id, index) => ({
    id,
    els: [box(index * 40, 40)],
    start: index * 40,
    size: 40,
  }))
  return { blocks, from, axis: 'y', ...rest }
}

// The middles are at 20, 60 and 100 px, and a neighbour gives way only once the pointer is
// strictly past its middle. So 60 changes nothing from either side, while 61 and 59 do. With `min`
// 1, block 0 stays although 5 is before its middle.
test.each([
  { from: 0, pointer: 60, to: 0 },
  { from: 0, pointer: 61, to: 1, offsets: [0, -40, 0] },
  { from: 0, pointer: 101, to: 2, offsets: [0, -40, -40] },
  { from: 2, pointer: 60, to: 2 },
  { from: 2, pointer: 59, to: 1, offsets: [0, 40, 0] },
  { from: 2, pointer: 19, to: 0, offsets: [40, 40, 0] },
  { from: 2, pointer: 5, to: 1, min: 1, offsets: [0, 40, 0] },
])('block $from dragged to $pointer px gets index $to', ({ from, pointer, to, min, offsets = [0, 0, 0] }) => {
  const record = drag(from, { min })
  expect(displaceBlocks(record, pointer)).toBe(to)
  // Blocks that never moved, such as the dragged one, have no `offset`.
  expect(record.blocks.map(({ offset = 0 }) => offset)).toEqual(offsets)
})

test('a list does not measure the items of the lists inside it', () => {
  const card = box(0, 100, { 'data-row': 'card' })
  const list = card.appendChild(document.createElement('ul'))
  // Appending moves the boxes out of the body, where `box` has put them.
  list.append(box(20, 40, { 'data-row': 'first' }), box(60, 40, { 'data-row': 'second' }))
  const ids = (container: Element) => measureBlocks(container, 'data-row').map(({ id }) => id)
  // The card lies outside `list`, so it does not hide the inner rows when the list itself is
  // measured.
  expect([ids(document.body), ids(list)]).toEqual([['card'], ['first', 'second']])
})

test('the dragged element follows the pointer and stays inside its bounds', () => {
  const element = box(100, 40)
  const bounds = { min: 80, max: 200 }
  // 130 - 10 - 100 = 20. The next two shifts, -110 and 390, are limited to 80 - 100 = -20 and 200
  // - 40 - 100 = 60.
  expect(followPointer(element, 'y', 130, 10, bounds)).toBe(20)
  expect(followPointer(element, 'y', 0, 10, bounds)).toBe(-20)
  expect(followPointer(element, 'y', 500, 10, bounds)).toBe(60)
  expect(element.style.transform).toBe('translateY(60px) scale(1.015)')
})

// The zone is 56 px deep and the speed a third of the depth, rounded up: at 50 it is 6 / 3 = 2, at
// 0 it is 56 / 3, so 19. At -10 the result of 22 is capped at 20.
test.each([
  [100, 0],
  [50, -2],
  [0, -19],
  [-10, -20],
  [474, 10],
  [500, 19],
])('with the pointer at %i, a container from 0 to 500 scrolls by %i', (point, speed) => {
  expect(edgeSpeed(point, 0, 500)).toBe(speed)
})

describe('an auto-scroller', () => {
  test('reports its own steps and other scrolling, stops at the end, and starts again at the other edge', () => {
    const frames: FrameRequestCallback[] = []
    // `push` returns the new length, which is never 0, so the scroller takes it for a pending
    // frame.
    vi.stubGlobal('requestAnimationFrame', (frame: FrameRequestCallback) => frames.push(frame))
    const element = box(0, 500)
    let top = 10
    Object.defineProperty(element, 'scrollTop', {
      get: () => top,
      // Limits the value as a real container does, since the scroller detects the end by a write
      // that changes nothing.
      set: (value: number) => (top = Math.min(30, Math.max(0, value))),
    })
    const onTick = vi.fn()
    const scroller = autoScroller(element, 'y', onTick)
    const run = () => {
      let steps = 0
      // The limit ends the loop even if the scroller keeps requesting frames.
      while (frames.length > 0 && steps < 50) {
        steps += 1
        frames.shift()?.(0)
      }
    }
    scroller.to(0, 500)
    run()
    // At speed 19, `top` goes from 10 to 29 and then to 30. The third frame moves nothing, so it
    // neither reports nor requests another.
    expect([top, scroller.delta, onTick.mock.calls.length]).toEqual([30, 20, 2])
    scroller.to(0, 0)
    run()
    expect([top, scroller.delta]).toEqual([0, -10])
    onTick.mockClear()
    element.dispatchEvent(new Event('scroll'))
    scroller.stop()
    element.dispatchEvent(new Event('scroll'))
    expect(onTick).toHaveBeenCalledOnce()
  })
})

test('moved elements slide to their new places, but not after small moves, while dragged, or with reduced motion', () => {
  const attr = 'data-row'
  const rows = [
    box(40, 40, { [attr]: 'moved' }),
    box(80, 40, { [attr]: 'still' }),
    box(120, 40, { [attr]: 'dragged', 'data-flip-skip': '' }),
  ]
  const rects = captureRects(document.body, attr)
  // The fourth row is added after the capture, so it has no old position to slide from.
  const spies = [...rows, box(160, 40, { [attr]: 'new' })].map((row, index) => {
    // The second row moves by 0.5 px, less than the minimum of 1.
    row.getBoundingClientRect = () => new DOMRect(0, index === 1 ? 80.5 : 0, 100, 40)
    return (row.animate = vi.fn())
  })
  updateSettings({ motion: 'reduced' })
  playFlip(document.body, { attr, rects, axis: 'y' })
  expect(spies.map((spy) => spy.mock.calls.length)).toEqual([0, 0, 0, 0])
  updateSettings({ motion: 'full' })
  playFlip(document.body, { attr, rects, axis: 'y' })
  expect(spies.map((spy) => spy.mock.calls.length)).toEqual([1, 0, 0, 0])
  expect(spies[0]?.mock.calls[0]?.[0]).toEqual([{ transform: 'translateY(40px)' }, { transform: 'none' }])
})
