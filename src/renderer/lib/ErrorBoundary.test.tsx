/*
 * Checks that the boundary shows its fallback when a child throws, and when it tries the child
 * again. `Part` throws as long as `broken` is set, so each test breaks or repairs it between
 * renders.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { NameInput } from '@/components/ui/fields/NameInput'
import { ErrorBoundary } from './ErrorBoundary'

const commit = vi.fn()
/**
 * Read while `Part` renders, so a change has no effect until the next render.
 */
let broken = false

function Part() {
  if (broken) throw new Error('Broken')
  return <NameInput name="Old" onCommit={commit} onCancel={() => undefined} />
}

const partWith = (resetKey: string) => (
  <ErrorBoundary resetKey={resetKey} fallback={(retry) => <button onClick={retry}>Try again</button>}>
    <Part />
  </ErrorBoundary>
)

beforeEach(() => {
  broken = false
  // Keeps the expected errors out of the test output and lets a test check that they were logged.
  vi.spyOn(console, 'error').mockReturnValue()
})

test('saves what was typed in the broken part, and logs the error', async () => {
  const { rerender } = render(partWith('a'))
  await userEvent.type(screen.getByRole('textbox'), 'er')
  broken = true
  rerender(partWith('a'))
  expect(screen.queryByRole('textbox')).toBeNull()
  // Nobody pressed Enter: the field commits "Old" plus "er" when the fallback replaces it.
  expect(commit).toHaveBeenCalledWith('Older')
  expect(console.error).toHaveBeenCalled()
})

test('renders the part again on request, and with another key', async () => {
  broken = true
  const { rerender } = render(partWith('a'))
  const retry = () => userEvent.click(screen.getByRole('button', { name: 'Try again' }))
  await retry()
  // The new key renders the part again, but it is still broken and fails under "b".
  rerender(partWith('b'))
  expect(screen.queryByRole('textbox')).toBeNull()
  broken = false
  // The part is repaired, but the key is still "b", so the fallback stays. The change to "a" below
  // brings the part back.
  rerender(partWith('b'))
  expect(screen.queryByRole('textbox')).toBeNull()
  rerender(partWith('a'))
  expect(screen.getByRole('textbox')).toBeVisible()

  broken = true
  rerender(partWith('a'))
  broken = false
  await retry()
  expect(screen.getByRole('textbox')).toBeVisible()
})
