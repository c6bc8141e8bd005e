/*
 * Drives the avatar chooser by keyboard alone, through a small parent that holds the choice.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { AvatarChooser } from './UserAvatar'

/**
 * The chooser has no state of its own, so the checked button moves only if a parent passes the new
 * value back.
 */
function Choice() {
  const [avatar, setAvatar] = useState<string | null>(null)
  return <AvatarChooser value={avatar} initial="N" onChange={setAvatar} />
}

test('the arrow keys choose an avatar and wrap around, and Tab stops once at the group', async () => {
  const user = userEvent.setup()
  render(<Choice />)
  const last = screen.getAllByRole('radio').at(-1)
  await user.tab()
  expect(screen.getByRole('radio', { name: 'Your initial' })).toHaveFocus()
  // A step left from index 0 wraps to the last button.
  await user.keyboard('{ArrowLeft}')
  expect(last).toHaveFocus()
  expect(last).toBeChecked()
  await user.keyboard('{ArrowDown}')
  expect(screen.getByRole('radio', { name: 'Your initial' })).toBeChecked()
  await user.tab()
  expect(document.body).toHaveFocus()
})
