/*
 * Tests the toolbar of a table through clicks and keys, inside a workspace with tabs.
 * `renderToolbar` plays the part of the page: it holds the filters, sort and query, merges what
 * the toolbar reports, and records each report in a mock. The tests can therefore check both what
 * was reported and what the toolbar shows afterwards.
 */
import { screen, within } from '@testing-library/react'
import { useState } from 'react'
import { describe, expect, test, vi } from 'vitest'
import { renderInWorkspace } from '../../../../../test/renderer/render'
import { TableToolbar, type TableToolbarProps } from './TableToolbar'
import { type FilterGroup } from './filters'
import { type SortRule } from '@/components/table/types'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { useTabState } from '@/workspace/tabState'

/**
 * One field for each kind of condition: a single choice that may be null, and a list.
 */
interface Filters {
  due: string | null
  tags: string[]
}

/**
 * Serves both as the default starting filters and as `emptyFilters`.
 */
const NONE: Filters = { due: null, tags: [] }
/**
 * Neither group says how it is cleared, so the tests rely on the defaults: null for the single
 * choice, an empty list for the other.
 */
const GROUPS: FilterGroup[] = [
  {
    key: 'due',
    label: 'Due date',
    single: true,
    options: [
      { id: 'today', label: 'Today' },
      { id: 'late', label: 'Overdue' },
    ],
  },
  {
    key: 'tags',
    label: 'Tag',
    options: [
      { id: 'home', label: 'Home', color: 'red' },
      { id: 'work', label: 'Work' },
    ],
  },
]
/**
 * Just two fields, so two rules use them all up and the messages of the empty pickers can be
 * reached.
 */
const FIELDS = [
  { id: 'due', label: 'Due date' },
  { id: 'title', label: 'Title' },
]

/**
 * In `props`, `filters`, `sorts` and `query` are only starting values, because `Host` sets its own
 * after the spread. Props placed before the spread, such as `groups` or `onAdd`, are really
 * replaced; a custom `onAdd` would bypass the `add` mock.
 */
function renderToolbar(width: number, props: Partial<TableToolbarProps<Filters>> = {}) {
  const callbacks = { filters: vi.fn(), sorts: vi.fn(), query: vi.fn(), add: vi.fn() }
  function Host() {
    const [filters, setFilters] = useState(props.filters ?? NONE)
    const [sorts, setSorts] = useState<readonly SortRule[]>(props.sorts ?? [])
    // Unlike the filters and the sort, the query is stored for each tab, which the test with two
    // tabs depends on.
    const [query, setQuery] = useTabState('query', props.query ?? '')
    const { tabs, activeId, newTab, setActiveId } = useTabs()
    // Undefined while there is one tab, so the first click on "Other tab" creates a second one and
    // later clicks switch between the two.
    const other = tabs.find(({ id }) => id !== activeId)
    return (
      <>
        <button onClick={() => (other ? setActiveId(other.id) : newTab())}>Other tab</button>
        <TableToolbar
          width={width}
          noun="task"
          groups={GROUPS}
          emptyFilters={NONE}
          sortFields={FIELDS}
          describeSorts={(rules) => rules.map(({ field }) => field).join(', then ') || 'Manual'}
          onAdd={callbacks.add}
          onToggleFullWidth={() => undefined}
          onOpenSettings={() => undefined}
          {...props}
          filterCount={filters.tags.length + (filters.due ? 1 : 0)}
          filters={filters}
          onFilters={(partial) => {
            callbacks.filters(partial)
            // The toolbar sends only the changed fields. Without the merge, choosing a tag would
            // drop the due date.
            setFilters({ ...filters, ...partial })
          }}
          sorts={sorts}
          onSorts={(rules) => {
            callbacks.sorts(rules)
            setSorts(rules)
          }}
          query={query}
          onQuery={(text) => {
            callbacks.query(text)
            setQuery(text)
          }}
        />
      </>
    )
  }
  return { ...callbacks, ...renderInWorkspace(<Host />) }
}

/**
 * Throws unless exactly one button matches. A string has to equal the whole accessible name, so
 * "Filter" does not find "Filter, 2".
 */
const button = (name: string | RegExp) => screen.getByRole('button', { name })

// The widths sit at the limits of the toolbar: 419 is one pixel too narrow for the add label, and
// 420, 520 and 860 are the first widths at which something more is shown.
test.each([
  { width: 419, add: '', full: false, filter: '' },
  { width: 420, add: 'New task', full: false, filter: '' },
  { width: 520, add: 'New task', full: true, filter: '' },
  { width: 860, add: 'New task', full: true, filter: 'Filter' },
])(
  'at $width px the labels are $add and $filter, and there is a full-width button: $full',
  ({ width, add, full, filter }) => {
    renderToolbar(width)
    // The button is found by its accessible name, which stays when the visible label is hidden;
    // only the text content depends on the width.
    expect(button('New task')).toHaveTextContent(new RegExp(`^${add}$`))
    expect(button('Filter')).toHaveTextContent(new RegExp(`^${filter}$`))
    // `queryAllByRole` returns an empty list for a missing button, where `getByRole` would throw.
    expect(screen.queryAllByRole('button', { name: 'Full width' })).toHaveLength(full ? 1 : 0)
  },
)

describe('the search', () => {
  test('updates the query with every key, and clears it when it closes', async () => {
    const { user, query } = renderToolbar(900)
    await user.click(button('Search tasks'))
    await user.keyboard('ink')
    expect(query.mock.calls.flat()).toEqual(['i', 'in', 'ink'])
    // A press outside must not close the field while it has a query.
    await user.click(document.body)
    expect(screen.getByRole('textbox')).toHaveValue('ink')
    await user.click(button('Clear search'))
    expect(screen.getByRole('textbox')).toHaveFocus()
    await user.keyboard('x{Escape}')
    expect(query).toHaveBeenLastCalledWith('')
    expect(screen.queryByRole('textbox')).toBeNull()
    expect(button('Search tasks')).toHaveFocus()
  })

  test('closes by a click outside while it is empty', async () => {
    const { user } = renderToolbar(900)
    await user.click(button('Search tasks'))
    await user.click(document.body)
    expect(screen.queryByRole('textbox')).toBeNull()
  })

  test('is open from the start if there is a stored query', () => {
    renderToolbar(900, { query: 'ink' })
    expect(screen.getByRole('textbox')).toHaveValue('ink')
    // A stored query opens the field without taking the focus; only the search button does that.
    expect(document.body).toHaveFocus()
  })

  test('is open only in the tab where it was opened', async () => {
    const { user } = renderToolbar(900)
    await user.click(button('Search tasks'))
    await user.keyboard('ink')
    // Creates a second tab, which has no query of its own. The next click on this button goes back
    // to the first tab.
    await user.click(button('Other tab'))
    expect(screen.queryByRole('textbox')).toBeNull()
    await user.click(button('Other tab'))
    expect(screen.getByRole('textbox')).toHaveValue('ink')
  })
})

describe('filters', () => {
  test('a condition can be added, set, changed and removed', async () => {
    const { user, filters } = renderToolbar(900)
    await user.click(button('Filter'))
    expect(screen.getByText('No conditions yet. Add one to narrow the table.')).toBeVisible()
    await user.click(button('Add condition'))
    await user.click(button('Tag'))
    expect(button(/^Tag\s*is\s*Any$/)).toBeVisible()
    // A condition without a value has not filtered anything yet.
    expect(filters).not.toHaveBeenCalled()

    await user.click(button('Work'))
    await user.click(button('Home'))
    // The values are in the order of the clicks, not in the order of the options, where Home comes
    // first.
    expect(filters).toHaveBeenLastCalledWith({ tags: ['work', 'home'] })
    expect(button(/2 selected$/)).toBeVisible()
    await user.click(button('Work'))
    expect(button(/^Tag\s*is\s*Home$/)).toBeVisible()

    await user.click(button('Add condition'))
    await user.click(button('Due date'))
    // The picker gives the focus back to its button after a pick.
    expect(button('Add condition')).toHaveFocus()
    await user.click(button('Overdue'))
    // The options of a single choice have closed, so the focus must be on the line of the
    // condition.
    expect(button(/^Due date\s*is/)).toHaveFocus()
    expect(filters).toHaveBeenLastCalledWith({ due: 'late' })
    expect(screen.queryByRole('button', { name: 'Today' })).toBeNull()
    await user.click(button(/^Due date\s*is/))
    // Clicking the chosen option again deselects it.
    await user.click(button('Overdue'))
    expect(filters).toHaveBeenLastCalledWith({ due: null })

    await user.click(button('Add condition'))
    expect(screen.getByText('Every field is already filtered')).toBeVisible()
    await user.click(button('Remove the Tag condition'))
    expect(filters).toHaveBeenLastCalledWith({ tags: [] })
    // Closes and reopens the menu: the due date has no value any more, but it was added by hand
    // and must still be listed.
    await user.keyboard('{Escape}')
    await user.click(button('Filter'))
    expect(button(/^Due date\s*is\s*Any$/)).toBeVisible()
  })

  test('a deleted value is shown by its id, and all conditions can be cleared at once', async () => {
    // No option has the id `gone`, as if the tag had been deleted after it was chosen.
    const { user, filters } = renderToolbar(900, { filters: { due: 'today', tags: ['gone'] } })
    // The count is part of the button's name: one due date and one tag make 2.
    await user.click(button('Filter, 2'))
    expect(button(/^Tag\s*is\s*gone$/)).toBeVisible()
    await user.click(button('Clear all'))
    // Compares the whole list of calls, so clearing has to be a single report.
    expect(filters.mock.calls).toEqual([[NONE]])
  })
})

test('sort rules can be added, reversed, replaced and removed', async () => {
  const { user, sorts } = renderToolbar(500, { sorts: [{ field: 'due', dir: 'asc' }] })
  await user.click(button('Sort'))
  await user.click(button('Add sort'))
  await user.click(within(screen.getByRole('dialog')).getByText('Title'))
  expect(sorts).toHaveBeenLastCalledWith([
    { field: 'due', dir: 'asc' },
    { field: 'title', dir: 'asc' },
  ])
  expect(screen.getByText('then')).toBeVisible()
  // The second "Asc" button belongs to the rule for the title. The fallback is there for the type;
  // a click on the body would make the next check fail.
  await user.click(screen.getAllByRole('button', { name: 'Asc' })[1] ?? document.body)
  expect(sorts).toHaveBeenLastCalledWith([
    { field: 'due', dir: 'asc' },
    { field: 'title', dir: 'desc' },
  ])
  await user.click(button('Add sort'))
  // Both fields are in use, so the picker for adding and the one for replacing are empty, each
  // with its own message.
  expect(screen.getByText('Every field is already in the sort')).toBeVisible()
  await user.click(button('Due date'))
  expect(screen.getByText('Nothing else to sort by')).toBeVisible()
  await user.click(button('Remove Due date sort'))
  await user.click(button('Title'))
  await user.click(button('Due date'))
  // The rule for the title was descending, and replacing its field keeps the direction.
  expect(sorts).toHaveBeenLastCalledWith([{ field: 'due', dir: 'desc' }])
  await user.click(button('Clear'))
  expect(sorts).toHaveBeenLastCalledWith([])
})

test('on a locked page search, filters and sort work, and the other buttons say why they do not', async () => {
  const { user, add } = renderToolbar(900, { locked: true })
  // The toolbar passes its click handler even when locked and only sets `aria-disabled`, so this
  // checks that the button holds the click back.
  await user.click(button('New task'))
  expect(add).not.toHaveBeenCalled()
  expect(button('New task')).toHaveAttribute('title', 'This page is locked')
  expect(button('task settings')).toHaveAttribute('title', 'This page is locked')
  await user.click(button('Sort'))
  expect(button('Add sort')).toBeVisible()
})
