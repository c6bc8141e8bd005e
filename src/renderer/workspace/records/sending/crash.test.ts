/*
 * Plays several windows of the app in one process and checks what becomes of changes that the
 * server has not confirmed when their window crashes. Each window gets its own copy of the
 * modules, and the windows share local storage, the fake locks and one server whose responses a
 * test releases one by one. A typical test makes a change, lets more than a second pass so that
 * the change is stored, crashes window 1 and opens another window. It then compares the rows on
 * the server, the entries still stored and the questions put to the user.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Task } from '@/features/tasks/model'
import { heldServer } from '../../../../../test/renderer/heldServer'
import { fakeLocks } from '../../../../../test/renderer/locks'
import { fillStorage } from '../../../../../test/renderer/storage'
import type { RowCollection } from '../rowCollection'

let server: ReturnType<typeof heldServer>
let locks: ReturnType<typeof fakeLocks>
/**
 * These functions belong to the modules of one window, so they keep working on that window after
 * others have been opened.
 */
interface TestWindow {
  page: RowCollection<Task>
  discard: () => void
  leave: () => void
  /** Reads the list until the window waits for the server to respond to a change. */
  read: () => Promise<void>
}
let windows: TestWindow[]
/** Closes the editor of a test. */
let detach: (() => void) | undefined

beforeEach(() => {
  // With `shouldAdvanceTime` the fake clock also runs along with real time, so code that waits for
  // a timer does not hang between two calls of `pause`.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  server = heldServer('/api/tasks/', 'tasks')
  // The tests rely on the ids that follow from this: A is `s1`, B is `s2`, and a row created later
  // becomes `s3`.
  server.add('A', 'B')
  locks = fakeLocks()
  windows = []
})
afterEach(async () => {
  // Otherwise these windows would store their changes again in the tests of other files.
  detach?.()
  // Without this, a later test that opens no editor would detach the old one again.
  detach = undefined
  for (const { leave } of windows) leave()
  await server.answerAll()
})

/** With new modules, each window knows only what is stored. */
async function openWindow(account = 'u1'): Promise<TestWindow> {
  // Windows are numbered from 1 in the order they are opened, so `locks.crash(1)` means the first
  // window of a test.
  const id = windows.length + 1
  locks.use(id)
  // Only imports that run after this line get new modules. That is why the app's code is imported
  // dynamically, and why an `await import` in a test yields the modules of the window that was
  // opened last.
  vi.resetModules()
  await (await import('@/lib/server/session')).setAccountId(account)
  const { tasks } = await import('@/features/tasks/data')
  const { queryClient } = await import('@/lib/queryClient')
  const { discardRefused, leaveRefused } = await import('./refused')
  const opened = {
    page: tasks.page('p'),
    discard: discardRefused,
    leave: leaveRefused,
    // Selects this window's locks again, because another window may have been opened since. The
    // query is not awaited: the list is read after the changes of earlier windows have been sent,
    // and their responses are held back, so awaiting it here could block the test.
    async read() {
      locks.use(id)
      void queryClient.query({ ...tasks.listQuery('p'), staleTime: 0 })
      await vi.advanceTimersByTimeAsync(10)
      // One answered read can lead to another, so the open requests are looked up again each time.
      // Requests that write are left open for the test.
      while (server.open().includes('GET')) await (await server.request('GET')).answer()
    },
  }
  // Registered before the first read, so that `afterEach` also leaves a window whose read has
  // failed.
  windows.push(opened)
  await opened.read()
  return opened
}
const changes = () => server.open().filter((request) => request !== 'GET')
/**
 * Each unconfirmed change has a key of its own, so the number of keys is the number of stored
 * changes.
 */
const stored = () => Object.keys(localStorage).filter((key) => key.startsWith('nuvra:unsent-changes'))
const pause = (ms: number) => vi.advanceTimersByTimeAsync(ms)

// The first edit is answered after 900 ms, and the 5 seconds that follow show that no late timer
// stores it. The second is still open after 1100 ms, so it is stored until its response arrives.
test('a change is stored only if it has no response after a second, and removed once it has one', async () => {
  const { page } = await openWindow()
  const write = vi.spyOn(Storage.prototype, 'setItem')
  page.update.mutate({ id: 's1', patch: { title: 'A1' } })
  await pause(900)
  await (await server.request('PATCH')).answer()
  await pause(5000)
  expect(write).not.toHaveBeenCalled()

  page.update.mutate({ id: 's1', patch: { title: 'A2' } })
  await pause(1100)
  expect(stored()).toHaveLength(1)
  await (await server.request('PATCH')).answer()
  expect(stored()).toEqual([])
})

test('a change of half a megabyte is stored when the user pauses', async () => {
  const { page } = await openWindow()
  // Five characters times 100,000 make the half megabyte.
  page.update.mutate({ id: 's1', patch: { notes: 'long '.repeat(100_000) } })
  // Five rounds of 500 ms are 2.5 seconds, well over the second after which a small change is
  // stored. The key presses put it off, and it is stored only once 2.1 seconds have passed without
  // one.
  for (let keys = 0; keys < 5; keys++) {
    await pause(500)
    dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }))
  }
  expect(stored()).toEqual([])
  await pause(2100)
  expect(stored()).toHaveLength(1)
})

test('when a window crashes, exactly one of the others sends its changes, and none does before', async () => {
  const first = await openWindow()
  first.page.update.mutate({ id: 's1', patch: { title: 'A1' } })
  await pause(1100)
  const others = [await openWindow(), await openWindow(), await openWindow('u2')]
  expect(changes()).toEqual(['PATCH s1/'])

  locks.crash(1)
  await Promise.all(others.map(({ read }) => read()))
  // The first entry is the request of the crashed window, which is still open. Three windows have
  // read the list since, but only one more request was sent.
  expect(changes()).toEqual(['PATCH s1/', 'PATCH s1/'])
})

test('an edit of a new row finds the row after a crash, although the row was created in between', async () => {
  const { page } = await openWindow()
  const { emptyTask } = await import('@/features/tasks/model')
  const row = emptyTask({ title: 'C' })
  page.create.mutate(row)
  page.update.mutate({ id: row.id, patch: { title: 'C1' } })
  await pause(1100)
  await (await server.request('POST')).answer()
  // The row has been created as `s3`, but the edit is still open. The next window has to send it
  // to `s3` too, not to the id that the row had before it was stored.
  expect(changes()).toEqual(['PATCH s3/'])
  locks.crash(1)
  await openWindow()
  expect(changes()).toEqual(['PATCH s3/', 'PATCH s3/'])
})

test('an edit that was restored late finds its new row, which another window has created by then', async () => {
  const { page } = await openWindow()
  const { emptyTask } = await import('@/features/tasks/model')
  const row = emptyTask({ title: 'C' })
  page.create.mutate(row)
  page.update.mutate({ id: row.id, patch: { notes: 'Typed' } })
  await pause(1100)
  // The new row and its edit are stored separately. Taking the edit out lets the second window
  // create the row without knowing of the edit, which is put back for the third window. By then
  // its id has to be translated into the server's id.
  const [key = ''] = stored().filter((each) => localStorage.getItem(each)?.includes('Typed'))
  const edit = localStorage.getItem(key) ?? ''
  localStorage.removeItem(key)
  locks.crash(1)
  server.forget()
  await openWindow()
  await server.answerAll()

  localStorage.setItem(key, edit)
  await openWindow()
  await server.answerAll()
  expect(server.rows()[2]).toMatchObject({ title: 'C', notes: 'Typed' })
  expect(stored()).toEqual([])
})

// If the server has the first save, the window does not know it, because no response arrives.
// Sending the text again must then not insert the same words a second time.
describe.each([false, true])('text that saves itself (the server has the first save: %s)', (isHandled) => {
  test.each([
    ['a row', 's1'],
    ['a new row', null],
  ])('in %s is complete after a crash, and contains no word twice', async (_, id) => {
    const { page } = await openWindow()
    const { createAutosave } = await import('../../writing/autosave')
    const { emptyTask } = await import('@/features/tasks/model')
    const draft = createAutosave<Task>({
      rows: page,
      id,
      createEmpty: () => emptyTask({ title: 'C', createdAt: '2026-03-01T08:00:00Z' }),
      isBlank: ({ notes }) => notes === '',
    })
    detach = draft.attach()
    draft.edit({ notes: 'Call the dcotor' })
    await pause(700)
    const save = await server.request(id ? 'PATCH' : 'POST')
    // The server applies the save, but the window gets no response.
    if (isHandled) save.handle()
    draft.edit({ notes: 'Call the doctor and' })
    await pause(500)
    draft.edit({ notes: 'Call the doctor and Ben' })
    // Gives the last version of the text time to be stored. The crash would otherwise lose it.
    await pause(1100)
    locks.crash(1)
    server.forget()

    await openWindow()
    await server.answerAll()
    // A and B have no notes, so exactly one row may be left here. A new row that was created twice
    // would show up as a second one.
    const written = server.rows().filter(({ notes }) => notes)
    expect(written).toMatchObject([{ notes: 'Call the doctor and Ben' }])
    expect(stored()).toEqual([])
  })
})

test('text that saves itself is stored a second after it was typed, also when its save has begun since', async () => {
  const { page } = await openWindow()
  const { createAutosave } = await import('../../writing/autosave')
  const { emptyTask } = await import('@/features/tasks/model')
  const draft = createAutosave<Task>({ rows: page, id: 's1', createEmpty: emptyTask, isBlank: () => false })
  detach = draft.attach()
  draft.edit({ notes: 'Call the doctor' })
  // The second counts from the typing. If it counted from the start of the save, nothing would be
  // stored yet after 1010 ms.
  await pause(1010)
  expect(changes()).toEqual(['PATCH s1/'])
  expect(stored().map((key) => localStorage.getItem(key))).toEqual([expect.stringContaining('doctor')])
})

test('without room in local storage, the user is told once, and can go on', async () => {
  const { page } = await openWindow()
  const { useNoRoom, dismissNoRoom } = await import('./noRoom')
  const { renderHook, act } = await import('@testing-library/react')
  const isTold = renderHook(useNoRoom).result
  fillStorage()
  for (const title of ['A1', 'A2']) {
    page.update.mutate({ id: 's1', patch: { title } })
    await act(() => pause(1100))
    // Both edits fail to be stored, but only the first one brings up the message. After it is
    // dismissed, the second stays silent, and both still reach the server.
    expect(isTold.current).toBe(title === 'A1')
    act(dismissNoRoom)
  }
  await server.answerAll()
  expect(server.rows()[0]).toMatchObject({ title: 'A2' })
})

// Each case gives the stored text, the number of reports for `u1`, and the text shown. The account
// can be read from an entry that is cut off later, which decides who may see it.
test.each([
  [
    'with its text to its author',
    '{"id":"x","account":"u1","change":"Wor',
    1,
    '{"id":"x","account":"u1","change":"Wor',
  ],
  ['without its text if the author is unknown', '{"cha', 1, ''],
  ['to nobody else', '{"id":"x","account":"u2","change":"Wor', 0, undefined],
])('a stored change that is damaged is reported %s, and stays stored', async (_, text, count, shown) => {
  localStorage.setItem('nuvra:unsent-changes:x', text)
  const { discard } = await openWindow()
  const { renderHook, act } = await import('@testing-library/react')
  const { reportDamaged } = await import('./resume')
  const { useRefused } = await import('./refused')
  await reportDamaged()
  const { result } = renderHook(useRefused)
  expect(result.current).toHaveLength(count)
  expect(result.current[0]?.entry?.summary().text).toBe(shown)
  expect(localStorage.getItem('nuvra:unsent-changes:x')).toBe(text)
  act(discard)
  // Discarding removes an entry that was reported (1 - 1 = 0). The one of another account was not
  // reported, so it stays (1 - 0 = 1).
  expect(stored()).toHaveLength(1 - count)
})

describe('changes that have failed, because the server did not respond', () => {
  /** No request gets a response, until all changes have failed. `handled`: the server applies them nevertheless. */
  async function fail({ handled = false } = {}) {
    // Refuses whatever is open in 40 rounds of 500 ms, so that the retries fail as well. The inner
    // loop looks up the open requests after each refusal, because one can make way for the next.
    for (let waited = 0; waited < 20_000; waited += 500) {
      for (let [next] = server.open(); next; [next] = server.open()) {
        const request = await server.request(next.split(' ')[0] ?? '')
        if (handled) request.handle()
        await request.refuse(503)
      }
      await pause(500)
    }
  }
  /** Crashes the window and opens another one. Returns the names of the changes that this one asks about. */
  async function restart() {
    // A change made just before is stored only after a second, so the crash has to wait for that.
    await pause(1100)
    locks.crash(1)
    server.forget()
    await openWindow()
    await server.answerAll()
    const { renderHook } = await import('@testing-library/react')
    const { useRefused } = await import('./refused')
    return renderHook(useRefused).result.current.map(({ entry }) => entry?.summary().name)
  }
  const save = async ({ page }: TestWindow, patch: Partial<Task>) => {
    page.update.mutate({ id: 's1', patch })
    await server.answerAll()
  }
  // The id stays the same, so two calls give two states of one subtask, not two subtasks.
  const subtasks = (title: string) => [{ id: 'b', title, done: false }]

  test.each<[string, (page: RowCollection<Task>) => unknown, string]>([
    ['a deletion', (page) => page.delete.mutate('s1'), 'Deleting “A”'],
    ['a move', (page) => page.move.mutate({ row: page.rows()[0] as Task, toPageId: 'q' }), 'Moving “A”'],
    ['an undo', (page) => page.revert({ before: [], after: page.rows().slice(0, 1) }), 'Deleting “A”'],
  ])('%s waits for the user, who may have gone on working', async (_, change, question) => {
    const window = await openWindow()
    change(window.page)
    await fail()
    // This edit is confirmed after the deletion or move has failed. Sending that again without
    // asking would remove a row with newer content. The question still uses the old name, “A”.
    await save(window, { title: 'A1' })
    expect(await restart()).toEqual([question])
    expect(server.rows()).toMatchObject([{ title: 'A1' }, { title: 'B' }])
  })

  test('a deletion whose response was lost is not mentioned any more', async () => {
    const { page } = await openWindow()
    page.delete.mutate('s1')
    // The row is gone from the server's list, which is how `isObsolete` recognises that the
    // deletion was made.
    await fail({ handled: true })
    expect(await restart()).toEqual([])
    expect(stored()).toEqual([])
  })

  test('a new row that was deleted before it was sent stays deleted', async () => {
    const { page } = await openWindow()
    const { emptyTask } = await import('@/features/tasks/model')
    const [kept, dropped] = [emptyTask({ title: 'C' }), emptyTask()]
    page.create.mutate(kept)
    page.create.mutate(dropped)
    page.update.mutate({ id: dropped.id, patch: { title: 'D' } })
    page.delete.mutate(dropped.id)
    await fail()
    expect(await restart()).toEqual([])
    expect(server.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C'])
  })

  test('a new row has the name that it got after it had failed', async () => {
    const { page } = await openWindow()
    const { emptyTask } = await import('@/features/tasks/model')
    const row = emptyTask({ title: 'C' })
    page.create.mutate(row)
    await fail()
    page.update.mutate({ id: row.id, patch: { title: 'C1' } })
    expect(await restart()).toEqual([])
    expect(server.rows().map(({ title }) => title)).toEqual(['A', 'B', 'C1'])
  })

  test('a new order is not mentioned any more once the user has repeated it', async () => {
    const { page } = await openWindow()
    const reverse = () => page.reorder.mutate(['s2', 's1'])
    reverse()
    await fail()
    reverse()
    await server.answerAll()
    expect(await restart()).toEqual([])
    expect(server.rows().map(({ title }) => title)).toEqual(['B', 'A'])
  })

  test('an old question does not keep other rows waiting', async () => {
    const { page } = await openWindow()
    page.delete.mutate('s1')
    await fail()
    page.delete.mutate('s2')
    await fail({ handled: true })
    const row = { ...(page.rows()[0] as Task), id: 'tmp-1', title: '' }
    page.create.mutate(row)
    page.update.mutate({ id: 'tmp-1', patch: { title: 'C' } })
    expect(await restart()).toEqual(['Deleting “A”'])
    expect(server.rows()).toMatchObject([{ title: 'A' }, { title: 'C' }])
  })

  describe.each([false, true])('of two edits, of which the server has the first (%s)', (handled) => {
    test.each<[string, Partial<Task>, Partial<Task>]>([
      ['title', { title: 'A1' }, { title: 'A2' }],
      ['value in a column of the user', { properties: { size: 'S' } }, { properties: { size: 'M' } }],
      ['subtask', { subtasks: subtasks('B1') }, { subtasks: subtasks('B2') }],
    ])('the last %s wins', async (_, first, last) => {
      const window = await openWindow()
      // Gives the row a size and a subtask first, so that the two edits change existing entries
      // instead of adding them.
      await save(window, { properties: { size: 'L' }, subtasks: subtasks('B') })
      window.page.update.mutate({ id: 's1', patch: first })
      await fail({ handled })
      window.page.update.mutate({ id: 's1', patch: last })
      await fail()
      expect(await restart()).toEqual([])
      expect(server.rows()[0]).toMatchObject(last)
    })
  })

  test('the last edit wins, although only the first one was stored when both were tried again', async () => {
    const { page } = await openWindow()
    for (const title of ['A1', 'A2']) {
      page.update.mutate({ id: 's1', patch: { title } })
      await fail()
    }
    ;(await import('./refused')).retryRefused()
    // Only the retry of A1 gets through, and A2 fails again. The next window finds A1 on the
    // server and has to recognise it as the user's own earlier value, not as a conflict.
    await server.answerUntil('PATCH')
    await (await server.request('PATCH')).answer()
    await fail()
    expect(await restart()).toEqual([])
    expect(server.rows()[0]).toMatchObject({ title: 'A2' })
  })

  test('an edit waits for the user if the same field has been edited since', async () => {
    const window = await openWindow()
    window.page.update.mutate({ id: 's1', patch: { title: 'A1' } })
    window.page.update.mutate({ id: 's1', patch: { notes: 'Typed' } })
    await fail()
    // The title ends up as “A” again, the value that the failed edit started from. Comparing
    // values alone would miss that it was edited in between. The notes were not touched, so that
    // edit is sent without a question.
    for (const title of ['A2', 'A']) await save(window, { title })
    expect(await restart()).toEqual(['“A”'])
    expect(server.rows()[0]).toMatchObject({ title: 'A', notes: 'Typed' })
  })

  test('an edit does not wait if only other entries of the same map have been edited since', async () => {
    const window = await openWindow()
    window.page.update.mutate({ id: 's1', patch: { properties: { size: 'L' } } })
    await fail()
    await save(window, { properties: { colour: 'red' } })
    expect(await restart()).toEqual([])
    expect(server.rows()[0]).toMatchObject({ properties: { colour: 'red', size: 'L' } })
  })

  test('an edit that is tried again does not replace a later one', async () => {
    const { page } = await openWindow()
    page.update.mutate({ id: 's1', patch: { title: 'A1' } })
    // A 403 is a refusal, unlike the 503 in `fail`, so A1 waits for the user while A2 is left to
    // the next window. When A1 is sent again it does not win over the newer title, as `wins` is
    // false for retried and resumed changes.
    await (await server.request('PATCH')).refuse(403)
    await server.answerAll()
    page.update.mutate({ id: 's1', patch: { title: 'A2' } })
    await fail()
    expect(await restart()).toEqual(['“A”'])
    ;(await import('./refused')).retryRefused()
    await server.answerAll()
    expect(server.rows()[0]).toMatchObject({ title: 'A2' })
  })

  test('an edit that was made after an undo does not depend on it', async () => {
    const window = await openWindow()
    const { page } = window
    const before = page.rows()
    await save(window, { title: 'A1' })
    page.revert({ before, after: page.rows() })
    page.update.mutate({ id: 's1', patch: { title: 'A2' } })
    await fail()
    // The one question is about the undo. The later edit is sent without waiting for the answer.
    expect(await restart()).toHaveLength(1)
    expect(server.rows()[0]).toMatchObject({ title: 'A2' })
  })

  test('an edit of a row that an undo was to restore waits with the undo', async () => {
    const { page } = await openWindow()
    const before = page.rows()
    page.delete.mutate('s1')
    await server.answerAll()
    page.revert({ before, after: page.rows() })
    page.update.mutate({ id: 's1', patch: { title: 'A1' } })
    await fail()
    // The edit has no row to go to until the undo has restored it, so both wait. Once both are
    // sent again, the row is back in its old place before B, with the edited title.
    expect(await restart()).toHaveLength(2)
    ;(await import('./refused')).retryRefused()
    await server.answerAll()
    expect(server.rows()).toMatchObject([{ title: 'A1' }, { title: 'B' }])
  })
})
