import { render } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { FieldEditor } from '@/components/table/cells/FieldEditor'
import { propertyColumns, propertyField, type PropertyRow } from './properties'

test.each([
  ['12,5', 12.5],
  ['1,234.5 kg', 1234.5],
  ['-0,125', -0.125],
  [' ', null],
  ['1.2.3', undefined],
])('“%s” typed over a number stores %s', async (typed, value) => {
  const [column] = propertyColumns([{ id: 'cost', label: 'Cost', type: 'number' }])
  if (!column) expect.unreachable()
  const row: PropertyRow = { properties: { cost: 7 } }
  const commit = vi.fn()
  const common = { row, label: 'Cost', onClose: vi.fn(), onMove: vi.fn(), onCommit: commit }
  render(<FieldEditor {...common} field={propertyField<PropertyRow>(column)} />)
  await userEvent.keyboard(`{Backspace}${typed}{Enter}`)
  expect(commit.mock.calls).toEqual(value === undefined ? [] : [[{ properties: { cost: value } }]])
})
