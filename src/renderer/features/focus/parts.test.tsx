/*
 * Tests the card for a new session through what a user reads and types. A small wrapper holds the
 * plan and merges each reported change into it, so the card gets its own edits back and the
 * summary can follow them.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, it, test } from 'vitest'
import type { FocusPlan } from './model'
import { NewSessionCard } from './parts'

const plan: FocusPlan = { focusMinutes: 25, breakMinutes: 5, cycles: 4, mode: 'timer' }

function Card({ first }: { first: Partial<FocusPlan> }) {
  const [now, setNow] = useState({ ...plan, ...first })
  return <NewSessionCard plan={now} onChange={(change) => setNow({ ...now, ...change })} />
}
const field = (name: string) => screen.getByRole('textbox', { name })
/**
 * Both forms of the summary contain the dash, so this finds the line in either mode.
 */
const summary = () => screen.getByText(/—/)

// The break after the last block is left out: 4 × 25 + 3 × 5 = 115 minutes. The stored text is
// limited to 12 cycles, which gives 12 × 25 + 11 × 5 = 355 minutes.
it.each([
  [{}, '1h 55m in total — 4 blocks of 25m, 5m between'],
  [{ breakMinutes: 0, cycles: 3 }, '1h 15m in total — 3 blocks of 25m'],
  [{ focusMinutes: 50, breakMinutes: 10, cycles: 1 }, '50m in total — 1 block of 50m'],
  [{ mode: 'stopwatch' }, 'No end — it runs until you stop it, with 5m breaks when you take one'],
  [{ mode: 'stopwatch', breakMinutes: 0 }, 'No end — it runs until you stop it, with no breaks'],
  // An earlier version may have stored a text in the state of the tab.
  [{ cycles: '99999999999' as unknown as number }, '5h 55m in total — 12 blocks of 25m, 5m between'],
] as const)('summarizes a plan with %j: %s', (first, text) => {
  render(<Card first={first} />)
  expect(summary()).toHaveTextContent(text)
})

test('a number field shows what is typed, but its value stays within the limits', async () => {
  const user = userEvent.setup()
  render(<Card first={{}} />)
  const focus = field('Focus in min')
  await user.clear(focus)
  expect(focus).toHaveValue('')
  await user.type(focus, '9x99')
  expect(focus).toHaveValue('999')
  // The field still shows 999, while the plan already has the limit of 180 minutes.
  expect(summary()).toHaveTextContent('4 blocks of 3h')
  await user.keyboard('{Enter}')
  expect(focus).toHaveValue('180')
  expect(focus).not.toHaveFocus()
  expect(screen.getByRole('button', { name: 'Increase Focus' })).toBeDisabled()

  // Five steps bring the break from 5 to 0, and the sixth must stay there.
  await user.type(field('Break in min'), '{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}')
  expect(screen.getByText('No breaks')).toBeVisible()
})
