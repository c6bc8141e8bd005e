/*
 * Types past the limit of a field and back again, and follows the alert that `LimitHost` shows for
 * it.
 */
import { render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { LimitHost } from './LimitHost'

test('a field reports that its text is too long until it is shortened', async () => {
  const user = userEvent.setup()
  render(
    <>
      <input data-limit={3} />
      <LimitHost />
    </>,
  )
  const field = screen.getByRole('textbox')
  // The emoji counts as one character although its `length` is 2, so this text is exactly at the
  // limit of 3.
  await user.type(field, 'ab😀')
  expect(screen.queryByRole('alert')).toBeNull()
  await user.type(field, 'c')
  expect(screen.getByRole('alert')).toHaveTextContent('at most 3 characters')
  expect(field).toBeInvalid()
  await user.type(field, '{Backspace}')
  // A watched field is checked again in the next animation frame, so the alert goes a little later
  // than the key press.
  await waitFor(() => expect(screen.queryByRole('alert')).toBeNull())
  expect(field).toBeValid()
})
