/*
 * Tests the easing of wheel steps on a box with faked heights. Each test sends wheel events and
 * checks whether the hook took them over or, with fake timers, where the box ends up.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { useRef } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { updateSettings } from '@/lib/settings/appSettings'
import { useSmoothWheel } from './useSmoothWheel'

function Box() {
  const box = useRef<HTMLDivElement>(null)
  useSmoothWheel(box)
  return <div ref={box} data-testid="box" />
}

let box: HTMLElement
/**
 * True if the hook eased the step: `fireEvent` returns false once a listener has called
 * `preventDefault`.
 */
const wheel = (init: WheelEventInit) => !fireEvent.wheel(box, init)

beforeEach(() => {
  updateSettings({ motion: 'full', smoothScroll: true })
  render(<Box />)
  box = screen.getByTestId('box')
  // jsdom has no layout, so the heights are set by hand. The box can scroll by 400 - 100 = 300.
  Object.defineProperties(box, { clientHeight: { value: 100 }, scrollHeight: { value: 400 } })
})

test('a wheel step is eased, but touchpad scrolling and scrolling past an edge are not', () => {
  expect(wheel({ deltaY: -120 })).toBe(false)
  expect(wheel({ deltaY: 12 })).toBe(false)
  expect(wheel({ deltaY: 1, deltaMode: 1 })).toBe(true)
  box.scrollTop = 300
  // Ends the run of the previous step; otherwise the next one would start from its target of 16,
  // not from 300.
  fireEvent.pointerDown(box)
  expect(wheel({ deltaY: 120 })).toBe(false)
})

test('wheel steps add up, and pressing the pointer stops the scrolling', () => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'] })
  wheel({ deltaY: 100 })
  wheel({ deltaY: 100 })
  vi.advanceTimersByTime(400)
  expect(box.scrollTop).toBe(200)
  wheel({ deltaY: 100 })
  vi.advanceTimersByTime(50)
  fireEvent.pointerDown(box)
  const stopped = box.scrollTop
  vi.advanceTimersByTime(400)
  expect([stopped > 200 && stopped < 300, box.scrollTop]).toEqual([true, stopped])
  vi.useRealTimers()
})

test('nothing is eased with reduced motion', () => {
  updateSettings({ motion: 'reduced' })
  expect(wheel({ deltaY: 120 })).toBe(false)
})
