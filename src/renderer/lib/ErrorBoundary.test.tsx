import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { beforeEach, expect, test, vi } from 'vitest'
import { NameInput } from '@/components/ui/fields/NameInput'
import { ErrorBoundary } from './ErrorBoundary'

const commit = vi.fn()
let broken = false

function Part() {
  if (broken) throw new Error('Broken')
  return <NameInput name="Old" onCommit={commit} onCancel={() => undefined} />
}

const partAt = (place: string) => (
  <ErrorBoundary place={place} fallback={(retry) => <button onClick={retry}>Try again</button>}>
    <Part />
  </ErrorBoundary>
)

beforeEach(() => {
  broken = false
  vi.spyOn(console, 'error').mockReturnValue()
})

test('saves what was typed in the broken part, and logs the error', async () => {
  const { rerender } = render(partAt('a'))
  await userEvent.type(screen.getByRole('textbox'), 'er')
  broken = true
  rerender(partAt('a'))
  expect(screen.queryByRole('textbox')).toBeNull()
  expect(commit).toHaveBeenCalledWith('Older')
  expect(console.error).toHaveBeenCalled()
})

test('renders the part again on request, and at another place', async () => {
  broken = true
  const { rerender } = render(partAt('a'))
  const retry = () => userEvent.click(screen.getByRole('button', { name: 'Try again' }))
  await retry()
  rerender(partAt('b'))
  expect(screen.queryByRole('textbox')).toBeNull()
  broken = false
  rerender(partAt('b'))
  expect(screen.queryByRole('textbox')).toBeNull()
  rerender(partAt('a'))
  expect(screen.getByRole('textbox')).toBeVisible()

  broken = true
  rerender(partAt('a'))
  broken = false
  await retry()
  expect(screen.getByRole('textbox')).toBeVisible()
})
