/*
 * Checks the name and the typed text that `summarizeChange` gives for a change. The first test
 * derives the written fields from a wire form, and the table runs through creations, edits,
 * removals and changes to whole lists.
 */
import { expect, test } from 'vitest'
import { emptyTask, type Task } from '@/features/tasks/model'
import type { WrittenFields } from '../fieldKinds'
import type { PropertyValues, RecordRow } from '../types'
import { textOr } from '@/lib/readers'
import { field, list, ownProperties, picked, text, wireForm } from '../wire/wireForm'
import { summarizeChange } from './summarizeChange'
import type { RowChange } from './rowChange'

/**
 * Leaves out `tags` and `dueDate`, so their values must not appear in any expected text.
 */
const WRITTEN: WrittenFields<Task> = { title: 'text', notes: 'words', subtasks: { title: 'text' } }
const subtask = { id: 's', title: 'Buy brushes', done: false }
const [paint, call] = ['Paint', 'Call'].map((title) => emptyTask({ title })) as [Task, Task]
/**
 * Keeps the id of `paint`, so a list that has one in place of the other counts as one changed
 * task, not two.
 */
const edited = { ...paint, notes: 'Blue', subtasks: [subtask], dueDate: '2026-03-01' }

interface Recipe extends RecordRow {
  ingredients: string
  tools: string[]
  level: string
  steps: { id: string; how: string }[]
  properties: PropertyValues
}

test('finds what was typed by the kinds of the fields, not by their names', () => {
  const steps = list<Recipe['steps'][number]>('steps', { how: 'text' }, { how: textOr('') })
  const fields = { level: picked<string>('level', ''), steps, properties: ownProperties }
  const ingredients = text('ingredients')
  const tools = { ...field<string[]>('tools', []), kind: 'text' } as const
  const { written } = wireForm<Recipe>({ ingredients, tools, ...fields })
  // @ts-expect-error A text has to say whether people type it, or it would be lost with its row.
  wireForm<Recipe>({ ingredients: field('ingredients', ''), tools, ...fields })
  // @ts-expect-error So does a list of texts.
  wireForm<Recipe>({ ingredients, tools: field('tools', []), ...fields })
  // Only some of these values are typed text. The level is picked, and the ids and the property
  // name `from` are not text either, so none of them is expected below.
  const row = {
    id: '1',
    ingredients: 'Flour',
    tools: ['Bowl'],
    level: 'easy',
    steps: [{ id: 's', how: 'Knead' }],
    properties: { from: 'Ada' },
  }
  const { text: typed } = summarizeChange<Recipe>({ kind: 'create', row }, { noun: 'recipe', written })
  expect(typed).toBe('Flour\nBowl\nKnead\nAda')
})

// Each entry holds a change, its name and its text. Where an edit leaves the title alone, the text
// omits "Paint" and has just the new words.
test.each<[RowChange<Task>, string, string]>([
  [{ kind: 'create', row: { ...edited, tags: ['home'] } }, 'New task', 'Paint\nBlue\nBuy brushes'],
  [{ kind: 'edit', id: '1', title: 'Paint', before: paint, after: edited }, '“Paint”', 'Blue\nBuy brushes'],
  [{ kind: 'edit', id: '1', title: '', before: {}, after: { status: 'done' } }, 'Untitled task', ''],
  [{ kind: 'remove', id: '1', before: paint }, 'Deleting “Paint”', ''],
  [{ kind: 'list', before: [paint, call], after: [call, paint] }, 'The order of the tasks', ''],
  [{ kind: 'list', before: [paint, call], after: [edited, call] }, '“Paint”', 'Blue\nBuy brushes'],
  [{ kind: 'list', before: [], after: [paint, call] }, '2 tasks', 'Paint\nCall'],
  [{ kind: 'list', before: [paint, call], after: [] }, 'Deleting 2 tasks', ''],
])('names a change and returns what was typed: %#', (change, name, text) => {
  expect(summarizeChange(change, { noun: 'task', written: WRITTEN })).toEqual({ name, text })
})
