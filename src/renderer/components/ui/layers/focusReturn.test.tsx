/*
 * Follows the keyboard focus through two layers: a popover opens, a choice in it opens a dialog,
 * and closing that dialog has to lead back to the popover's trigger.
 */
import { render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { Dialog, DialogContent, DialogTitle } from './Dialog'
import { Popover, PopoverContent, PopoverTrigger } from './Popover'

/** A choice that is made in a popover and has to be confirmed. */
function Choice() {
  const [picking, setPicking] = useState(false)
  const [asking, setAsking] = useState(false)
  // Both changes land in one update, so the dialog opens while the popover that held the focus is
  // closing.
  const pick = () => {
    setPicking(false)
    setAsking(true)
  }
  return (
    <>
      <Popover open={picking} onOpenChange={setPicking}>
        <PopoverTrigger>Status</PopoverTrigger>
        <PopoverContent>
          <button onClick={pick}>Done</button>
        </PopoverContent>
      </Popover>
      <Dialog open={asking} onOpenChange={setAsking}>
        <DialogContent aria-describedby={undefined}>
          <DialogTitle>Sure?</DialogTitle>
        </DialogContent>
      </Dialog>
    </>
  )
}

test('closing a dialog that was opened from a popover returns the focus to the trigger of the popover', async () => {
  const user = userEvent.setup()
  render(<Choice />)
  // Focused directly and then operated by keys, so that no click moves the focus along the way.
  screen.getByRole('button', { name: 'Status' }).focus()
  await user.keyboard('{Enter}')
  await waitFor(() => expect(screen.getByRole('button', { name: 'Done' })).toHaveFocus())
  await user.keyboard('{Enter}')
  await waitFor(() => expect(screen.getByRole('button', { name: 'Close' })).toHaveFocus())
  await user.keyboard('{Enter}')
  // The "Done" button that had the focus before the dialog is gone with its popover, so the focus
  // has to go one layer further back.
  await waitFor(() => expect(screen.getByRole('button', { name: 'Status' })).toHaveFocus())
})
