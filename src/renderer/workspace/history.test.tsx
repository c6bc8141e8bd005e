import { act, render, renderHook, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { describe, expect, it } from 'vitest'
import { HistoryProvider, useHistoryStatus, usePageHistory } from './history'
import type { HistoryStatus } from './historyStore'
import type { PageHistory, PageHistoryOptions } from './history'
import { createRowIds } from './records/ids'

type Rows = readonly { id: string }[]

let rows: Rows
let history: PageHistory
let status: HistoryStatus

const page: PageHistoryOptions<Rows[number]>['rows'] = {
  ids: createRowIds(),
  record(edit) {
    const before = rows
    edit()
    return { before, after: rows }
  },
  revert(edit) {
    const before = rows
    if (shown() !== edit.before.map(({ id }) => id).join()) rows = edit.before
    return { before, after: rows }
  },
  canRevert: () => true,
  squash: (first, second) => ({ before: first.before, after: second.after }),
}

function Page({ id = 'p' }: { id?: string }) {
  const bound = usePageHistory({ scopeId: id, rows: page })
  const current = useHistoryStatus(id)
  const capture = () => {
    history = bound
    status = current
  }
  return (
    <div ref={capture}>
      <input aria-label="Name" />
      <div contentEditable suppressContentEditableWarning aria-label="Text" role="textbox" />
      <button aria-label="Elsewhere" />
    </div>
  )
}

const edit = (label: string, next: string, undoGroup?: string) =>
  act(() => history.record(label, () => (rows = [{ id: next }]), undoGroup))
const shown = () => rows.map(({ id }) => id).join()

function open() {
  rows = [{ id: 'R0' }]
  return render(<Page />, { wrapper: HistoryProvider })
}

describe('undo and redo', () => {
  it('go through the edits one by one, and name the next one', () => {
    open()
    edit('add task', 'R1')
    edit('delete task', 'R2')
    act(() => history.undo())
    expect([shown(), status.undoLabel, status.redoLabel]).toEqual(['R1', 'add task', 'delete task'])
    act(() => history.undo())
    expect([shown(), status.canUndo, status.redoLabel]).toEqual(['R0', false, 'add task'])
    act(() => history.undo())
    expect(shown()).toEqual('R0')
    act(() => history.redo())
    expect([shown(), status.redoLabel]).toEqual(['R1', 'delete task'])

    edit('edit task', 'R3')
    expect([status.canRedo, status.undoLabel]).toEqual([false, 'edit task'])
  })

  it('treat edits of the same group as one step, but not after an undo', () => {
    open()
    edit('edit task', 'R1', 'field')
    edit('edit task', 'R2', 'field')
    act(() => history.undo())
    expect([shown(), status.canUndo]).toEqual(['R0', false])
    act(() => history.redo())
    edit('edit task', 'R3', 'field')
    act(() => history.undo())
    expect(shown()).toBe('R2')
  })

  it('ignore an edit that changed nothing', () => {
    open()
    act(() => history.record('edit task', () => undefined))
    expect(status.canUndo).toBe(false)
  })

  it('drop an edit of which nothing is left, and do nothing else', () => {
    open()
    edit('add task', 'R1')
    const before = rows
    edit('edit task', 'R2')
    rows = before
    act(() => history.undo())
    expect([shown(), status.undoLabel, status.canRedo]).toEqual(['R1', 'add task', false])
    act(() => history.undo())
    expect([shown(), status.redoLabel]).toEqual(['R0', 'add task'])
  })

  it('go back fifty edits at most', () => {
    open()
    for (let n = 1; n <= 51; n++) edit('edit task', `R${n}`)
    for (let n = 1; n <= 60; n++) act(() => history.undo())
    expect(shown()).toEqual('R1')
  })

  it('are separate for each page, and stay while another page is shown', () => {
    const { rerender } = open()
    edit('add task', 'R1')
    rerender(<Page id="q" />)
    expect(status.canUndo).toBe(false)
    rerender(<Page />)
    expect(status.undoLabel).toBe('add task')
  })
})

it.each([
  ['{Control>}z{/Control}', 'R1'],
  ['{Meta>}z{/Meta}', 'R1'],
  ['{Control>}zz{/Control}', 'R0'],
  ['{Control>}zzy{/Control}', 'R1'],
  ['{Control>}zz{Shift>}Z{/Shift}{/Control}', 'R1'],
  ['{Control>}zz{Shift>}YY{/Shift}{/Control}', 'R2'],
  ['z', 'R2'],
])('the keys %s lead to %s, but do nothing while the user types in a field', async (keys, row) => {
  const user = userEvent.setup()
  open()
  for (const place of ['Name', 'Text', 'Elsewhere']) {
    rows = [{ id: 'R0' }]
    edit('add task', 'R1')
    edit('delete task', 'R2')
    const at = screen.getByLabelText(place)
    await user.click(at)
    if (place !== 'Elsewhere') {
      await user.keyboard(`a${keys}`)
      expect(shown()).toEqual('R2')
      // Once the field has lost the focus, the user no longer counts as typing in it.
      await user.click(document.body)
      await user.click(at)
    }
    await user.keyboard(keys)
    expect(shown()).toEqual(row)
  }
})

it('throws without its provider', () => {
  expect(() => renderHook(() => useHistoryStatus('p'))).toThrow(
    'history hooks must be used inside <HistoryProvider>',
  )
})
