/*
 * Tests the icons from the list of groups up to the opened picker. The first tests check the data,
 * the labels and the fallbacks of a single icon, the later ones use the picker by mouse and
 * keyboard as a user would. `onPick` is a mock and the `page` prop stays as it was, so a pick does
 * not change what the picker shows as chosen.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { TasksIcon } from '@/workspace/pageGlyphs'
import { ICON_GROUPS } from './iconGroups'
import { IconPicker } from './IconPicker'
import { iconLabel, PageIcon, resolveIcon } from './PageIcon'
import { SET_ICONS } from './setIcons'

test('every icon is in exactly one group and can be rendered', () => {
  const ids = ICON_GROUPS.flatMap((group) => group.ids)
  expect(ids).toHaveLength(168)
  // A set drops duplicates, so an id in two groups would make it smaller than the list.
  expect(new Set(ids).size).toBe(168)
  expect(ids.filter((id) => !resolveIcon(id))).toEqual([])
  // Compares in both directions: an icon of the set that no group lists fails as well. Only the
  // left side is sorted, so `SET_ICONS` has to have its keys in sorted order.
  expect(ids.filter((id) => id.startsWith('lucide:')).sort()).toEqual(Object.keys(SET_ICONS))
})

test.each([
  ['lucide:AlarmClock', 'alarm clock'],
  ['lucide:Gamepad2', 'gamepad 2'],
  ['page:quick-capture', 'quick capture'],
])('%s is labelled "%s"', (id, label) => {
  expect(iconLabel(id)).toBe(label)
})

test('a page without a usable icon shows that of its type in the chosen colour', () => {
  const renderIcon = (icon: object | null) => {
    const { container } = render(<PageIcon page={{ icon }} typeIcon={TasksIcon} />)
    return container.querySelector('svg')
  }
  expect(renderIcon({ id: 'lucide:Rocket', color: 'red' })).toHaveClass('lucide-rocket')
  // No id, an unknown id, and the name of a property that every object inherits, which a plain
  // lookup would find.
  for (const icon of [
    { color: 'red' },
    { id: 'lucide:NoSuchThing', color: 'red' },
    { id: 'constructor', color: 'red' },
  ]) {
    expect(renderIcon(icon)).not.toHaveClass('lucide')
    expect(renderIcon(icon)?.style.color).toBe('var(--icon-red)')
  }
  // An unknown colour sets no style, rather than a CSS variable that does not exist.
  expect(renderIcon({ color: 'no-colour' })?.style.color).toBe('')
  expect(render(<PageIcon page={null} />).container).toBeEmptyDOMElement()
})

test('Tab stops once at the grid of icons, and the arrow keys move inside it', async () => {
  const user = userEvent.setup()
  render(
    <IconPicker page={{ icon: { id: 'page:goals' } }} onPick={vi.fn()}>
      <button type="button">Icon</button>
    </IconPicker>,
  )
  await user.click(screen.getByRole('button', { name: 'Icon' }))
  // The last stop before the grid, so that the next Tab enters it at the chosen icon.
  screen.getByRole('button', { name: 'Brown' }).focus()
  await user.tab()
  const path = [document.activeElement]
  // The first group has a row of nine and a row with just "quick capture". Down from "habits"
  // therefore lands there, and down again reaches "rocket" in the next group. On the way back up,
  // the column is that of "quick capture", so "tasks" follows and not "habits". Home and another
  // step up then stay at "tasks".
  for (const key of ['ArrowLeft', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp', 'Home', 'ArrowUp', 'End']) {
    await user.keyboard(`{${key}}`)
    path.push(document.activeElement)
  }
  const last = iconLabel(ICON_GROUPS.at(-1)?.ids.at(-1) ?? '')
  expect(path.map((icon) => icon?.getAttribute('aria-label'))).toEqual([
    'goals',
    'habits',
    'quick capture',
    'rocket',
    'quick capture',
    'tasks',
    'tasks',
    'tasks',
    last,
  ])
  // Leaves the grid and comes back, which has to lead to the icon focused last and not to the
  // chosen one.
  await user.tab()
  await user.tab({ shift: true })
  expect(screen.getByRole('button', { name: last })).toHaveFocus()
})

test('the picker finds icons by name, keeps the colour, and stays open when a colour is chosen', async () => {
  const user = userEvent.setup()
  const onPick = vi.fn()
  render(
    <IconPicker page={{ icon: { color: 'red' } }} onPick={onPick}>
      <button type="button">Icon</button>
    </IconPicker>,
  )
  await user.click(screen.getByRole('button', { name: 'Icon' }))
  expect(screen.getByPlaceholderText('Search icons')).toHaveFocus()

  const search = (value: string) =>
    fireEvent.change(screen.getByPlaceholderText('Search icons'), { target: { value } })
  // One icon of a page type and three of the set: Calendar, CalendarDays and CalendarCheck.
  search('calendar')
  expect(screen.getByRole('region', { name: '4 results' })).toBeInTheDocument()
  search('Zebra')
  expect(screen.getByText('No icon matches “Zebra”.')).toBeInTheDocument()

  await user.click(screen.getByRole('button', { name: 'Teal' }))
  expect(onPick).toHaveBeenLastCalledWith({ color: 'teal' })
  search(' Rocket ')
  await user.click(screen.getByRole('button', { name: 'rocket' }))
  // Still red, not teal, as the colour is taken from the unchanged `page`.
  expect(onPick).toHaveBeenLastCalledWith({ id: 'lucide:Rocket', color: 'red' })
  expect(screen.queryByPlaceholderText('Search icons')).toBeNull()

  await user.click(screen.getByRole('button', { name: 'Icon' }))
  // The search text outlasts closing, since the state of the panel is kept.
  expect(screen.getByPlaceholderText('Search icons')).toHaveValue(' Rocket ')
  await user.click(screen.getByRole('button', { name: 'Reset' }))
  expect(onPick).toHaveBeenLastCalledWith(null)
})
