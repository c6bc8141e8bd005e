import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { RowName } from '@/components/table/cells/RowName'
import { PROPERTY_TYPES, type PropertyType } from '@/components/table/columns/properties'
import type { RowColumn } from '@/components/table/columns/rowColumn'
import { tasks } from '@/features/tasks/data'
import { TASK_QUERY, type Task } from '@/features/tasks/model'
import { DEFAULT_SETTINGS } from '@/features/tasks/settings'
import { randomId } from '@/lib/randomId'
import type { Page } from '@/workspace/types'
import { heldServer } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../../test/renderer/render'
import { useRowsPage } from '../useRowsPage'
import { RowsTable } from './RowsTable'
import { useRowView } from './useRowView'

/** A table that uses every option of a page type. Its rows are stored as tasks. */

interface Own {
  /** Running totals over the whole list. */
  sums: ReadonlyMap<string, number>
  onLog: (id: string, step: number | 'fill') => void
}

const COLUMNS: readonly RowColumn<Task, Own>[] = [
  {
    id: 'today',
    label: 'Today',
    width: '4.5rem',
    min: 4.5,
    fixed: true,
    cell: ({ id, title }, { onLog }) => (
      <button
        onClick={({ shiftKey }) => onLog(id, shiftKey ? -1 : 1)}
        onContextMenu={(event) => {
          event.preventDefault()
          onLog(id, 'fill')
        }}
      >
        Log {title}
      </button>
    ),
  },
  {
    id: 'title',
    label: 'Title',
    width: 'minmax(14rem, 2fr)',
    min: 14,
    cell: ({ title }) => <RowName name={title} />,
    edit: { text: { read: ({ title }) => title, write: (title) => ({ title }) } },
  },
  {
    id: 'read',
    label: 'Read',
    width: '8rem',
    min: 8,
    cell: ({ id }, { sums }) => `${sums.get(id)} in all`,
    edit: {
      text: ({ needsFocus }) => ({
        read: ({ effortMinutes }) => String(effortMinutes),
        write: (text) => ({ effortMinutes: Number(text) }),
        placeholder: needsFocus ? 'Minutes in' : 'Page',
      }),
    },
  },
]

const MONEY: PropertyType = {
  id: 'money',
  label: 'Money',
  min: 8,
  align: 'tabular',
  parse: (text) => Math.round(Number(text) * 100),
  format: (value) => (typeof value === 'number' ? String(value / 100) : ''),
  show: (value) => `$${(Number(value) / 100).toFixed(2)}`,
}
const TYPES = [...PROPERTY_TYPES, MONEY]
const SETTINGS = { ...DEFAULT_SETTINGS, properties: [{ id: 'price', label: 'Price', type: 'money' }] }

const log = vi.fn()
const GESTURES = {
  add: vi.fn(),
  openDetails: vi.fn(),
  duplicate: vi.fn(),
  remove: vi.fn(),
  keepUntouched: false,
}

function sumsOf(rows: readonly Task[]): ReadonlyMap<string, number> {
  let sum = 0
  return new Map(rows.map(({ id, effortMinutes }) => [id, (sum += effortMinutes ?? 0)]))
}

function Books({ page }: { page: Page }) {
  const rows = useRowsPage<Task>({
    page,
    records: tasks,
    titleOf: ({ title }) => title,
    file: { write: () => '', read: () => ({ count: 0, warnings: [], mergeInto: (page) => page }) },
  })
  const view = useRowView({ rows, query: TASK_QUERY })
  return (
    <RowsTable
      rows={rows}
      view={view}
      gestures={GESTURES}
      columns={COLUMNS}
      context={{ sums: sumsOf(rows.all), onLog: log }}
      menu={(_, __, items) => [items.open, items.rename]}
      settings={SETTINGS}
      onSettings={() => undefined}
      vocabulary={{ items: [], noun: 'genres', section: 'genres' }}
      propertyTypes={TYPES}
      isFaded={({ status }) => status === 'done'}
      bare={false}
      toolbar={() => null}
    />
  )
}

test('cells run their own actions, show totals, and open the editor that their row or property needs', async () => {
  const server = heldServer('/api/tasks/', 'tasks')
  server.add('Dune', 'Emma')
  const [dune, emma] = server.rows()
  Object.assign(dune ?? {}, { effort_minutes: 5, needs_focus: true, properties: { price: 1250 } })
  Object.assign(emma ?? {}, { effort_minutes: 7, status: 'done' })
  const page = aPage(randomId('p'), 'tasks')
  const { user } = renderInWorkspace(<Books page={page} />, { spaces: [aSpace('s', 'Home', [page])] })
  await act(() => server.answerAll())
  const row = (name: string) => screen.getByText(name).closest<HTMLElement>('[data-row-id]') ?? document.body
  await waitFor(() => expect(row('Emma')).toHaveAttribute('data-faded'))
  expect(within(row('Emma')).getByText('12 in all')).toBeVisible()

  const today = screen.getByText('Log Dune')
  await user.click(today)
  fireEvent.click(today, { shiftKey: true })
  fireEvent.contextMenu(today)
  expect(log.mock.calls.map(([, step]) => step as unknown)).toEqual([1, -1, 'fill'])
  expect(screen.queryByRole('menu')).toBeNull()

  await user.click(within(row('Dune')).getByText('5 in all'))
  expect(screen.getByRole('textbox', { name: 'Read' })).toHaveAttribute('placeholder', 'Minutes in')
  await user.keyboard('{Control>}a{/Control}9{Tab}')
  expect(within(row('Emma')).getByText('16 in all')).toBeVisible()
  expect(screen.getByRole('textbox', { name: 'Price' })).toHaveValue('12.5')
  await user.keyboard('{Control>}a{/Control}8{Enter}')
  expect(within(row('Dune')).getByText('$8.00')).toBeVisible()
  await act(() => server.answerAll())
  expect(server.rows()[0]).toMatchObject({ effort_minutes: 9, properties: { price: 800 } })
})
