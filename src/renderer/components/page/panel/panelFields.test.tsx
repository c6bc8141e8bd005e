/*
 * Checks that GrowingText fits its height again once fonts load, and that Shift+Enter adds a line
 * only when it is multiline.
 */
import { act, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { GrowingText } from './panelFields'

test('a text area adjusts its height when its font has loaded', () => {
  const height = vi.spyOn(HTMLElement.prototype, 'scrollHeight', 'get').mockReturnValue(25)
  render(<GrowingText aria-label="Name" value="Call the printer" onChange={vi.fn()} onCommit={vi.fn()} />)
  const field = screen.getByRole('textbox')
  // Only the difference is compared, so whatever else counts towards the height cancels out: 25 to
  // 50 makes 25 more.
  const before = parseInt(field.style.height)
  height.mockReturnValue(50)
  act(() => void document.fonts.dispatchEvent(new Event('loadingdone')))
  expect(parseInt(field.style.height)).toBe(before + 25)
})

test.each([
  ['does nothing in a title', false, 'Call'],
  ['starts a new line in a note', true, 'Call\n'],
])('Shift+Enter %s', async (_, lines, text) => {
  const onChange = vi.fn()
  render(
    <GrowingText aria-label="Text" value="Call" multiline={lines} onChange={onChange} onCommit={vi.fn()} />,
  )
  await userEvent.click(screen.getByRole('textbox'))
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}')
  // A title may report no change at all, in which case there is no last call and the unchanged
  // text is used.
  expect(onChange.mock.lastCall?.[0] ?? 'Call').toBe(text)
  expect(screen.getByRole('textbox')).toHaveFocus()
})
