/*
 * Checks which times the field offers, how durations are written, and how typed or picked times
 * reach the parent. The field is rendered in a small stateful parent, so that a reported value
 * returns as a prop and its text can be checked.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { updateSettings } from '@/lib/settings/appSettings'
import { shortDuration } from '@/lib/time'
import { TimeField, timesFrom } from './TimeField'

test('a start can be any time of the day, and an end any time except the start', () => {
  // 545 is 9:05, which rounds up to 9:15, or 555. The 96 quarters then wrap around midnight and
  // end at 9:00, or 540.
  expect(timesFrom(545)).toHaveLength(96)
  expect([timesFrom(545)[0], timesFrom(545).at(-1), timesFrom(1439)[0], timesFrom(null)[0]]).toEqual([
    555, 540, 0, 540,
  ])
  // The end list starts a quarter after 600 and leaves out 600 itself, hence 95 entries.
  expect(timesFrom(null, 600)).toHaveLength(95)
  expect([timesFrom(null, 600)[0], timesFrom(null, 600).at(-1)]).toEqual([615, 585])
})

test.each([
  [90, '1h 30m'],
  [120, '2h'],
  [45, '45m'],
  [0, ''],
])('%i minutes are written as "%s"', (minutes, text) => {
  expect(shortDuration(minutes)).toBe(text)
})

test('typed text is read when the field is left, and text that cannot be read is replaced by the old value', async () => {
  const user = userEvent.setup()
  const onChange = vi.fn()
  const Field = () => {
    const [value, setValue] = useState<number | null>(600)
    return (
      <TimeField
        optional
        value={value}
        onChange={(minutes) => {
          onChange(minutes)
          setValue(minutes)
        }}
      />
    )
  }
  updateSettings({ hour12: false })
  render(<Field />)
  const field = screen.getByRole('textbox', { name: 'Time' })
  const type = async (text: string, end = '{Enter}') => {
    await user.click(field)
    await user.clear(field)
    await user.keyboard(text + end)
  }
  await type('3')
  expect([onChange.mock.lastCall, (field as HTMLInputElement).value]).toEqual([[900], '15:00'])
  await type('noon')
  expect(field).toHaveValue('15:00')
  await type('930', '{Tab}')
  expect(onChange).toHaveBeenLastCalledWith(570)
  await type('9.45.5')
  expect(onChange).toHaveBeenLastCalledWith(585)
  await type('  ')
  expect(onChange).toHaveBeenLastCalledWith(null)
  // The four calls are 900, 570, 585 and null; "noon" reported nothing.
  expect(onChange).toHaveBeenCalledTimes(4)

  await user.click(field)
  // The value is null, so the list begins at 9:00. The first arrow focuses that entry, the second
  // moves to 9:15, or 555.
  await user.keyboard('{ArrowDown}{ArrowDown}{Enter}')
  expect(onChange).toHaveBeenLastCalledWith(555)
  expect(field).toHaveFocus()
  expect(screen.queryByRole('dialog')).toBeNull()
})
