import { act, render, renderHook, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { describe, expect, it } from 'vitest'
import { HistoryProvider, useHistoryStatus, usePageHistory } from './history'
import type { HistoryStatus } from './historyStore'
import type { PageHistory } from './history'

let rows: string[]
let history: PageHistory
let status: HistoryStatus

function Page({ id = 'p' }: { id?: string }) {
  const bound = usePageHistory<string[]>({
    scopeId: id,
    getSnapshot: () => rows,
    applySnapshot: (next) => {
      rows = next
    },
  })
  const current = useHistoryStatus(id)
  const capture = () => {
    history = bound
    status = current
  }
  return (
    <div ref={capture}>
      <input aria-label="Name" />
      <div contentEditable suppressContentEditableWarning aria-label="Text" role="textbox" />
      <button>Elsewhere</button>
    </div>
  )
}

const edit = (label: string, next: string[]) =>
  act(() => {
    history.record(label)
    rows = next
  })

function open() {
  rows = ['R0']
  return render(<Page />, { wrapper: HistoryProvider })
}

describe('undo and redo', () => {
  it('walk through the edits and name the next one', () => {
    open()
    edit('add task', ['R1'])
    edit('delete task', ['R2'])
    act(() => history.undo())
    expect([rows, status.undoLabel, status.redoLabel]).toEqual([['R1'], 'add task', 'delete task'])
    act(() => history.undo())
    expect([rows, status.canUndo, status.redoLabel]).toEqual([['R0'], false, 'add task'])
    act(() => history.undo())
    expect(rows).toEqual(['R0'])
    act(() => history.redo())
    expect([rows, status.redoLabel]).toEqual([['R1'], 'delete task'])

    edit('edit task', ['R3'])
    expect([status.canRedo, status.undoLabel]).toEqual([false, 'edit task'])
  })

  it('reach back fifty edits', () => {
    open()
    for (let n = 1; n <= 51; n++) edit('edit task', [`R${n}`])
    for (let n = 1; n <= 60; n++) act(() => history.undo())
    expect(rows).toEqual(['R1'])
  })

  it('are kept per page, also while the page is away', () => {
    const { rerender } = open()
    edit('add task', ['R1'])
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
])('the keys %s lead to %s, but never out of a field', async (keys, row) => {
  const user = userEvent.setup()
  open()
  edit('add task', ['R1'])
  edit('delete task', ['R2'])
  for (const field of ['Name', 'Text']) {
    await user.click(screen.getByLabelText(field))
    await user.keyboard(keys)
    expect(rows).toEqual(['R2'])
  }
  await user.click(screen.getByText('Elsewhere'))
  await user.keyboard(keys)
  expect(rows).toEqual([row])
})

it('needs its provider', () => {
  expect(() => renderHook(() => useHistoryStatus('p'))).toThrow(
    'history hooks must be used inside <HistoryProvider>',
  )
})
