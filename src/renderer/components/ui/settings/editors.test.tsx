/*
 * Drives both settings editors the way a user would, through roles and accessible names. Small
 * wrapper components hold the state and feed each change back as props, since the editors keep no
 * list of their own. Mocks or arrays in the wrappers record what the editors send, so the tests
 * can check the exact patches as well as the screen. The last test calls `hasLayoutOverrides`
 * directly.
 */
import { fireEvent, render, screen, within } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { propertyId, vocabularyId } from '@/lib/slug'
import { hasLayoutOverrides, PropertyEditor, type ColumnPatch, type ColumnSettings } from './PropertyEditor'
import { VocabularyEditor } from './VocabularyEditor'

test('a value is only added once, gets the next colour, and keeps its id when it is renamed', async () => {
  const user = userEvent.setup()
  // Counts the calls, so a refused value shows as a call that did not happen.
  const changes = vi.fn()
  const Tags = () => {
    const [items, setItems] = useState<{ id: string; label: string; color: string }[]>([])
    return (
      <VocabularyEditor
        items={items}
        onChange={(next) => {
          changes(next)
          setItems(next)
        }}
        colors={['red', 'blue']}
        makeId={(label, values) => vocabularyId(label, values, 'tag')}
        noun="tag"
        emptyHint="No tags yet."
      />
    )
  }
  render(<Tags />)
  const add = screen.getByRole('textbox', { name: 'New tag name' })
  expect(screen.getByText('No tags yet.')).toBeInTheDocument()
  expect(screen.getByRole('button', { name: 'Add' })).toBeDisabled()
  // The spaces around the label must go: the last check expects "Deep Work!" with the id
  // deep-work.
  await user.type(add, ' Deep Work! {Enter}')
  // Differs from the first label in case only, so it must not be added.
  await user.type(add, 'DEEP work!{Enter}')
  await user.type(add, 'Home{Enter}')
  expect(add).toHaveValue('')
  // Three entries were submitted, but the second was a duplicate.
  expect(changes).toHaveBeenCalledTimes(2)
  // A different label from Home that would lead to the same id, hence the suffix in home-2.
  await user.type(add, 'Home++{Enter}')
  // An empty object matches any object here, so only the length of the list and the third value
  // are checked.
  expect(changes.mock.lastCall?.[0]).toMatchObject([{}, {}, { id: 'home-2', label: 'Home++' }])
  await user.click(screen.getByRole('button', { name: 'Delete Home++' }))

  // The field is looked up before it is cleared; afterwards its accessible name no longer contains
  // Home.
  await user.clear(screen.getByRole('textbox', { name: 'Rename Home' }))
  // With an empty label the colour button has to show a dash, or there would be nothing to see in
  // it.
  expect(screen.getByRole('button', { name: 'Colour for' })).toHaveTextContent('—')
  await user.click(screen.getByRole('button', { name: 'Reorder Deep Work!' }))
  await user.click(screen.getByRole('button', { name: 'Move down' }))
  // Moving changes the order only. The colours are still those given on adding, red for index 0
  // and blue for index 1, and home keeps its id although its label is empty.
  expect(changes).toHaveBeenLastCalledWith([
    { id: 'home', label: '', color: 'blue' },
    { id: 'deep-work', label: 'Deep Work!', color: 'red' },
  ])
})

test('the focus stays in the list when entries are added or deleted', async () => {
  const user = userEvent.setup()
  const Tags = () => {
    // Each id equals its label, which is enough here as nothing is renamed.
    const [items, setItems] = useState(['One', 'Two'].map((label) => ({ id: label, label })))
    return (
      <VocabularyEditor
        items={items}
        onChange={setItems}
        colors={['red']}
        makeId={(label) => label}
        noun="tag"
        emptyHint=""
      />
    )
  }
  render(<Tags />)
  // Focuses the button first and then presses Enter, as a keyboard user would, so that the test
  // can tell where the focus goes next.
  const press = async (name: string) => {
    screen.getByRole('button', { name }).focus()
    await user.keyboard('{Enter}')
  }
  await user.type(screen.getByRole('textbox', { name: 'New tag name' }), 'Three')
  await press('Add')
  expect(screen.getByRole('textbox', { name: 'New tag name' })).toHaveFocus()
  // This removes the very button that has the focus. Three moves up into the place of Two, and its
  // grip must take the focus over.
  await press('Delete Two')
  const grip = screen.getByRole('button', { name: 'Reorder Three' })
  expect(grip).toHaveFocus()

  // A drag by touch ends without a click, so the next click must count again.
  fireEvent.pointerDown(grip, { button: 0, clientY: 0 })
  // Moves 9 px, enough to count as a drag, and no click follows the release.
  fireEvent.pointerMove(grip, { clientY: 9 })
  fireEvent.pointerUp(grip)
  // Enter on the focused grip makes a click. If the drag still suppressed it, the menu would not
  // open.
  await user.keyboard('{Enter}')
  expect(screen.getByRole('button', { name: 'Move up' })).toBeInTheDocument()
})

test('columns can be hidden, added, moved and deleted', async () => {
  const user = userEvent.setup()
  const patches = vi.fn()
  const Columns = () => {
    // The saved order names a column that does not exist, gone, and leaves out name and the ISBN
    // property.
    const [settings, setSettings] = useState<ColumnSettings>({
      properties: [{ id: 'isbn', label: 'ISBN', type: 'text' }],
      columnOrder: ['gone', 'status'],
      columnLabels: { status: 'State' },
    })
    return (
      <PropertyEditor
        settings={settings}
        update={(patch: ColumnPatch) => {
          patches(patch)
          // Merges one level deep, as the editor expects: each key in a patch replaces the whole
          // previous value.
          setSettings((now) => ({ ...now, ...patch }))
        }}
        columns={[
          { id: 'check', label: 'Done', fixed: true },
          { id: 'name', label: 'Name' },
          { id: 'status', label: 'Status' },
          ...settings.properties.map(({ id, label, type }) => ({
            id: `prop:${id}`,
            label,
            type,
            propId: id,
          })),
        ]}
        types={[{ id: 'text', label: 'Text' }]}
        makeId={propertyId}
      />
    )
  }
  render(<Columns />)
  // Each row has exactly one switch, so their labels give the order of the rows.
  const shown = () => screen.getAllByRole('switch').map((element) => element.getAttribute('aria-label'))
  // Done is fixed and has no row, and gone is skipped. Status comes first because the order names
  // it, and the other two follow as passed in. The switch says Status although the column was
  // renamed to State.
  expect(shown()).toEqual(['Show Status', 'Show Name', 'Show ISBN'])
  expect(screen.getByText('Renamed from “Status”')).toBeInTheDocument()
  // Name is in the default of `required`.
  expect(screen.getByRole('switch', { name: 'Show Name' })).toBeDisabled()

  await user.type(screen.getByRole('textbox', { name: 'New property name' }), 'ISBN{Enter}')
  // The id isbn is taken, so the second property gets isbn-2. No label was saved under that id, so
  // the patch leaves `columnLabels` out.
  expect(patches).toHaveBeenLastCalledWith({
    properties: [
      { id: 'isbn', label: 'ISBN', type: 'text' },
      { id: 'isbn-2', label: 'ISBN', type: 'text' },
    ],
    columns: { 'prop:isbn-2': true },
  })
  await user.click(screen.getByRole('switch', { name: 'Show Status' }))
  // The patch carries the whole map, including the entry from the step before.
  expect(patches).toHaveBeenLastCalledWith({ columns: { 'prop:isbn-2': true, status: false } })

  await user.click(screen.getByRole('button', { name: 'Reorder Name' }))
  await user.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Move up' }))
  // Name moves from index 1 to 0. The fixed column check is put in front, and gone is no longer
  // part of the order.
  expect(patches).toHaveBeenLastCalledWith({
    columnOrder: ['check', 'name', 'status', 'prop:isbn', 'prop:isbn-2'],
  })
  await user.keyboard('{Escape}')
  // Both properties are called ISBN, so the first button belongs to the one with the id isbn. The
  // fallback only satisfies the type of an indexed access.
  await user.click(screen.getAllByRole('button', { name: 'Delete ISBN' })[0] ?? document.body)
  // No label is saved: with isbn free again, a new ISBN would get that id anyway.
  expect(patches).toHaveBeenLastCalledWith({
    properties: [{ id: 'isbn-2', label: 'ISBN', type: 'text' }],
    columnOrder: ['check', 'name', 'status', 'prop:isbn-2'],
  })

  await user.click(screen.getByRole('button', { name: 'Reset order, widths and names' }))
  expect(patches).toHaveBeenLastCalledWith({ columnOrder: [], columnWidths: {}, columnLabels: {} })
  // Status is still hidden at this point, which does not count as a change of layout.
  expect(screen.queryByRole('button', { name: 'Reset order, widths and names' })).toBeNull()
})

test('a column that was renamed and deleted can be restored by either name, again and again', async () => {
  const user = userEvent.setup()
  const ids: string[] = []
  const Columns = () => {
    const [settings, setSettings] = useState<ColumnSettings>({
      properties: [{ id: 'cost', label: 'Cost', type: 'text' }],
      columnLabels: { 'prop:cost': 'Price' },
    })
    // The column id gets the prefix, while `propId` keeps the bare id that the editor needs for
    // deleting.
    const own = settings.properties.map((each) => ({ ...each, id: `prop:${each.id}`, propId: each.id }))
    return (
      <PropertyEditor
        settings={settings}
        update={(patch: ColumnPatch) => {
          // Deleting the only property sends an empty list, which adds nothing here, so each round
          // records one id, that of the restored property.
          if (patch.properties?.[0]) ids.push(patch.properties[0].id)
          setSettings((now) => ({ ...now, ...patch }))
        }}
        columns={own}
        types={[{ id: 'text', label: 'Text' }]}
        makeId={propertyId}
      />
    )
  }
  render(<Columns />)
  // The first name of each pair is on the delete button, the second is typed in. Round one starts
  // with Cost because the button uses the built-in label, though the row shows Price. In round
  // two, Price alone would not lead to the id cost, so deleting saves the name under it. Round
  // three goes back to Cost while Price is still saved.
  for (const [shown, next] of [
    ['Cost', 'Price'],
    ['Price', 'Price'],
    ['Price', 'Cost'],
  ] as const) {
    await user.click(screen.getByRole('button', { name: `Delete ${shown}` }))
    await user.type(screen.getByRole('textbox', { name: 'New property name' }), `${next}{Enter}`)
    // Adding must drop the saved label, or the restored column would be marked as renamed.
    expect(screen.queryByText(/Renamed from/)).toBeNull()
  }
  expect(ids).toEqual(['cost', 'cost', 'cost'])
})

test('a column label that was removed does not count as an override', () => {
  // The keys exist but hold undefined and null, and the order is an empty list, so nothing is left
  // to reset.
  expect(
    hasLayoutOverrides({ columnLabels: { name: undefined }, columnWidths: { name: null }, columnOrder: [] }),
  ).toBe(false)
  expect(hasLayoutOverrides({ columnWidths: { name: 200 } })).toBe(true)
  expect(hasLayoutOverrides({})).toBe(false)
})
