/*
 * Tests the fields that choose from a list, together with the hour list, the reset button and the
 * confirmation dialog built for the settings and layers. They are driven by clicks and keys as a
 * user would, and checked by what is shown, what is focused and what the mocked handlers received.
 * The values are mostly fixed props, so a reported change does not alter the field unless the test
 * renders it again.
 */
import { act, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { updateSettings } from '@/lib/settings/appSettings'
import { ChoiceField } from './ChoiceField'
import { DateField } from './DateField'
import { ConfirmDialog } from '@/components/ui/layers/Dialog'
import { SelectField } from './SelectField'
import { HourSelect, ResetSettingsButton } from '@/components/ui/settings/settingsForm'

const TAGS = [
  { id: 'work', label: 'Work', color: 'red' },
  { id: 'home', label: 'Home', color: 'blue' },
]

test('choices are toggled in the open list, and a deleted one is still shown', async () => {
  const user = userEvent.setup()
  const onChange = vi.fn()
  const field = (value: string[]) => (
    <ChoiceField
      multi
      aria-label="Tags"
      value={value}
      options={TAGS}
      onChange={onChange}
      onClear={() => void onChange([])}
    />
  )
  const { rerender } = render(field(['old', 'work']))
  const trigger = screen.getByRole('button', { name: /^Tags,/ })
  // No option has the id "old", so the id itself is shown, while "work" appears by its label.
  expect(trigger).toHaveTextContent('Tags, oldWork')
  await user.click(trigger)
  await user.click(screen.getByRole('button', { name: 'Home' }))
  expect(onChange).toHaveBeenLastCalledWith(['old', 'work', 'home'])
  await user.click(screen.getByRole('button', { name: 'Work' }))
  // The value prop is still old and work, because the mock stores nothing. Removing work therefore
  // leaves only old, without the home of the previous click.
  expect(onChange).toHaveBeenLastCalledWith(['old'])
  expect(screen.getByRole('button', { name: 'Clear' })).toBeEnabled()
  rerender(field([]))
  expect(screen.getByRole('button', { name: 'Clear' })).toBeDisabled()
  expect(trigger).toHaveTextContent('Empty')
})

test('a searched list keeps the headings of its matches, and is reset when it opens again', async () => {
  const user = userEvent.setup()
  const onChange = vi.fn()
  const options = ['Berlin', 'Bern', 'Lisbon', 'Aberdeen'].map((label, index) => ({
    id: index,
    label,
    heading: label === 'Lisbon' ? undefined : 'Fixed',
  }))
  render(<SelectField searchable options={options} value={null} onChange={onChange} />)
  const trigger = screen.getByRole('button', { name: 'Select…' })
  await user.click(trigger)
  // Lisbon has no heading and separates Aberdeen from the first two cities, so the heading appears
  // twice.
  expect(screen.getAllByText('Fixed')).toHaveLength(2)
  await user.keyboard(' BER ')
  // The search is trimmed and ignores case. It also matches Aberdeen, which now directly follows
  // Bern, so one heading is enough.
  expect(screen.getAllByText('Fixed')).toHaveLength(1)
  expect(screen.queryByRole('button', { name: 'Lisbon' })).toBeNull()
  await user.keyboard('x')
  expect(screen.getByText('Nothing matches.')).toBeInTheDocument()
  // Removing the x brings the three matches back. The first arrow reaches Berlin and the second
  // Bern, whose id is 1.
  await user.keyboard('{Backspace}{ArrowDown}{ArrowDown}{Enter}')
  expect(onChange).toHaveBeenCalledExactlyOnceWith(1)
  await user.click(trigger)
  expect(screen.getByRole('textbox')).toHaveValue('')
  expect(screen.getByRole('button', { name: 'Lisbon' })).toBeInTheDocument()
})

// Covers typing with and without a search field. The repeated h passes Home and lands on Habits,
// the second option with that letter, and the space in "last p" has to count as text instead of
// pressing the focused option.
test.each([
  { case: 'by its first letters', keys: 'home', searchable: false, id: 'Home' },
  { case: 'by a word in its label', keys: 'last p', searchable: false, id: 'The last page' },
  { case: 'by a repeated letter', keys: 'hh', searchable: false, id: 'Habits' },
  { case: 'in a search field', keys: 'page', searchable: true, id: 'The last page' },
  {
    case: 'in a search, also from the list',
    keys: 'ho{ArrowDown}m',
    searchable: true,
    id: 'Home',
  },
])('typing finds an option and Enter chooses it: $case', async ({ keys, searchable, id }) => {
  const user = userEvent.setup()
  const onChange = vi.fn()
  const options = ['The last page', 'Home', 'Habits'].map((label) => ({ id: label, label }))
  render(<SelectField searchable={searchable} options={options} value="The last page" onChange={onChange} />)
  await user.click(screen.getByRole('button'))
  await user.keyboard(`${keys}{Enter}`)
  expect(onChange).toHaveBeenCalledExactlyOnceWith(id)
})

test('a date field follows the date format of the settings at once', () => {
  render(<DateField value="2026-03-09" onChange={() => undefined} />)
  // The settings change outside of a React event, so act applies the new render before the next
  // line reads the button.
  act(() => updateSettings({ dateFormat: 'iso' }))
  expect(screen.getByRole('button')).toHaveTextContent('2026-03-09')
})

test('a list of hours follows the clock of the settings at once', async () => {
  const user = userEvent.setup()
  // 510 is 8:30, which is not among the full hours, so the button shows the placeholder. From 480
  // to 1020 there are ten hours, 8:00 to 17:00 with both ends.
  render(<HourSelect value={510} min={480} max={1020} onChange={() => undefined} />)
  await user.click(screen.getByRole('button', { name: 'Select…' }))
  // A function, so that the options are read from the page again after the clock has changed.
  const hours = () => [...document.querySelectorAll('[data-option]')].map((option) => option.textContent)
  expect([hours().length, hours()[0], hours().at(-1)]).toEqual([10, '8 AM', '5 PM'])
  updateSettings({ hour12: false })
  expect(await screen.findByText('17:00')).toBeInTheDocument()
  expect(hours()[0]).toBe('08:00')
})

test('a reset asks for confirmation, and keeps the focus', async () => {
  const user = userEvent.setup()
  const onReset = vi.fn()
  render(<ResetSettingsButton onReset={onReset} description="Everything goes." />)
  await user.tab()
  await user.keyboard('{Enter}')
  expect(screen.getByRole('button', { name: 'Cancel' })).toHaveFocus()
  // The first Enter cancels and returns the focus to the reset button, and the second opens the
  // dialog again. Tab then moves from Cancel to the confirming button, which the last Enter
  // presses.
  await user.keyboard('{Enter}{Enter}{Tab}{Enter}')
  expect(onReset).toHaveBeenCalledOnce()
  expect(screen.getByRole('button', { name: 'Reset page settings' })).toHaveFocus()
})

test('a confirmation dialog confirms once, and all its buttons and Escape close it', async () => {
  const user = userEvent.setup()
  // Both handlers write to one list, so that their order can be checked too: the confirmation
  // comes before the closing.
  const calls: string[] = []
  render(
    <ConfirmDialog
      open
      title="Delete it?"
      onOpenChange={(open) => calls.push(`open ${open}`)}
      onConfirm={() => calls.push('confirm')}
    />,
  )
  await user.click(screen.getByRole('button', { name: 'Cancel' }))
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: 'Close' }))
  // The open prop stays true, so the dialog remains for the next way of closing it. Splice also
  // empties the list, which leaves only the calls of the Delete button for the last check.
  expect(calls.splice(0)).toEqual(['open false', 'open false', 'open false'])
  await user.click(screen.getByRole('button', { name: 'Delete' }))
  expect(calls).toEqual(['confirm', 'open false'])
})
