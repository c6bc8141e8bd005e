import { fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { catchKeys } from '@/lib/input/earlyKeys'
import { NameInput } from './NameInput'

test.each([
  ['typed', 'New name', ['New name']],
  ['untouched', '', []],
])('a name that is %s when its page goes', async (_, text, committed) => {
  const onCommit = vi.fn()
  const { unmount } = render(<NameInput name="Old" onCommit={onCommit} onCancel={vi.fn()} />)
  if (text)
    await userEvent.type(screen.getByRole('textbox'), text, {
      initialSelectionStart: 0,
      initialSelectionEnd: 3,
    })
  unmount()
  expect(onCommit.mock.calls.flat()).toEqual(committed)
})

test('a name goes on with what was typed before its field was there, and ends with an early Enter', async () => {
  const onCommit = vi.fn()
  const type = (...keys: string[]) => {
    catchKeys('name')
    for (const key of keys) fireEvent.keyDown(document.body, { key })
    return render(<NameInput name="New space" onCommit={onCommit} onCancel={vi.fn()} />)
  }
  const { unmount } = type('W', 'o')
  await userEvent.keyboard('rk')
  expect(screen.getByRole('textbox')).toHaveValue('Work')
  unmount()
  type('H', 'o', 'm', 'e', 'Enter')
  expect(onCommit.mock.calls).toEqual([['Work'], ['Home']])
})

test('a name that is too long stays in its field', async () => {
  const onCommit = vi.fn()
  render(<NameInput name="Old" limit={3} onCommit={onCommit} onCancel={vi.fn()} />)
  await userEvent.keyboard('Work{Enter}')
  fireEvent.blur(screen.getByRole('textbox'))
  expect(onCommit).not.toHaveBeenCalled()
  await userEvent.keyboard('{Backspace}{Enter}')
  expect(onCommit.mock.calls).toEqual([['Wor']])
})
