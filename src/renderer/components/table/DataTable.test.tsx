/*
 * Runs the table in a small stateful host and checks it through the DOM: which rows are rendered,
 * what the column and row menus offer, and how locking and focus mode limit them. The host keeps
 * rows, column settings and the edited cell in state, so a menu action or an edit comes back as
 * new props, as it would on a real page. A module-level mock records which rows render their cost
 * cell, which makes needless renders countable. Tests go through one render helper and override
 * only the props they need.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { useState } from 'react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { renderInWorkspace } from '../../../../test/renderer/render'
import type { ColumnOverrides } from './columns/columns'
import type { RowColumn } from './columns/rowColumn'
import { RowName } from './cells/RowName'
import { DataTable, type DataTableProps } from './DataTable'
import { TableRow, type TableGestures } from './rows/TableRow'
import { TableRows } from './rows/TableRows'
import { useStable } from '@/lib/useStable'

interface Thing {
  id: string
  name: string
  cost: number
}

/**
 * Shared by all tests through COLUMNS, so it has to be cleared before each one.
 */
const onRenderCell = vi.fn()
const TAGS = { items: [], noun: 'tags', section: 'tags' }

/**
 * The columns differ on purpose: Kind is fixed but sortable, Name is editable but has no sort,
 * Cost sorts under a key other than its id, and Size belongs to a custom property. The menu tests
 * depend on these differences.
 */
const COLUMNS: RowColumn<Thing>[] = [
  { id: 'kind', label: 'Kind', width: '4rem', min: 4, fixed: true, sort: 'kind', cell: () => null },
  {
    id: 'name',
    label: 'Name',
    width: 'minmax(14rem, 2fr)',
    min: 14,
    cell: ({ name }) => <RowName name={name} />,
    edit: { text: { read: ({ name }) => name, write: (name) => ({ name }) } },
  },
  {
    id: 'cost',
    label: 'Cost',
    width: '6rem',
    min: 6,
    sort: 'price',
    // Records the row id at each render of this cell, so the mock's calls tell which rows were
    // rendered.
    cell({ id, cost }) {
      onRenderCell(id)
      return cost
    },
  },
  { id: 'prop:size', propId: 'size', label: 'Size', width: '6rem', min: 6, cell: () => null },
]
const things = (count: number): Thing[] =>
  Array.from({ length: count }, (_, index) => ({ id: `t${index}`, name: `Thing ${index}`, cost: index }))

/**
 * `props.settings` only seeds the host's state. Columns, settings, `onSettings` and `renderBody`
 * come after the spread in the JSX, so the host's own values win over those in `props`, while
 * `rowCount` and `locked` can be overridden.
 */
function renderTable(count: number, props: Partial<DataTableProps> = {}) {
  const onSettings = vi.fn()
  function Host() {
    const [rows, setRows] = useState(() => things(count))
    const [settings, setSettings] = useState<Partial<ColumnOverrides>>(props.settings ?? {})
    const [cell, setCell] = useState<{ rowId: string; colId: string } | null>(null)
    const context = useStable<TableGestures<Thing>>({
      noun: 'thing',
      nameOf: ({ name }) => name,
      locked: false,
      canEdit: true,
      vocabulary: TAGS,
      openVocabulary: () => undefined,
      // Replaces only the matching thing and keeps the other objects as they are. The test that
      // counts renders needs this, because a new object for every row would change every row's
      // props.
      patch: (id, fields) =>
        setRows((now) =>
          now.map((thing) =>
            thing.id === id
              ? { ...thing, ...(typeof fields === 'function' ? fields(thing) : fields) }
              : thing,
          ),
        ),
      openDetails: () => undefined,
      onSelect: () => undefined,
      onEdit: setCell,
      onUnfold: () => undefined,
      menuOf: (_, rename) => [{ id: 'rename', label: 'Rename', onSelect: rename }],
    })
    return (
      <DataTable
        rowNoun="thing"
        rowCount={rows.length}
        {...props}
        columns={COLUMNS}
        settings={settings}
        onSettings={(patch) => {
          onSettings(patch)
          // The merge is shallow: a patch with `columnLabels` replaces that whole map but leaves
          // `columnOrder` and the rest alone.
          setSettings((now) => ({ ...now, ...patch }))
        }}
        renderBody={({ columns, template }) => (
          <TableRows rows={rows}>
            {(row, index) => (
              <TableRow
                row={row}
                index={index}
                columns={columns}
                template={template}
                context={context}
                editing={cell?.rowId === row.id ? cell.colId : null}
              />
            )}
          </TableRows>
        )}
      />
    )
  }
  return { ...renderInWorkspace(<Host />), onSettings }
}

beforeEach(() => onRenderCell.mockClear())

/**
 * Counts row elements in the document, not the rows in the data.
 */
const rowCount = () => document.querySelectorAll('[data-row-id]').length

/**
 * Sets the offset and fires the scroll event by hand inside `act`, so the updates it causes are
 * applied before the next assertion.
 */
function scrollTo(offset: number) {
  const box = document.querySelector('.dt-scroller')
  if (!box) throw new Error('No scroller')
  act(() => {
    box.scrollTop = offset
    fireEvent.scroll(box)
  })
}

describe('a table with many rows', () => {
  test('renders only the rows in view, also after scrolling', () => {
    renderTable(10_000)
    expect(screen.getByText('Thing 0')).toBeVisible()
    expect(rowCount()).toBeLessThan(40)
    scrollTo(5000 * 52)
    expect(screen.getByText('Thing 5003')).toBeVisible()
    expect(screen.queryByText('Thing 0')).toBeNull()
    expect(rowCount()).toBeLessThan(40)
  })

  test('renders only the changed row, and keeps a row that is being edited when it scrolls away', async () => {
    const { user } = renderTable(10_000)
    // The rows just outside the view are rendered a moment later.
    const atFirst = rowCount()
    // Waits for the later batch of rows, so that it is not still due when renders are counted
    // below.
    await waitFor(() => expect(rowCount()).toBeGreaterThan(atFirst))
    await user.click(screen.getByText('Thing 2'))
    await user.keyboard('!')
    scrollTo(5000 * 52)
    // The row is thousands of rows out of view, yet its field must keep both the typed text and
    // the focus.
    expect(screen.getByRole('textbox', { name: 'Name' })).toHaveValue('Thing 2!')
    expect(screen.getByRole('textbox', { name: 'Name' })).toHaveFocus()
    onRenderCell.mockClear()
    await user.keyboard('{Enter}')
    // Each call holds one id, so `flat` gives a list of ids, and the set ignores repeated renders
    // of the same row. Saving may render t2 and no other row.
    expect(new Set(onRenderCell.mock.calls.flat())).toEqual(new Set(['t2']))
    scrollTo(0)
    expect(screen.getByText('Thing 2!')).toBeVisible()
  })
})

/**
 * Returns the item labels in menu order and leaves the menu open, so the caller must pick an item
 * or press Escape before opening another.
 */
const openColumnMenu = async (name: string, user: ReturnType<typeof renderTable>['user']) => {
  await user.click(screen.getByRole('button', { name: `${name} column options` }))
  return screen.getAllByRole('menuitem').map((item) => item.textContent)
}

describe('a column', () => {
  test('has a menu with the actions that it allows', async () => {
    const onSort = vi.fn()
    // The stored width of 300 is what brings "Reset width" into the Name menu; Cost has none and
    // lacks the item.
    const { user } = renderTable(1, { onSort, settings: { columnWidths: { name: 300 } } })
    expect(screen.queryByRole('button', { name: 'Kind column options' })).toBeNull()
    expect(await openColumnMenu('Name', user)).toEqual(['Rename', 'Move left', 'Move right', 'Reset width'])
    await user.keyboard('{Escape}')
    const all = ['Sort ascending', 'Sort descending', 'Rename', 'Move left', 'Move right', 'Hide column']
    expect(await openColumnMenu('Cost', user)).toEqual(all)
    await user.click(screen.getByText('Sort descending'))
    // The rule carries the column's `sort` key, `price`, and not its id, `cost`.
    expect(onSort).toHaveBeenCalledWith([{ field: 'price', dir: 'desc' }])
    // Kind has no options button, but a right click on its header still offers the two sort items.
    fireEvent.contextMenu(screen.getByRole('columnheader', { name: 'Kind' }))
    expect(screen.getAllByRole('menuitem').map((item) => item.textContent)).toEqual(all.slice(0, 2))
  })

  test('can be renamed in place, moved and hidden', async () => {
    const { user, onSettings } = renderTable(1)
    await openColumnMenu('Cost', user)
    await user.click(screen.getByText('Rename'))
    const field = screen.getByLabelText('Rename Cost')
    await user.clear(field)
    // The spaces around the name are expected to be trimmed before it is saved.
    await user.type(field, ' Price {Enter}')
    expect(onSettings).toHaveBeenLastCalledWith({ columnLabels: { cost: 'Price' } })
    expect(screen.getByRole('button', { name: 'Price column options' })).toHaveFocus()

    await openColumnMenu('Price', user)
    await user.click(screen.getByText('Move right'))
    // The patch lists all column ids, including fixed ones: moving `cost` right swaps it with
    // `prop:size`.
    expect(onSettings).toHaveBeenLastCalledWith({ columnOrder: ['kind', 'name', 'prop:size', 'cost'] })
    await openColumnMenu('Size', user)
    await user.click(screen.getByText('Hide column'))
    expect(onSettings).toHaveBeenLastCalledWith({ columns: { 'prop:size': false } })
    const heads = screen.getAllByRole('columnheader').map((head) => head.textContent)
    expect(heads).toEqual(['Kind', 'Name', 'Price'])
  })

  test('can be sorted but not changed in focus mode', async () => {
    // Stored before rendering, so the table is in focus mode from its first render.
    localStorage.setItem('nuvra:focus-mode', 'true')
    // The add props are passed so that the missing button can only come from focus mode.
    const { user } = renderTable(1, { onSort: vi.fn(), addLabel: 'Add a thing', onAdd: vi.fn() })
    expect(await openColumnMenu('Cost', user)).toEqual(['Sort ascending', 'Sort descending'])
    expect(screen.queryByLabelText('Resize Cost')).toBeNull()
    expect(screen.queryByText('Add a thing')).toBeNull()
  })
})

test('the menu of a row opens from its button and by right click, and Rename focuses the name', async () => {
  const { user } = renderTable(3)
  await user.click(screen.getByRole('button', { name: 'Actions for Thing 1' }))
  expect(screen.getByRole('menu')).toBeVisible()
  await user.keyboard('{Escape}')
  fireEvent.contextMenu(screen.getByText('Thing 2'))
  await user.click(within(screen.getByRole('menu')).getByText('Rename'))
  // The focus is checked only once the menu has gone, since closing it can move the focus too.
  await vi.waitFor(() => expect(screen.queryByRole('menu')).toBeNull())
  expect(screen.getByRole('textbox', { name: 'Name' })).toHaveFocus()
  expect(screen.getByRole('textbox', { name: 'Name' })).toHaveValue('Thing 2')
})

test('a locked page says why no row can be added', async () => {
  const onAdd = vi.fn()
  const { user } = renderTable(0, {
    locked: true,
    addLabel: 'Add a thing',
    onAdd,
    empty: 'Nothing here',
  })
  const add = screen.getByRole('button', { name: 'Add a thing' })
  expect(add).toHaveAttribute('title', 'This page is locked')
  // The button is marked with `aria-disabled` only, so the click does reach it, but no handler is
  // attached.
  await user.click(add)
  expect(onAdd).not.toHaveBeenCalled()
  expect(screen.getByText('Nothing here')).toBeVisible()
})
