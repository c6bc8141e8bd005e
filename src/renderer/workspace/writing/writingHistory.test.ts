/*
 * Runs the undo history on a plain variable instead of a real autosave, and checks that undo
 * refuses a step that would lose text changed from outside.
 */
import { expect, test } from 'vitest'
import type { Autosave } from './types'
import type { RecordRow } from '../records/types'
import { createWritingHistory } from './writingHistory'

interface Lines extends RecordRow {
  lines: { id: string; text: string }[]
}

test('undo and redo never delete text that another window has written since', () => {
  // Ids are indexes, so splitting the line keeps id 0 and adds id 1.
  const linesOf = (...texts: string[]) => texts.map((text, index) => ({ id: `${index}`, text }))
  let row: Lines = { id: 'r', lines: linesOf('Clay, tools') }
  const stored: Partial<Autosave<Lines>> = {
    row: () => row,
    edit: (patch) => (row = { ...row, ...(typeof patch === 'function' ? patch(row) : patch) }),
  }
  const { draft, undo, redo } = createWritingHistory(stored as Autosave<Lines>, {
    fields: { lines: { text: 'words' } },
  })
  draft.edit({ lines: linesOf('Clay, ', 'tools') })
  undo()
  expect(row.lines).toEqual(linesOf('Clay, tools'))
  redo()
  row = { ...row, lines: linesOf('Clay, ', 'tools and aprons') }
  expect(undo()).toBeNull()
  expect(row.lines).toEqual(linesOf('Clay, ', 'tools and aprons'))
})
