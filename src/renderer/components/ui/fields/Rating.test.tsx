/*
 * Tests `Rating` in both forms: as radio buttons that report changes, and as a single labelled
 * image when no `onChange` is given. The owner stores each reported value, so every key starts
 * from the previous result.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { Rating } from './Rating'

it('a click or an arrow key sets the rating, and a click on the current star clears it', async () => {
  const user = userEvent.setup()
  const [given, outside] = [vi.fn(), vi.fn()]
  function Rated() {
    const [value, setValue] = useState<number | null>(null)
    const change = (next: number | null) => {
      given(next)
      setValue(next)
    }
    return (
      <div onClick={outside}>
        <Rating value={value} onChange={change} />
      </div>
    )
  }
  render(<Rated />)
  await user.click(screen.getByRole('radio', { name: '3 stars' }))
  // From 3, the arrows give 4 and 5; the third one to the right reports nothing, and the left one
  // returns to 4.
  await user.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}{ArrowLeft}')
  // The current star, here the fourth, carries this name, and clicking it reports null. From
  // there, the left arrow gives 1.
  await user.click(screen.getByRole('radio', { name: 'Clear the rating' }))
  await user.keyboard('{ArrowLeft}')
  expect(given.mock.calls.flat()).toEqual([3, 4, 5, 4, null, 1])
  // Clicks on the stars must not reach the element around them.
  expect(outside).not.toHaveBeenCalled()
})

it.each([
  [null, 'Not rated'],
  [4, '4 out of 5'],
])('a read-only rating of %s is called "%s"', (value, name) => {
  render(<Rating value={value} />)
  expect(screen.getByRole('img', { name })).toBeInTheDocument()
  expect(screen.queryByRole('radio')).toBeNull()
})
