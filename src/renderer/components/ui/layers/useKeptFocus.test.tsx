import { render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { Dialog, DialogContent, DialogTitle } from './Dialog'
import { useKeptFocus } from './useKeptFocus'

/** Rows whose buttons take them away, and a button that can be used once. */
function Screen() {
  useKeptFocus()
  const [rows, setRows] = useState(['One', 'Two', 'Three'])
  const [sent, setSent] = useState(false)
  const [left, setLeft] = useState(false)
  const remove = (row: string) => setRows(rows.filter((other) => other !== row))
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

it.each([
  ['a key', 'Delete Two', 'Name of Three'],
  ['a key of its own', 'Delete Two', 'Name of Three'],
  ['a key', 'Send', 'Code'],
  ['the pointer', 'Delete Two', 'Rows'],
  ['the pointer', 'Send', 'Code form'],
  ['a key', 'Leave', 'Page'],
])('moves on from a button that %s has used up: %s', async (by, name, next) => {
  const user = userEvent.setup()
  render(<Screen />)
  const button = screen.getByRole('button', { name })
  if (by === 'the pointer') await user.click(button)
  else {
    button.focus()
    await user.keyboard(by === 'a key' ? '{Enter}' : '{Delete}')
  }
  await waitFor(() => expect(focused()).toBe(next))
})

it('does so in a dialog, which would take the focus to its beginning', async () => {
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
  await waitFor(() => expect(focused()).toBe('Name of Three'))
})

it('leaves the focus where the user has put it meanwhile, also if that is nowhere', async () => {
  const user = userEvent.setup()
  const { rerender } = render(<Screen />)
  await user.click(screen.getByRole('button', { name: 'Send' }))
  await user.click(document.body)
  rerender(<Screen key="new" />)
  await new Promise((resolve) => setTimeout(resolve, 150))
  expect(document.body).toHaveFocus()
})

it('moves on to the page from a text that goes beside it', async () => {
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
  render(<Window />)
  await user.keyboard('{Control>}z{/Control}')
  await waitFor(() => expect(focused()).toBe('Page'))
})
