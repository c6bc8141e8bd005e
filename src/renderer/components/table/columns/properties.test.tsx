/*
 * Checks that custom property columns cope with values of another type, and that typed text is
 * parsed before it is stored. The first test renders a cell on its own. The second opens the real
 * field editor, types into it and looks at what is committed.
 */
import { render } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { FieldEditor } from '@/components/table/cells/FieldEditor'
import { propertyColumns, type PropertyRow } from './properties'
import type { RowTools } from './rowColumn'

/**
 * The cast allows a stub with nothing but the vocabulary, which is all that the cells and editors
 * tested here take from the tools.
 */
const tools = { vocabulary: { items: [{ id: 'deep', label: 'Deep work' }] } } as unknown as RowTools<
  PropertyRow & { id: string }
>

// The value keeps the shape of the old type while the column has the new one. The id "gone" is not
// in the vocabulary and is shown as it is.
test.each([
  ['tags', 'text', ['deep', 'gone'], 'Deep work, gone'],
  ['tags', 'number', ['deep'], 'Deep work'],
  ['tags', 'date', ['deep'], 'Deep work'],
  ['text', 'date', 'soon', 'soon'],
  ['text', 'tags', 'soon', 'soon'],
  ['number', 'tags', 7, '7'],
])('a %s column that is changed to %s still shows %s', (_, type, value, shown) => {
  const [column] = propertyColumns([{ id: 'cost', label: 'Cost', type }])
  const row = { id: 'r', properties: { cost: value } }
  render(column?.cell(row, tools, { ...column, defaultLabel: '', sized: false }))
  expect(document.body).toHaveTextContent(shown)
})

// Null stands for a cleared value, undefined for a text that must not be committed.
test.each([
  ['number', 7, '12,5', 12.5],
  ['number', 7, '1,234.5 kg', 1234.5],
  ['number', 7, '-0,125', -0.125],
  ['number', 7, ' ', null],
  ['number', 7, '1.2.3', undefined],
  ['time', '08:00', '0930', '09:30'],
  ['time', '08:00', '9:30 pm', '21:30'],
  ['time', '08:00', 'later', undefined],
])('in a %s column with the value %s, typing “%s” stores %s', async (type, old, typed, value) => {
  const [column] = propertyColumns([{ id: 'cost', label: 'Cost', type }])
  // Also narrows the type: `expect.unreachable` throws, so `column.edit.text` is known to be a
  // function below.
  if (!column?.edit || !('text' in column.edit) || typeof column.edit.text !== 'function')
    expect.unreachable()
  const row: PropertyRow & { id: string } = { id: 'r', properties: { cost: old } }
  const commit = vi.fn()
  const common = { row, label: 'Cost', onClose: vi.fn(), onMove: vi.fn(), onCommit: commit }
  render(<FieldEditor {...common} field={column.edit.text(row, tools)} />)
  // The editor starts with the old value, which has to be deleted before typing.
  await userEvent.keyboard(`{Control>}a{/Control}{Backspace}${typed}{Enter}`)
  expect(commit.mock.calls).toEqual(value === undefined ? [] : [[{ properties: { cost: value } }]])
  // The editor stays open for a text that cannot be parsed.
  expect(common.onClose).toHaveBeenCalledTimes(value === undefined ? 0 : 1)
})
