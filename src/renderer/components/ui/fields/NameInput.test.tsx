import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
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
