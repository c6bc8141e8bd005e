/*
 * Checks what Escape does in a `LiveInput` inside a dialog, with and without the numeric input
 * mode. A small owner component feeds each written text back as the value, as the input needs to
 * show it.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { Dialog, DialogContent } from '@/components/ui/layers/Dialog'
import { LiveInput } from './LiveInput'

// Typing 3 after "12" gives "123". In numeric mode Escape restores "12" and the dialog gets no
// close request; otherwise the text stays and the dialog is asked to close once.
test.each([
  { inputMode: 'numeric', value: '12', closed: 0 },
  { inputMode: undefined, value: '123', closed: 1 },
] as const)(
  'with the input mode $inputMode, Escape leaves $value in the field',
  async ({ inputMode, value, closed }) => {
    const user = userEvent.setup()
    const [onClose, onWrite] = [vi.fn(), vi.fn()]
    function Field() {
      const [text, setText] = useState('12')
      const write = (next: string, undoGroup: object) => {
        // Records only the undo group, because the text is checked through the field.
        onWrite(undoGroup)
        setText(next)
      }
      return <LiveInput inputMode={inputMode} aria-label="Target" value={text} onWrite={write} />
    }
    render(
      <Dialog open onOpenChange={onClose}>
        <DialogContent>
          <Field />
        </DialogContent>
      </Dialog>,
    )
    await user.type(screen.getByRole('textbox'), '3{Escape}')
    expect(screen.getByRole('textbox')).toHaveValue(value)
    expect(onClose).toHaveBeenCalledTimes(closed)
    // All changes come with the same object, so that they are undone together.
    expect(new Set(onWrite.mock.calls.flat()).size).toBe(1)
  },
)
