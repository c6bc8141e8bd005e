/*
 * Tests when `NameInput` saves: on unmount, on Enter, and for keys pressed before the field
 * existed. The field takes the focus when it mounts, so several tests type without clicking it
 * first.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { catchKeys } from '@/lib/input/earlyKeys'
import { NameInput } from './NameInput'

test.each([
  ['an edited name is saved', 'New name', ['New name']],
  ['nothing is saved for an unchanged name', '', []],
])('%s when the field unmounts', async (_, text, committed) => {
  const onCommit = vi.fn()
  const { unmount } = render(<NameInput name="Old" onCommit={onCommit} onCancel={vi.fn()} />)
  // The selection covers all of "Old", so the typed text replaces it.
  if (text)
    await userEvent.type(screen.getByRole('textbox'), text, {
      initialSelectionStart: 0,
      initialSelectionEnd: 3,
    })
  unmount()
  expect(onCommit.mock.calls.flat()).toEqual(committed)
})

test('a name begins with what was typed before its field was there, and an early Enter saves it', async () => {
  const onCommit = vi.fn()
  // `catchKeys` must run before the keys are fired, and the field is rendered last, so that it
  // finds them waiting when it mounts.
  const type = (...keys: string[]) => {
    catchKeys('name')
    for (const key of keys) fireEvent.keyDown(document.body, { key })
    return render(<NameInput name="New space" onCommit={onCommit} onCancel={vi.fn()} />)
  }
  const { unmount } = type('W', 'o')
  await userEvent.keyboard('rk')
  expect(screen.getByRole('textbox')).toHaveValue('Work')
  unmount()
  // The early Enter saves "Home" as the field mounts, with no further input.
  type('H', 'o', 'm', 'e', 'Enter')
  expect(onCommit.mock.calls).toEqual([['Work'], ['Home']])
})

test('a name that is too long is not saved', async () => {
  const onCommit = vi.fn()
  render(<NameInput name="Old" limit={3} onCommit={onCommit} onCancel={vi.fn()} />)
  // "Work" has four characters and the limit is three, so neither Enter nor blur saves it. The
  // text stays, and one Backspace makes it short enough.
  await userEvent.keyboard('Work{Enter}')
  fireEvent.blur(screen.getByRole('textbox'))
  expect(onCommit).not.toHaveBeenCalled()
  await userEvent.keyboard('{Backspace}{Enter}')
  expect(onCommit.mock.calls).toEqual([['Wor']])
})
