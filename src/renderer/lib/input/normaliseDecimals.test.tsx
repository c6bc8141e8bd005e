/*
 * Types and pastes into controlled React inputs while the window listeners rewrite separators, and
 * checks the text that is left. `Field` keeps whatever it gets, while `Amount` passes it through
 * `sanitiseAmount`, whose limit of two decimals is what the correction of grouped digits builds
 * on.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { beforeAll, expect, test, vi } from 'vitest'
import { writeNumbersAs } from '../../../../test/renderer/locale'
import { sanitiseAmount } from '../money'
import { normaliseDecimals } from './normaliseDecimals'

function Field() {
  const [text, setText] = useState('')
  return <input inputMode="decimal" value={text} onChange={({ target }) => setText(target.value)} />
}

beforeAll(() => {
  const added = vi.spyOn(globalThis, 'addEventListener')
  normaliseDecimals()
  // The spy goes on recording after this, so a copy keeps listeners that are added later out of
  // the removal.
  const listeners = [...added.mock.calls]
  // The test files share one window, and other tests must not get these listeners: unlike in a browser, React does not
  // notice the text that they write.
  return () => listeners.forEach((listener) => removeEventListener(...listener))
})

test.each([
  ['de-DE', '12,5', '12.5'],
  ['en-US', '12,5', '12,5'],
])('in %s a typed %s becomes %s, and a pasted amount keeps its value', async (locale, typed, shown) => {
  writeNumbersAs(locale)
  const user = userEvent.setup()
  render(<Field />)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  await user.type(field, typed)
  expect(field).toHaveValue(shown)
  await user.clear(field)
  // The minus is not a plain hyphen, and both locales must read the point as grouping and the
  // comma as decimal.
  await user.paste('−1.234,50 €')
  expect(field).toHaveValue('-1234.50')
})

function Amount() {
  const [text, setText] = useState('')
  return (
    <input
      inputMode="decimal"
      value={text}
      onChange={({ target }) => setText(sanitiseAmount(target.value, text))}
    />
  )
}

// In "1.234,50" the field shows "1.23" when the 4 arrives. The remembered keys "1.234" then end in
// a point and three digits, so the field becomes "1234", and the comma turns it into "1234.".
test.each([
  ['de-DE', '1.234,50', '1234.50'],
  ['de-DE', '1.234.567,5', '1234567.5'],
  ['de-DE', '1.234', '1234'],
  ['de-DE', '1.235{Backspace}4', '1234'],
  ['de-DE', '12,505', '12.50'],
  ['de-DE', '12,5{Backspace}505', '12.50'],
  ['de-DE', '12.50', '12.50'],
  ['en-US', '1,234.505', '1234.50'],
  ['en-US', '12,50', '12.50'],
  ['en-US', '12,345,678', '12345678'],
  ['en-US', '0,125', '0.12'],
])('in %s the typed amount %s becomes %s', async (locale, typed, shown) => {
  writeNumbersAs(locale)
  render(<Amount />)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  await userEvent.type(field, typed)
  expect(field).toHaveValue(shown)
})
