/*
 * Follows an uploaded cover through the changes of its note. The picture lies in local storage
 * under a key made from the note's id, so it must be moved, removed or copied whenever the note
 * is. The server is held, which means each step has to be answered before its result is checked.
 */
import { beforeEach, expect, test } from 'vitest'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { imageKey } from '@/workspace/banners'
import { heldServer } from '../../../../test/renderer/heldServer'
import { notes } from './data'
import { coverOwner, emptyNote } from './model'

let server: ReturnType<typeof heldServer>
let pageId: string

beforeEach(async () => {
  server = heldServer('/api/notes/', 'notes')
  pageId = randomId('page-')
  // Starts the query without awaiting it, because it cannot finish until the server has answered.
  const read = queryClient.query(notes.listQuery(pageId))
  await server.answerAll()
  await read
})

test('an uploaded cover stays with its note when the note gets a new id, is restored by undo or is copied with its page', async () => {
  const page = notes.page(pageId)
  const coverOf = (id = '') => localStorage.getItem(imageKey(coverOwner(id)))
  const note = emptyNote({ cover: { type: 'image', posY: 0.5 } })
  localStorage.setItem(imageKey(coverOwner(note.id)), 'picture')
  page.create.mutate(note)
  await server.answerAll()
  const [stored] = page.rows()
  // The picture has left the key of the temporary id and now lies under the id given by the
  // server.
  expect([coverOf(note.id), coverOf(stored?.id)]).toEqual([null, 'picture'])

  // Going from these rows to none removes the note. `revert` returns the opposite change, which is
  // passed back below to undo the removal.
  const removal = page.revert({ before: [], after: [...page.rows()] })
  await server.answerAll()
  expect(coverOf(stored?.id)).toBeNull()
  page.revert(removal)
  await server.answerAll()
  const [back] = page.rows()
  expect(coverOf(back?.id)).toBe('picture')

  // Starts the read of another page without awaiting it. The request is caught so that its row can
  // be changed before the answer.
  notes.provider.list('copy').catch(() => undefined)
  const read = await server.request('GET')
  // Makes the row look like one the server has copied: a new id, with the source named in
  // `copied_from`.
  Object.assign(server.rows()[0] ?? {}, { id: 'by-server', copied_from: back?.id })
  await read.answer()
  expect(coverOf('by-server')).toBe('picture')
})
