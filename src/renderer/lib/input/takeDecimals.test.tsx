/*
 * Checks typed and pasted decimals in a controlled input that keeps its text as it comes, with one
 * set of listeners for both locales.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { writeNumbersAs } from '../../../../test/renderer/locale'
import { takeDecimals } from './takeDecimals'

function Field() {
  const [text, setText] = useState('')
  return <input inputMode="decimal" value={text} onChange={({ target }) => setText(target.value)} />
}

takeDecimals()

// With "en-US" the comma stays because this field does not drop it: a point is only written where
// the comma has vanished.
test.each([
  ['de-DE', '12,5', '12.5'],
  ['en-US', '12,5', '12,5'],
])('in %s a typed %s is %s, and what is pasted keeps its worth', async (locale, typed, shown) => {
  writeNumbersAs(locale)
  const user = userEvent.setup()
  render(<Field />)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  await user.type(field, typed)
  expect(field).toHaveValue(shown)
  await user.clear(field)
  await user.paste('−1.234,50 €')
  expect(field).toHaveValue('-1234.50')
})
