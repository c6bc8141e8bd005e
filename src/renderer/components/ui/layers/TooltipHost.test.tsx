/*
 * Drives `TooltipHost` with pointer and key events under fake timers, so that its delay of 450 ms
 * can be tested to the millisecond. The tests cover when a tip appears, what suppresses it, and
 * which text wins when a truncated text sits in a control with a title.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TooltipHost } from './TooltipHost'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Calling this again for the same element continues the wait, because the host ignores a
 * `pointerover` on its current target: 449 ms and then 1 ms add up to 450.
 */
const hover = (element: Element, ms: number, init: PointerEventInit = { pointerType: 'mouse' }) => {
  fireEvent.pointerOver(element, init)
  act(() => {
    vi.advanceTimersByTime(ms)
  })
}
/**
 * Undefined while no tooltip is shown.
 */
const tip = () => screen.queryByRole('tooltip')?.textContent

test('a control with a title shows a tooltip after a short hover and keeps its accessible name', () => {
  const controls = (title: string) => (
    <>
      <button type="button" title={title} data-testid="icon" />
      <button type="button" title="Saves the page">
        Save
      </button>
      <TooltipHost />
    </>
  )
  const { rerender } = render(controls('Close'))
  const icon = screen.getByTestId('icon')
  const save = screen.getByText('Save')

  hover(icon, 449)
  expect(tip()).toBeUndefined()
  hover(icon, 1)
  expect(tip()).toBe('Close')
  // The host has moved the title to `data-tip`, and to `aria-label` as well because this button
  // has no text to name it.
  expect(icon).not.toHaveAttribute('title')
  expect(icon).toHaveAccessibleName('Close')

  hover(save, 300)
  expect(tip()).toBeUndefined()
  hover(save, 150)
  expect(tip()).toBe('Saves the page')
  expect(save).toHaveAccessibleName('Save')
  fireEvent.keyDown(save, { key: 'a' })
  expect(tip()).toBeUndefined()

  // The changed prop makes React write `title` again, and the host takes the new text from there.
  rerender(controls('Close all'))
  hover(icon, 450)
  expect(tip()).toBe('Close all')
  // Moves the host on to another target, so that the next hover over the icon starts a full delay.
  hover(save, 0)
  hover(icon, 300)
  // The title is emptied 300 ms into the wait, so no tip may appear when the 450 ms are over.
  rerender(controls(''))
  hover(icon, 150)
  expect(tip()).toBeUndefined()
  hover(save, 0)
  hover(icon, 450)
  expect(tip()).toBeUndefined()
})

test('there is no tooltip on touch, during a drag or for a removed element', () => {
  render(
    <>
      <button type="button" title="Close">
        x
      </button>
      <TooltipHost />
    </>,
  )
  const button = screen.getByText('x')
  hover(button, 1000, { pointerType: 'touch' })
  expect(tip()).toBeUndefined()
  hover(button, 1000, { pointerType: 'mouse', buttons: 1 })
  expect(tip()).toBeUndefined()
  // After a tap the browser sends mouse events although no mouse has moved.
  fireEvent.pointerDown(button, { pointerType: 'touch' })
  // The touch before it makes the host ignore `pointerover`, even from a mouse, until a mouse
  // moves or Tab is pressed.
  hover(button, 1000)
  expect(tip()).toBeUndefined()
  fireEvent.pointerMove(button, { pointerType: 'mouse' })
  act(() => {
    vi.advanceTimersByTime(450)
  })
  expect(tip()).toBe('Close')
  fireEvent.pointerOut(button)
  // The browser must not show a tooltip of its own either.
  expect(button).not.toHaveAttribute('title')
  fireEvent.pointerOver(button, { pointerType: 'mouse' })
  const parent = button.parentElement
  // Removed during the delay: the timer still fires, but finds the element disconnected.
  button.remove()
  act(() => {
    vi.advanceTimersByTime(450)
  })
  expect(tip()).toBeUndefined()
  // Put back so that React finds the node where it expects it when it unmounts the tree.
  parent?.prepend(button)
})

test('a truncated text gets a tooltip with all of its text, unless the tooltip of its control contains it', () => {
  // jsdom has no layout and reports widths of 0, so a `scrollWidth` of 5000 makes an element count
  // as truncated. The property is configurable so that it can be set again below.
  const cut = (element: HTMLElement | null, width = 5000) =>
    element && Object.defineProperty(element, 'scrollWidth', { value: width, configurable: true })
  const name = (text: string) => (
    <span ref={(element) => void cut(element)} style={{ textOverflow: 'ellipsis' }}>
      {text}
    </span>
  )
  render(
    <>
      <p>{name('Call the printer')}</p>
      <button type="button" title="Home / Groceries">
        {name('Groceries')}
      </button>
      <button type="button" title="">
        {name('Errands')}
      </button>
      <button type="button" title="Hide the steps">
        {name('Learn to sail')}
      </button>
      <TooltipHost />
    </>,
  )
  const texts = ['Call the printer', 'Groceries', 'Errands', 'Learn to sail'].map((text) =>
    screen.getByText(text),
  )
  const tips = texts.map((text) => {
    hover(text, 450)
    return tip()
  })
  // "Home / Groceries" contains the cut text and wins. An empty title gives way to the text, as
  // does "Hide the steps", which does not contain "Learn to sail".
  expect(tips).toEqual(['Call the printer', 'Home / Groceries', 'Errands', 'Learn to sail'])

  // With 0 against a client width of 0 the text fits again, and the tip has to go.
  cut(texts[0] ?? null, 0)
  hover(texts[0] ?? document.body, 450)
  expect(tip()).toBeUndefined()
})
