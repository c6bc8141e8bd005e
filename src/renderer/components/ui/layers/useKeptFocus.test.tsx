/*
 * Checks where the focus goes after the focused control is removed or disabled. `Screen` offers a
 * control for each case, and `focused` names the element that has the focus. The hook moves the
 * focus only after its delays, so the tests wait for the result instead of reading it at once.
 */
import { render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { Dialog, DialogContent, DialogTitle } from './Dialog'
import { useKeptFocus } from './useKeptFocus'

/** Rows with delete buttons, and a button that is disabled after its first use. */
function Screen() {
  useKeptFocus()
  const [rows, setRows] = useState(['One', 'Two', 'Three'])
  const [sent, setSent] = useState(false)
  const [left, setLeft] = useState(false)
  // The rows are keyed by name, so removing "Two" removes its own button from the DOM rather than
  // reusing it for "Three".
  const remove = (row: string) => setRows(rows.filter((other) => other !== row))
  // React keeps the `main` element and removes only its content, so no control is left and the
  // page itself has to take the focus.
  if (left) return <main aria-label="Page" />
  return (
    <main aria-label="Page">
      <ul aria-label="Rows">
        {rows.map((row) => (
          <li key={row}>
            <input aria-label={`Name of ${row}`} />
            <button onClick={() => remove(row)} onKeyDown={({ key }) => key === 'Delete' && remove(row)}>
              Delete {row}
            </button>
          </li>
        ))}
      </ul>
      <form aria-label="Code form">
        <input aria-label="Code" />
        <button type="button" disabled={sent} onClick={() => setSent(true)}>
          Send
        </button>
      </form>
      <button onClick={() => setLeft(true)}>Leave</button>
    </main>
  )
}

const focused = () =>
  document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent

// With keys, "Delete Two" was in row 1 of the list. "Three" is in that place afterwards, and its
// first control is the name field. After a click the removed row cannot take the focus, so the
// list around it does.
it.each([
  ['Enter', 'Delete Two', 'Name of Three'],
  ['the Delete key', 'Delete Two', 'Name of Three'],
  ['Enter', 'Send', 'Code'],
  ['a click', 'Delete Two', 'Rows'],
  ['a click', 'Send', 'Code form'],
  ['Enter', 'Leave', 'Page'],
])('after %s on "%s" the focus moves to "%s"', async (by, name, next) => {
  const user = userEvent.setup()
  render(<Screen />)
  const button = screen.getByRole('button', { name })
  if (by === 'a click') await user.click(button)
  else {
    button.focus()
    await user.keyboard(by === 'Enter' ? '{Enter}' : '{Delete}')
  }
  await waitFor(() => expect(focused()).toBe(next))
})

it('inside a dialog the focus moves to the next control, not to the dialog itself', async () => {
  const user = userEvent.setup()
  render(
    <Dialog open>
      <DialogContent aria-describedby={undefined}>
        <DialogTitle>Lists</DialogTitle>
        <Screen />
      </DialogContent>
    </Dialog>,
  )
  screen.getByRole('button', { name: 'Delete Two' }).focus()
  await user.keyboard('{Enter}')
  // Radix may focus the dialog itself in the meantime, which the hook still counts as lost focus.
  await waitFor(() => expect(focused()).toBe('Name of Three'))
})

it('the focus does not move on after a click on an empty area', async () => {
  const user = userEvent.setup()
  const { rerender } = render(<Screen />)
  await user.click(screen.getByRole('button', { name: 'Send' }))
  // The pointer press cancels the pending move, and the new key below then replaces the whole
  // screen.
  await user.click(document.body)
  rerender(<Screen key="new" />)
  // Nothing signals that a move did not happen, so this waits for the hook's 50 ms and 100 ms
  // added up.
  await new Promise((resolve) => setTimeout(resolve, 150))
  expect(document.body).toHaveFocus()
})

it('the focus moves to the page when the focused text field beside it is removed', async () => {
  const user = userEvent.setup()
  function Window() {
    useKeptFocus()
    const [open, setOpen] = useState(true)
    return (
      <div aria-label="Window">
        <main aria-label="Page" />
        <aside>{open && <input autoFocus aria-label="Name" onKeyDown={() => setOpen(false)} />}</aside>
      </div>
    )
  }
  // Without its field the `aside` is empty, and the elements around it contain the page, so none
  // of them qualifies as a region and `main` is the fallback.
  render(<Window />)
  await user.keyboard('{Control>}z{/Control}')
  await waitFor(() => expect(focused()).toBe('Page'))
})
