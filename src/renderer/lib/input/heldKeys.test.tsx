/*
 * Fires key events at real elements and checks whether a held Enter or Space still reaches the one
 * that has the focus by then. A single set of window listeners serves all tests here, so the key
 * that one test leaves pressed is still remembered when the next one starts.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { Copy } from 'lucide-react'
import { beforeAll, expect, test, vi } from 'vitest'
import { ActionsButton } from '@/components/ui/layers/menu'
import { dropHeldKeys } from './heldKeys'

// Test files share one window, so the listener is removed afterwards.
beforeAll(() => dropHeldKeys())

test.each(['Enter', ' '])(
  'the key %j chooses nothing in the menu that it has opened until it is pressed again',
  async (key) => {
    const onSelect = vi.fn()
    render(<ActionsButton items={[{ id: 'copy', label: 'Copy', icon: Copy, onSelect }]} />)
    const button = screen.getByRole('button')
    button.focus()
    fireEvent.keyDown(button, { key })
    const item = await screen.findByRole('menuitem')
    item.focus()
    // The remembered press belongs to the button, so this repeat on another element is stopped in
    // the capture phase, before the menu item can handle it.
    fireEvent.keyDown(item, { key, repeat: true })
    expect(onSelect).not.toHaveBeenCalled()
    // Without `repeat` this counts as a new press, even though no keyup came in between.
    fireEvent.keyDown(item, { key })
    expect(onSelect).toHaveBeenCalledOnce()
  },
)

test.each([
  ['leaves the name field of a new row alone', 'button', 0],
  ['goes on in the next line of a text', 'textarea', 1],
])('an Enter key that is held down %s', (_, first, expected) => {
  const [from, to] = [document.createElement(first), document.createElement('textarea')]
  document.body.append(from, to)
  const onKeyDown = vi.fn()
  to.addEventListener('keydown', onKeyDown)
  fireEvent.keyDown(from, { key: 'Enter' })
  fireEvent.keyDown(to, { key: 'Enter', repeat: true })
  expect(onKeyDown).toHaveBeenCalledTimes(expected)
  from.remove()
  to.remove()
})

// WebKit marks these presses as repeated.
test.each([
  ['with an input method', (field: Element, key: string) => fireEvent.keyUp(field, { key })],
  ['after a file dialog, in which the last one was released', () => fireEvent.blur(window)],
])('no Enter or Space key is lost %s', (_, release) => {
  const fields = [document.createElement('input'), document.createElement('input')]
  document.body.append(...fields)
  for (const key of [' ', 'Enter']) {
    for (const field of fields) {
      // `fireEvent` returns false once a listener has called `preventDefault`, so true means that
      // the key got through.
      expect(fireEvent.keyDown(field, { key, repeat: true })).toBe(true)
      // Without this release, the repeated press on the second input would count as the first one
      // still held down, and be dropped.
      release(field, key)
    }
  }
  for (const field of fields) field.remove()
})
