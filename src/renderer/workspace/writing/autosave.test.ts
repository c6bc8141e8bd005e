/*
 * Tests drafts made by `createAutosave` against a server that holds its requests until a test
 * answers or refuses them. A test usually fills the list, opens a draft with `write`, edits it and
 * lets the fake clock run with `pause`. It then compares the server's rows, the state of the draft
 * and the id changes collected in `moves`. The order of answers, edits and pauses is what each
 * case is about, so moving a line can turn it into another case.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { tasks } from '@/features/tasks/data'
import { emptyTask, type Task } from '@/features/tasks/model'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { heldServer } from '../../../../test/renderer/heldServer'
import { createAutosave } from './autosave'
import type { Autosave } from './types'
import { discardRefused, retryRefused } from '../records/sending/refused'

let server: ReturnType<typeof heldServer>
let pageId: string
let rows: ReturnType<typeof tasks.page>
let moves: string[]
const drafts: Autosave<Task>[] = []

beforeEach(() => {
  // The fake clock also moves along with the real one, so timers that a test does not advance
  // itself can still fire.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  server = heldServer('/api/tasks/', 'tasks')
  // The query client is shared by all tests, so a new page id keeps a list cached by one test out
  // of the next.
  pageId = randomId('page-')
  rows = tasks.page(pageId)
  moves = []
})
afterEach(() => {
  // `splice(0)` empties the array while handing out its drafts, so the next test starts without
  // them.
  for (const draft of drafts.splice(0)) draft.remove()
  // Refused changes are kept outside the drafts, and would otherwise be there for a later
  // `retryRefused`.
  discardRefused()
  vi.useRealTimers()
})

const list = async (...titles: string[]) => {
  server.add(...titles)
  // The query must be started before `answerAll` and awaited after it: its request is held, so
  // awaiting it first would never end.
  const read = queryClient.query(tasks.listQuery(pageId))
  await server.answerAll()
  await read
}
function write(id: string | null): Autosave<Task> {
  const draft = createAutosave<Task>({
    rows,
    id,
    // Carries the steps of an emptied row over to the row that follows it, so the editor can go on
    // with the same objects.
    createEmpty: (emptied) => emptyTask({ subtasks: emptied?.subtasks ?? [] }),
    isBlank: ({ title }) => !title.trim(),
    // A task without steps gets a blank one with the id "1". Edits that use `step('1', …)` fill in
    // that step.
    complete: (task) => (task.subtasks.length > 0 ? task : { ...task, subtasks: [step('1', '')] }),
    onMove: (from, to) => moves.push(`${name(from)} ${name(to)}`),
  })
  drafts.push(draft)
  return draft
}
/**
 * Temporary ids are random, so they are written as "T", and null as "new". A row that is created
 * and then stored gives "new T" and "T s1".
 */
const name = (id: string | null) => id?.replace(/^tmp-.*/, 'T') ?? 'new'
const step = (id: string, title: string) => ({ id, title, done: false })
const steps = (draft: Autosave<Task>) => draft.row()?.subtasks.map(({ title }) => title)
/**
 * By default just long enough for an edit to be sent: 500 ms after the last edit is too early, 600
 * ms is enough.
 */
const pause = (ms = 600) => vi.advanceTimersByTimeAsync(ms)
const stored = () => server.rows().map(({ title }) => title)

test('creates the row with the first words, and saves later ones under its new id', async () => {
  await list()
  const draft = write(null)
  draft.attach()
  // A title of spaces is blank for `isBlank`, so no row may be created for it.
  draft.edit({ title: ' ' })
  await pause()
  expect(server.open()).toEqual([])

  draft.edit({ title: 'He' })
  await pause(500)
  // Restarts the wait. A second has passed by the next check, but no 500 ms without an edit were
  // exceeded, so nothing is sent.
  draft.edit({ title: 'Hell' })
  await pause(500)
  expect(server.open()).toEqual([])
  await pause(100)
  draft.edit({ title: 'Hello' })
  await pause()
  // "Hello" has waited long enough too, but there is no id to save it under until the POST is
  // answered.
  expect(server.open()).toEqual(['POST'])
  expect(draft.state().savedAt).toBeNull()

  await (await server.request('POST')).answer()
  // The row exists now, but with "Hell". The draft counts as saved once the PATCH with "Hello" is
  // answered as well.
  expect(draft.state().savedAt).toBeNull()
  await (await server.request('PATCH')).answer()
  expect(draft.state()).toMatchObject({ failed: false, savedAt: expect.any(Date) as Date })
  expect(stored()).toEqual(['Hello'])
  expect(moves).toEqual(['new T', 'T s1'])
  expect(draft.is('s1')).toBe(true)
})

test('saves at once when the window loses the focus', async () => {
  await list('A')
  const draft = write('s1')
  draft.attach()
  draft.edit({ title: 'Hello' })
  // No `pause` comes before this, so the event has to cause the request.
  dispatchEvent(new Event('blur'))
  await server.answerAll()
  expect(stored()).toEqual(['Hello'])
})

test('saves every few seconds while the user types without a pause', async () => {
  await list('A')
  const draft = write('s1')
  for (let letters = 1; letters <= 20; letters++) {
    draft.edit({ title: 'A'.repeat(letters) })
    // Shorter than the wait after an edit, so each letter comes before the text has rested. If
    // that wait were the only trigger, the server would still have "A" after these ten seconds.
    await pause(500)
    await server.answerAll()
  }
  expect(String(stored()[0]).length).toBeGreaterThan(12)
})

test.each([
  ['the latest text is saved', (draft: Autosave<Task>) => draft.edit({ title: 'Hello' }), ['Hello']],
  ['an emptied row is deleted', (draft: Autosave<Task>) => draft.edit({ title: '' }), []],
  ['a deleted row stays deleted', (draft: Autosave<Task>) => draft.remove(), []],
])('when the editor closes before the row is created, %s', async (_, change, expected) => {
  await list()
  const draft = write(null)
  const close = draft.attach()
  draft.edit({ title: 'He' })
  // Sends the POST with "He" and leaves it open, so `change` and `close` meet a row that has no id
  // from the server yet.
  await pause()
  change(draft)
  close()
  await server.answerAll()
  expect(stored()).toEqual(expected)
  // The local rows must agree with the server, or a deleted row would still be listed.
  expect(rows.rows().map(({ title }) => title)).toEqual(expected)
})

test('a refused change stays on screen, counts as unsaved, and is sent again with all later ones', async () => {
  await list('A')
  const draft = write('s1')
  draft.attach()
  draft.edit({ subtasks: [step('1', 'one')] })
  await pause()
  await (await server.request('PATCH')).refuse(400)
  await server.answerAll()
  expect(draft.state()).toEqual({ failed: true, savedAt: null })
  expect(steps(draft)).toEqual(['one'])

  draft.edit(({ subtasks }) => ({ subtasks: [...subtasks, step('2', 'two')] }))
  await pause()
  await (await server.request('PATCH')).refuse(400)
  // After nine seconds the steps have still not reached the server. The next attempt comes within
  // the tenth second, without another edit.
  await pause(9_000)
  await server.answerAll()
  expect(server.rows()[0]).not.toHaveProperty('subtasks')
  await pause(1_000)
  await server.answerAll()
  // The attempt contains the steps of both refused changes, not just those of the last one.
  expect(server.rows()[0]?.subtasks).toEqual([step('1', 'one'), step('2', 'two')])
  expect(draft.state()).toMatchObject({ failed: false, savedAt: expect.any(Date) as Date })
})

test('after a lost response, later text is saved as a change of the text that the server may have', async () => {
  await list('A')
  const draft = write('s1')
  draft.attach()
  const update = vi.spyOn(rows.update, 'mutate')
  draft.edit({ notes: 'Call the dcotor' })
  await pause()
  for (let tries = 0; tries < 6; tries++) {
    const request = await server.request('PATCH')
    // The server applies the change, but the draft is told that it failed, as when a response gets
    // lost.
    request.handle()
    await request.refuse(503)
    // Waits 250 ms after the first attempt and twice as long after each further one, up to 8
    // seconds after the sixth. Only then does the draft count as failed.
    await pause(250 * 2 ** tries)
  }
  await server.answerAll()
  expect(draft.state()).toEqual({ failed: true, savedAt: null })
  draft.edit({ notes: 'Call the doctor' })
  await pause()
  await server.answerAll()
  expect(server.rows()[0]).toMatchObject({ notes: 'Call the doctor' })
  // Six requests belong to the first of these two calls. The second one names the misspelt text as
  // `seen`, because the server may have it already; with "" it would look as if somebody else had
  // written that text.
  expect(update.mock.calls.map(([{ seen }]) => seen?.notes)).toEqual(['', 'Call the dcotor'])
  expect(draft.state().failed).toBe(false)
})

test('the user is asked about a refused change once the editor has closed', async () => {
  await list('A')
  const draft = write('s1')
  const close = draft.attach()
  draft.edit({ title: 'A!' })
  await pause()
  draft.edit({ title: 'A!!' })
  close()
  await (await server.request('PATCH')).refuse(403)
  await (await server.request('PATCH')).refuse(403)
  await (await server.request('PATCH')).refuse(403)
  await server.answerAll()
  // An open editor tries again by itself within ten seconds. After closing, a minute passes
  // without a request, and the change waits for `retryRefused`.
  await pause(60_000)
  expect(server.open()).toEqual([])
  retryRefused()
  await server.answerAll()
  expect(stored()).toEqual(['A!!'])
})

test('text in a refused new row counts as saved only once the user has sent the row again', async () => {
  await list()
  const first = write(null)
  const close = first.attach()
  first.edit({ title: 'He' })
  close()
  await (await server.request('POST')).refuse(400)
  await server.answerAll()
  // The refused row is still in the local rows, so another editor can open it and write in it.
  const second = write(rows.rows()[0]?.id ?? '')
  second.attach()
  second.edit({ title: 'Hello' })
  await pause()
  expect(second.state()).toEqual({ failed: true, savedAt: null })
  retryRefused()
  await server.answerAll()
  expect(stored()).toEqual(['Hello'])
  // Hands the draft the rows as they are after the retry, before its state is compared.
  second.refresh(rows.rows())
  expect(second.state()).toEqual({ failed: false, savedAt: expect.any(Date) as Date })
})

test('a new row that was refused is sent again with the latest text, and is created once', async () => {
  await list()
  const draft = write(null)
  draft.attach()
  draft.edit({ title: 'He' })
  await pause()
  const first = await server.request('POST')
  // The row is created although the answer says it was refused. Sending it again must find this
  // row and not add a second one.
  first.handle()
  await first.refuse(403)
  draft.edit({ title: 'Hello' })
  await pause()
  await server.answerAll()
  expect(stored()).toEqual(['Hello'])
  expect(moves).toEqual(['new T', 'T s1'])
})

test('a new row that was too long is created with the shorter text that follows', async () => {
  await list()
  const draft = write(null)
  draft.attach()
  draft.edit({ title: 'Far too long' })
  await pause()
  await (await server.request('POST')).refuse(400)
  draft.edit({ title: 'Short' })
  await pause()
  // The row was never created, so the shorter text needs another POST, not a PATCH.
  expect((await server.request('POST')).body).toMatchObject({ title: 'Short' })
  await server.answerAll()
  expect(stored()).toEqual(['Short'])
  expect(draft.state()).toMatchObject({ failed: false, savedAt: expect.any(Date) as Date })
  // A single "new T" shows that the second attempt did not start over with a move from the address
  // of a new row.
  expect(moves).toEqual(['new T', 'T s1'])
})

test('shows what others have stored, or merges it if there are unsaved edits', async () => {
  await list('A')
  const draft = write('s1')
  draft.attach()
  const saveElsewhere = async (subtasks: Task['subtasks']) => {
    // Changes the row on the server directly, as another window would. `staleTime: 0` makes the
    // query fetch the list again despite the cached one, and `refresh` passes the result on.
    Object.assign(server.rows()[0] ?? {}, { subtasks })
    const read = queryClient.query({ ...tasks.listQuery(pageId), staleTime: 0 })
    await server.answerAll()
    await read
    draft.refresh(rows.rows())
  }
  await saveElsewhere([step('1', 'one'), step('2', 'two')])
  expect(steps(draft)).toEqual(['one', 'two'])
  const [, second] = draft.row()?.subtasks ?? []

  draft.edit(({ subtasks }) => ({ subtasks: subtasks.with(0, step('1', 'one!')) }))
  await saveElsewhere([step('1', 'one'), step('2', 'two'), step('3', 'three')])
  // While an edit is unsaved, the third step is held back. It joins the draft once the edit has
  // been saved.
  expect(steps(draft)).toEqual(['one!', 'two'])
  await pause()
  await server.answerAll()
  expect(steps(draft)).toEqual(['one!', 'two', 'three'])
  // The same object, not an equal one: a merge must leave steps alone that it did not change.
  expect(draft.row()?.subtasks[1]).toBe(second)
})

test('keeps the text of both windows when another one has saved first', async () => {
  await list('A')
  const draft = write('s1')
  draft.attach()
  draft.edit({ subtasks: [step('1', 'mine')] })
  await pause()
  const late = await server.request('PATCH')
  // The other window's step reaches the server while the PATCH is held, so status 412
  // (precondition failed) fits: the draft's change was based on an older row. The draft then sends
  // both steps, the stored one first.
  Object.assign(server.rows()[0] ?? {}, { subtasks: [step('2', 'theirs')] })
  await late.refuse(412)
  await server.answerAll()
  expect(server.rows()[0]?.subtasks).toEqual([step('2', 'theirs'), step('1', 'mine')])
  expect(steps(draft)).toEqual(['theirs', 'mine'])
  expect(draft.state().failed).toBe(false)
})

test('deletes an emptied row, and continues with a new one', async () => {
  await list('A')
  const draft = write('s1')
  draft.attach()
  draft.edit({ subtasks: [step('1', '')], title: '' })
  const subtasks = draft.row()?.subtasks
  await pause()
  await server.answerAll()
  expect(stored()).toEqual([])
  // The row is deleted, but the draft keeps its very array of steps through `createEmpty`.
  expect(draft.row()?.subtasks).toBe(subtasks)
  draft.edit({ title: 'B' })
  await pause()
  await server.answerAll()
  expect(stored()).toEqual(['B'])
  // The draft goes from the deleted row to the address of a new one, and gets a temporary id only
  // when "B" is written.
  expect(moves).toEqual(['s1 new', 'new T', 'T s2'])
})

test.each(['once it is stored', 'while it is being created'])(
  'when a new row is emptied %s, `onMove` gets the id that the row has by then',
  async (when) => {
    await list()
    const draft = write(null)
    draft.attach()
    for (const title of ['A', '', 'B']) {
      draft.edit({ title })
      await pause()
      // In the second case the POST with "A" is still open when the title is emptied. Both cases
      // expect the same moves: the temporary id becomes "s1" before the row is given up, so "T
      // new" never occurs.
      if (title !== 'A' || when === 'once it is stored') await server.answerAll()
    }
    expect(stored()).toEqual(['B'])
    expect(moves).toEqual(['new T', 'T s1', 's1 new', 'new T', 'T s2'])
  },
)

test('text that is typed into a row that somebody has deleted is saved as a new row', async () => {
  await list('A')
  const draft = write('s1')
  draft.attach()
  draft.edit({ title: 'A, and' })
  await pause()
  draft.edit({ title: 'A, and more' })
  await (await server.request('PATCH')).refuse(404)
  await server.answerAll()
  // Lets timers that are due now run, so that the request for the new row is there for the second
  // `answerAll`.
  await pause(0)
  await server.answerAll()
  // The server was only made to answer 404 and may still list the old row, so the new one is
  // looked for among all titles.
  expect(stored()).toContain('A, and more')
  // The draft moves straight from "s1" to a temporary id. A stop at "new" would mean that the row
  // was emptied, but here its text lives on.
  expect(moves).toEqual(['s1 T', 'T s2'])
})
