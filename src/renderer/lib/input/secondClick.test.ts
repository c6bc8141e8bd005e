/*
 * Sends two quick clicks to one button, whose handler moves the focus away, and counts how many
 * arrive.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { dropSecondClicks } from './secondClick'

beforeAll(() => {
  const added = vi.spyOn(window, 'addEventListener')
  dropSecondClicks()
  const { calls } = added.mock
  // Later listeners go unrecorded from here on, so the cleanup removes just those added above.
  added.mockRestore()
  // Test files share one window.
  return () => calls.forEach(([type, listener, options]) => removeEventListener(type, listener, options))
})

test.each([
  ['drops the second click of a double click when the first one has opened something', undefined, 1],
  ['takes a second click after a key press', 'Enter', 2],
])('%s', (_, key, expected) => {
  const [button, field] = [document.createElement('button'), document.createElement('input')]
  document.body.append(button, field)
  let clicks = 0
  button.addEventListener('click', () => {
    clicks++
    field.focus()
  })
  const click = () => {
    // `detail` must not be 0, since such a click counts as made by keyboard and is let through.
    for (const type of ['pointerdown', 'pointerup', 'click'])
      button.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true, detail: 1 }))
  }
  click()
  // The key clears the remembered press, so the next click starts afresh.
  if (key) field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  click()
  expect(clicks).toBe(expected)
  button.remove()
  field.remove()
})
