/*
 * Runs a block store on a draft with two sheets and logs each notification under the block's id,
 * or as "list" for the null subscription. The store has to be connected before the edits, because
 * its listeners run from the update that `connect` subscribes to the draft.
 */
import { expect, test, vi } from 'vitest'
import { randomId } from '@/lib/randomId'
import { createAutosave } from '@/workspace/writing/autosave'
import { notes } from '../../data'
import { emptyBlock, emptyNote, emptySheet, isBlankNote, type Note } from '../../model'
import { patchBlock, splitBlock } from './blockEdits'
import { createBlockStore } from './blockStore'

test('typing notifies only the listeners of its block, and a new block also notifies those of the list', () => {
  const blocks = ['a', 'b', 'c'].map((id) => emptyBlock('text', { id, text: id }))
  const sheet = emptySheet('A', blocks)
  const draft = createAutosave<Note>({
    rows: notes.page(randomId('p')),
    id: null,
    createEmpty: () => emptyNote({ sheets: [sheet, emptySheet('B')] }),
    isBlank: isBlankNote,
  })
  const store = createBlockStore(draft, sheet.id)
  const notified = vi.fn<(what: string) => void>()
  for (const id of [null, 'a', 'b', 'c']) store.subscribe(id, () => notified(id ?? 'list'))
  const disconnect = store.connect()

  store.change(patchBlock(store.blocks(), 'b', { text: 'bb' }).blocks)
  expect(notified.mock.calls).toEqual([['b']])
  // The title is outside the sheet's blocks, so the store finds the same array and returns early.
  draft.edit({ title: 'Title' })
  expect(notified).toHaveBeenCalledTimes(1)
  // The ids change, so the list hears first; then "b" does, as its text was cut.
  store.change(splitBlock(store.blocks(), 'b', 1).blocks)
  expect(notified.mock.calls).toEqual([['b'], ['list'], ['b']])
  disconnect()
  // Otherwise the draft would try to save itself forever.
  draft.remove()
})
