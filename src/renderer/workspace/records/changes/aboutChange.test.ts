import { expect, test } from 'vitest'
import { emptyTask, type Task } from '@/features/tasks/model'
import { aboutChange } from './aboutChange'
import type { RowChange } from './rowChange'

const subtask = { id: 's', title: 'Buy brushes', done: false }
const [paint, call] = ['Paint', 'Call'].map((title) => emptyTask({ title })) as [Task, Task]
const edited = { ...paint, notes: 'Blue', subtasks: [subtask], dueDate: '2026-03-01' }

test.each<[RowChange<Task>, string, string]>([
  [{ kind: 'create', row: { ...edited, tags: ['home'] } }, 'New task', 'Paint\nBlue\nBuy brushes'],
  [{ kind: 'edit', id: '1', title: 'Paint', before: paint, after: edited }, '“Paint”', 'Blue\nBuy brushes'],
  [{ kind: 'edit', id: '1', title: '', before: {}, after: { status: 'done' } }, 'Untitled task', ''],
  [{ kind: 'remove', id: '1', before: paint }, 'Deleting “Paint”', ''],
  [{ kind: 'list', before: [paint, call], after: [call, paint] }, 'The order of the tasks', ''],
  [{ kind: 'list', before: [paint, call], after: [edited, call] }, '“Paint”', 'Blue\nBuy brushes'],
  [{ kind: 'list', before: [], after: [paint, call] }, '2 tasks', 'Paint\nCall'],
  [{ kind: 'list', before: [paint, call], after: [] }, 'Deleting 2 tasks', ''],
])('says what a change is about and what was typed: %#', (change, name, text) => {
  expect(aboutChange(change, 'task')).toEqual({ name, text })
})
