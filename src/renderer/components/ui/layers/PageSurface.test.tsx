/*
 * Checks that `PageSurface` lets a popover notice clicks whose React handler stops them. The test
 * page holds a popover and a button that stops its clicks, both inside the element that is
 * registered as the surface.
 */
import { render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { PageSurface } from './PageSurface'
import { Popover, PopoverContent, PopoverTrigger } from './Popover'

function Page() {
  // Held in state rather than in a ref: the first render passes null, and setting the element
  // renders again, so that `PageSurface` registers it.
  const [page, setPage] = useState<HTMLDivElement | null>(null)
  return (
    <div ref={setPage}>
      <PageSurface page={page} />
      <Popover>
        <PopoverTrigger>Filter</PopoverTrigger>
        <PopoverContent>No conditions yet</PopoverContent>
      </Popover>
      <button type="button" onClick={(event) => event.stopPropagation()}>
        A cell
      </button>
    </div>
  )
}

test('a popover closes on a click outside, even if the event is stopped', async () => {
  const user = userEvent.setup()
  render(<Page />)
  await user.click(screen.getByRole('button', { name: 'Filter' }))
  await screen.findByText('No conditions yet')
  // The popover only listens for clicks outside after a timeout of 0 ms.
  await new Promise((resolve) => setTimeout(resolve))
  await user.click(screen.getByRole('button', { name: 'A cell' }))
  // Awaited because the panel may stay in the document for a moment while it closes.
  await waitFor(() => expect(screen.queryByText('No conditions yet')).toBeNull())
})
