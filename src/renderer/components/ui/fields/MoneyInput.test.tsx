/*
 * Tests `MoneyInput` as a user meets it: typing, pasting, leaving, submitting and cancelling
 * inside a dialog. `setUp` renders an owner that stores each reported amount and passes it back,
 * so the field goes through the full round trip. Amounts are in minor units, so 1250 stands for
 * 12.50.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { Dialog, DialogContent, DialogTitle } from '@/components/ui/layers/Dialog'
import { USD, type Minor } from '@/lib/money'
import { MoneyInput } from './MoneyInput'

/**
 * The dialog is there to show whether Escape gets past the field. It is always open, so `closed`
 * only counts the requests to close it.
 */
function setUp(initial: Minor | null, live = false) {
  const written = vi.fn()
  const submitted = vi.fn()
  const closed = vi.fn()
  function Owner() {
    const [value, setValue] = useState(initial)
    return (
      <Dialog open onOpenChange={closed}>
        <DialogContent aria-describedby={undefined}>
          <DialogTitle>Limits</DialogTitle>
          <MoneyInput
            aria-label="Limit"
            currency={USD}
            live={live}
            value={value}
            onSubmit={submitted}
            onChange={(amount) => {
              written(amount)
              setValue(amount)
            }}
          />
        </DialogContent>
      </Dialog>
    )
  }
  const { unmount } = render(<Owner />)
  const field = screen.getByRole<HTMLInputElement>('textbox', { name: 'Limit' })
  return { user: userEvent.setup(), field, written, submitted, closed, unmount }
}

test('the caret stays beside its digit when commas are added or removed', async () => {
  const { user, field, written } = setUp(null)
  await user.type(field, '1234')
  expect([field.value, field.selectionStart]).toEqual(['1,234', 5])
  // The caret starts behind the 1. The new 5 moves the comma, and the caret must end behind the 5,
  // at position 2. The refused "x" below must leave it there.
  await user.type(field, '5', { initialSelectionStart: 1, initialSelectionEnd: 1 })
  expect([field.value, field.selectionStart]).toEqual(['15,234', 2])
  await user.type(field, 'x', { initialSelectionStart: 2, initialSelectionEnd: 2 })
  expect([field.value, field.selectionStart]).toEqual(['15,234', 2])
  // Without `live`, nothing is reported until the field is left.
  expect(written).not.toHaveBeenCalled()
  await user.tab()
  expect(written.mock.calls).toEqual([[1523400]])
})

test('a pasted price is read as a number, and Enter submits it', async () => {
  const { user, field, submitted } = setUp(500)
  await user.clear(field)
  // The symbol and the comma are dropped, so 1,234.5 is read as 123450. After Enter, the field
  // shows the stored amount with both decimals.
  await user.paste('€1,234.5')
  await user.keyboard('{Enter}')
  expect(submitted.mock.calls).toEqual([[123450]])
  expect(field).toHaveValue('1,234.50')
})

test('Escape restores the amount and does not close the dialog around the field', async () => {
  const { user, field, written, closed } = setUp(1250)
  await user.type(field, '9')
  await user.keyboard('{Escape}')
  expect(field).toHaveValue('12.50')
  expect(field).not.toHaveFocus()
  // The first Escape belongs to the field: it discards the text, reports nothing and leaves the
  // dialog open. Only the second one, with the focus elsewhere, reaches the dialog.
  expect([written, closed].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
  await user.keyboard('{Escape}')
  expect(closed).toHaveBeenCalled()
})

test('a typed amount is saved when the field unmounts', async () => {
  const { user, field, written, unmount } = setUp(100)
  // An amount of 100 shows as "1", so typing 2 makes "12", which is 1200.
  await user.type(field, '2')
  unmount()
  expect(written.mock.calls).toEqual([[1200]])
})

test('a live field reports every keystroke and keeps the typed text', async () => {
  const { user, field, written } = setUp(null, true)
  await user.type(field, '12.')
  expect(field).toHaveValue('12.')
  await user.clear(field)
  // The keys 1 and 2 report 100 and 1200. The point leaves the amount at 1200, so it is not
  // reported again, and clearing the field reports null.
  expect(written.mock.calls.flat()).toEqual([100, 1200, null])
})
