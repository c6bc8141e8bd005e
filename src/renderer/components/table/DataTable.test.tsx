import { act, fireEvent, screen, within } from '@testing-library/react'
import { memo, useState } from 'react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { renderInWorkspace } from '../../../../test/renderer/render'
import type { ColumnOverrides, TableColumn, VisibleColumn } from './columns/columns'
import { Cell, Row } from './cells/cells'
import { DataTable, type DataTableProps } from './DataTable'
import { TableRows } from './rows/TableRows'
import { FieldEditor } from './cells/FieldEditor'
import { type FieldSpec } from './types'
import { RowName } from './cells/RowName'

interface Thing {
  id: string
  name: string
  cost: number
}

const COLUMNS: TableColumn[] = [
  { id: 'kind', label: 'Kind', width: '4rem', min: 4, fixed: true },
  { id: 'name', label: 'Name', width: 'minmax(14rem, 2fr)', min: 14 },
  { id: 'cost', label: 'Cost', width: '6rem', min: 6 },
  { id: 'prop:size', propId: 'size', label: 'Size', width: '6rem', min: 6 },
]
const NAME: FieldSpec<Thing> = { read: ({ name }) => name, write: (name) => ({ name }) }
const things = (count: number): Thing[] =>
  Array.from({ length: count }, (_, place) => ({ id: `t${place}`, name: `Thing ${place}`, cost: place }))

const drawn = vi.fn()

interface ThingRowProps {
  thing: Thing
  columns: readonly VisibleColumn[]
  template: string
  onName: (id: string, patch: Partial<Thing>) => void
}

const ThingRow = memo(function ThingRow({ thing, columns, template, onName }: ThingRowProps) {
  drawn(thing.id)
  const [editing, setEditing] = useState(false)
  return (
    <Row
      template={template}
      data-row-id={thing.id}
      menu={() => [{ id: 'rename', label: 'Rename', onSelect: () => setEditing(true) }]}
    >
      {columns.map((column) => (
        <Cell key={column.id} col={column} editing={editing} clickable onClick={() => setEditing(true)}>
          {column.id === 'cost' && thing.cost}
          {column.id === 'name' && !editing && (
            <RowName
              name={thing.name}
              untitled="Untitled"
              openLabel={`Open ${thing.name}`}
              onOpen={() => undefined}
              menuLabel={`Actions for ${thing.name}`}
            />
          )}
          {column.id === 'name' && editing && (
            <FieldEditor
              field={NAME}
              row={thing}
              label="Name"
              onCommit={(patch) => onName(thing.id, patch)}
              onClose={() => setEditing(false)}
              onMove={() => setEditing(false)}
            />
          )}
        </Cell>
      ))}
    </Row>
  )
})

function draw(count: number, props: Partial<DataTableProps> = {}) {
  const onSettings = vi.fn()
  function Host() {
    const [rows, setRows] = useState(() => things(count))
    const [settings, setSettings] = useState<Partial<ColumnOverrides>>(props.settings ?? {})
    const [rename] = useState(
      () => (id: string, patch: Partial<Thing>) =>
        setRows((now) => now.map((thing) => (thing.id === id ? { ...thing, ...patch } : thing))),
    )
    return (
      <DataTable
        columns={COLUMNS}
        hideableColumns={['cost']}
        sortByColumn={{ kind: 'kind', cost: 'price' }}
        rowNoun="thing"
        renderBody={({ columns, template }) => (
          <TableRows rows={rows}>
            {(thing) => <ThingRow thing={thing} columns={columns} template={template} onName={rename} />}
          </TableRows>
        )}
        {...props}
        settings={settings}
        onSettings={(patch) => {
          onSettings(patch)
          setSettings((now) => ({ ...now, ...patch }))
        }}
      />
    )
  }
  return { ...renderInWorkspace(<Host />), onSettings }
}

beforeEach(() => drawn.mockClear())

const rowCount = () => document.querySelectorAll('[data-row-id]').length

function scrollTo(offset: number) {
  const box = document.querySelector('.dt-scroller')
  if (!box) throw new Error('No scroller')
  act(() => {
    box.scrollTop = offset
    fireEvent.scroll(box)
  })
}

describe('many rows', () => {
  test('only those in view exist, wherever the table is scrolled', () => {
    draw(10_000)
    expect(screen.getByText('Thing 0')).toBeVisible()
    expect(rowCount()).toBeLessThan(40)
    scrollTo(5000 * 52)
    expect(screen.getByText('Thing 5003')).toBeVisible()
    expect(screen.queryByText('Thing 0')).toBeNull()
    expect(rowCount()).toBeLessThan(40)
  })

  test('a write draws one row, and one that is being typed in stays when the table scrolls on', async () => {
    const { user } = draw(10_000)
    await user.click(screen.getByText('Thing 2'))
    await user.keyboard('!')
    scrollTo(5000 * 52)
    expect(screen.getByRole('textbox', { name: 'Name' })).toHaveValue('Thing 2!')
    expect(screen.getByRole('textbox', { name: 'Name' })).toHaveFocus()
    drawn.mockClear()
    await user.keyboard('{Enter}')
    expect(new Set(drawn.mock.calls.flat())).toEqual(new Set(['t2']))
    scrollTo(0)
    expect(screen.getByText('Thing 2!')).toBeVisible()
  })
})

const openColumnMenu = async (name: string, user: ReturnType<typeof draw>['user']) => {
  await user.click(screen.getByRole('button', { name: `${name} column options` }))
  return screen.getAllByRole('menuitem').map((item) => item.textContent)
}

describe('a column', () => {
  test('offers what can be done with it', async () => {
    const onSort = vi.fn()
    const { user } = draw(1, { onSort, settings: { columnWidths: { name: 300 } } })
    expect(screen.queryByRole('button', { name: 'Kind column options' })).toBeNull()
    expect(await openColumnMenu('Name', user)).toEqual(['Rename', 'Move left', 'Move right', 'Reset width'])
    await user.keyboard('{Escape}')
    const all = ['Sort ascending', 'Sort descending', 'Rename', 'Move left', 'Move right', 'Hide column']
    expect(await openColumnMenu('Cost', user)).toEqual(all)
    await user.click(screen.getByText('Sort descending'))
    expect(onSort).toHaveBeenCalledWith([{ field: 'price', dir: 'desc' }])
    fireEvent.contextMenu(screen.getByRole('columnheader', { name: 'Kind' }))
    expect(screen.getAllByRole('menuitem').map((item) => item.textContent)).toEqual(all.slice(0, 2))
  })

  test('is renamed in place, moved, and hidden', async () => {
    const { user, onSettings } = draw(1)
    await openColumnMenu('Cost', user)
    await user.click(screen.getByText('Rename'))
    const field = screen.getByLabelText('Rename Cost')
    await user.clear(field)
    await user.type(field, ' Price {Enter}')
    expect(onSettings).toHaveBeenLastCalledWith({ columnLabels: { cost: 'Price' } })
    expect(screen.getByRole('button', { name: 'Price column options' })).toHaveFocus()

    await openColumnMenu('Price', user)
    await user.click(screen.getByText('Move right'))
    expect(onSettings).toHaveBeenLastCalledWith({ columnOrder: ['kind', 'name', 'prop:size', 'cost'] })
    await openColumnMenu('Size', user)
    await user.click(screen.getByText('Hide column'))
    expect(onSettings).toHaveBeenLastCalledWith({ columns: { 'prop:size': false } })
    const heads = screen.getAllByRole('columnheader').map((head) => head.textContent)
    expect(heads).toEqual(['Kind', 'Name', 'Price'])
  })

  test('only sorts while focus mode keeps the page as it is', async () => {
    localStorage.setItem('nuvra:focus-mode', 'true')
    const { user } = draw(1, { onSort: vi.fn(), addLabel: 'Add a thing', onAdd: vi.fn() })
    expect(await openColumnMenu('Cost', user)).toEqual(['Sort ascending', 'Sort descending'])
    expect(screen.queryByLabelText('Resize Cost')).toBeNull()
    expect(screen.queryByText('Add a thing')).toBeNull()
  })
})

test('a row has one menu, by its button and by a right click; what it starts gets the focus', async () => {
  const { user } = draw(3)
  await user.click(screen.getByRole('button', { name: 'Actions for Thing 1' }))
  expect(screen.getByRole('menu')).toBeVisible()
  await user.keyboard('{Escape}')
  fireEvent.contextMenu(screen.getByText('Thing 2'))
  await user.click(within(screen.getByRole('menu')).getByText('Rename'))
  await vi.waitFor(() => expect(screen.queryByRole('menu')).toBeNull())
  expect(screen.getByRole('textbox', { name: 'Name' })).toHaveFocus()
  expect(screen.getByRole('textbox', { name: 'Name' })).toHaveValue('Thing 2')
})

test('a locked page says why no row can be added', async () => {
  const onAdd = vi.fn()
  const { user } = draw(0, {
    locked: true,
    addLabel: 'Add a thing',
    onAdd,
    isEmpty: true,
    empty: 'Nothing here',
  })
  const add = screen.getByRole('button', { name: 'Add a thing' })
  expect(add).toHaveAttribute('title', 'This page is locked')
  await user.click(add)
  expect(onAdd).not.toHaveBeenCalled()
  expect(screen.getByText('Nothing here')).toBeVisible()
})
