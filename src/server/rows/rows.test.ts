/*
 * Sends requests to one test server and compares the rows that come back with those that were sent
 * or read before. `createAccount` signs up an account with example pages and returns the functions
 * with which a test reads, changes, moves and deletes rows. `toRequest` turns a row that was read
 * into one that a client may send, and `put` replaces a whole list. The tests share the server and
 * its clock, so a test that changes existing rows needs an account of its own.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { fingerprint, fingerprintOf, rowPrecondition } from '../../shared/fingerprint.ts'
import type { App } from '../context.ts'
import { signUp, testServer } from '../testing.ts'
import { rowTypes } from './rowTypes.ts'

type Row = Record<string, unknown> & { id: string; created_at: string }
type Send = Awaited<ReturnType<typeof signUp>>['send']

/**
 * The clock of the server starts here and goes on by `step` milliseconds whenever it is read. This
 * makes 10 March 2026 the server's current day, on which the expected due days below depend.
 */
let time = Date.parse('2026-03-10T10:00:00.000Z')
let step = 1000
let app: App
/** For tests that do not change existing rows. */
let me: Awaited<ReturnType<typeof createAccount>>
beforeAll(async () => {
  app = await testServer({ clock: () => (time += step) })
  me = await createAccount()
})
afterAll(() => app.close())

interface Space {
  pages: { id: string; typeId: string }[]
}

/** Creates an account. `page` returns the id of its page of a type, and `list` the rows of a page. */
async function createAccount() {
  const { send } = await signUp(app)
  const { body } = await send<{ results?: Space[] } | Space[]>('GET', '/api/spaces/')
  // The spaces may come as a plain list or inside `results`, so both forms are accepted.
  const spaces = Array.isArray(body) ? body : (body.results ?? [])
  // Maps a type to the id of its page. If two pages had the same type, the later one would win.
  const pages = Object.fromEntries(
    spaces.flatMap((space) => space.pages).map((page) => [page.typeId, page.id]),
  )
  const page = (type: string) => pages[type] ?? ''
  const list = async (path: string, pageId: string) =>
    (await send<Row[]>('GET', `${path}?page=${pageId}`)).body
  return { send, page, list }
}

/**
 * `key` is the name of the list in the body. It can differ from the last part of the path and from
 * the type of the page: events are sent as `events` to a page of the type `calendar`.
 */
const put = (send: Send, path: string, key: string, page: string, rows: object[]) =>
  send<Row[]>('PUT', `${path}bulk/?page=${page}`, { [key]: rows })

/**
 * `created_at` is not in this list, so requests still contain it. `matchRows` needs it to find the
 * stored row for one that is sent without an id.
 */
const SERVER_FIELDS = [
  'id',
  'actual_minutes',
  'completed_at',
  'copied_from',
  'goal_page',
  'next_task',
  'task_ids',
  'updated_at',
]

/** Returns a row as the client sends it: without its id and the fields that only the server writes. */
function toRequest(row: Row | undefined, changes: object = {}) {
  // The changes come after the filter, so a test can still send a server field on purpose, as the
  // import of `completed_at` does.
  return {
    ...Object.fromEntries(Object.entries(row ?? {}).filter(([key]) => !SERVER_FIELDS.includes(key))),
    ...changes,
  }
}

describe('a new account', () => {
  test('has example rows that link to each other', async () => {
    const { page, list } = me
    const counts = await Promise.all(
      rowTypes.map(async ({ name, path }) => {
        const rows = await list(path, page(name))
        expect(rows.length, name).toBeGreaterThan(0)
        expect(rows.every((row) => row.is_sample === true)).toBe(true)
        expect(new Set(rows.map((row) => row.id)).size).toBe(rows.length)
        // Replacing a list matches rows by their creation time first, and that works best when no
        // two rows share it. Examples with equal times would fall back to content, title and
        // order.
        expect(new Set(rows.map((row) => row.created_at)).size).toBe(rows.length)
        return [name, rows.length] as const
      }),
    )
    expect(Object.fromEntries(counts)).toMatchObject({
      tasks: 8,
      goals: 6,
      notes: 5,
      calendar: 14,
      focus: 9,
      habits: 8,
      budget: 35,
      bookshelf: 7,
      trips: 1,
    })

    const tasks = await list('/api/tasks/', page('tasks'))
    const goals = await list('/api/goals/', page('goals'))
    const linked = tasks.find((task) => task.goal)
    const goal = goals.find(({ id }) => id === linked?.goal)
    expect(linked?.goal_page).toBe(page('goals'))
    // The task stores the link, and the goal shows it from the other side. Comparing the whole
    // list also shows that no second task is linked to this goal.
    expect(goal?.task_ids).toEqual([linked?.id])

    const essay = (await list('/api/events/', page('calendar'))).find((event) => event.task_id)
    expect(essay).toMatchObject({ task_id: tasks[0]?.id, link_page_id: page('tasks') })
  })

  test('can request example rows without links', async () => {
    const { send } = me
    for (const { path } of rowTypes) {
      const { body } = await send<Row[]>('GET', `${path}sample/`)
      expect(body.length, path).toBeGreaterThan(0)
      // Matches a link only if a quote follows the colon, that is, if it holds a string. A link
      // that is null passes.
      expect(JSON.stringify(body)).not.toMatch(/"(goal|task|task_id|pageId)":"/)
    }
    // Examples that the client adds to a page keep the fields that it cannot write.
    const { body: empty } = await send<Row>('POST', `/api/pages/${me.page('tasks')}/copy/`, { name: 'New' })
    const { body: examples } = await send<Row[]>('GET', '/api/tasks/sample/')
    const rows = examples.map((row) => toRequest(row))
    const { body: filled } = await put(send, '/api/tasks/', 'tasks', empty.id, rows)
    // Equal but for the ids, so the logged time and completion time of the examples are there too,
    // although `toRequest` has removed them. The server finds them again by `is_sample` and
    // `created_at`, so both have to be sent unchanged.
    expect(filled).toEqual(examples.map((row, index) => ({ ...row, id: filled[index]?.id })))
  })
})

describe('a row', () => {
  // Values need the right type but no sensible meaning: a status of "whatever", a due date of "9
  // March" and the id of an unknown goal have to come back as they were sent. Nested objects also
  // keep members that nobody declared, such as `extra`.
  const rows: [path: string, type: string, row: object][] = [
    [
      '/api/tasks/',
      'tasks',
      {
        title: '<b>"Ü"</b>\n',
        status: 'whatever',
        due_date: '9 March',
        goal: 'unknown',
        reminders: ['2026-03-29T02:30'],
        subtasks: [{ id: 's', extra: { deep: [1, null] } }],
        recurrence: { every: 'week', interval: 2 },
        properties: { b: 1, a: ['x'], c: null },
      },
    ],
    ['/api/goals/', 'goals', { steps: [{ id: 'st', weight: 0.1, done: false }], progress_fraction: 0 }],
    ['/api/notes/', 'notes', { sheets: [{ id: 'sh', blocks: [{ id: 'b', rows: [['a', '']] }] }], icon: {} }],
    [
      '/api/events/',
      'calendar',
      { start_at: '2026-03-03', end_at: '2026-03-05', all_day: true, reminders: ['10', 5] },
    ],
    ['/api/focus-sessions/', 'focus', { started_at: '2026-03-03T08:00:00.000Z', mode: 'stopwatch' }],
    ['/api/habits/', 'habits', { log: { '2026-03-03': 2 }, schedule: { kind: 'weekly' } }],
    ['/api/budget/transactions/', 'budget', { amount_minor: 1250, date: '2026-03-03', category: null }],
    ['/api/books/', 'bookshelf', { sessions: [{ id: 's', amount: 3 }], quote_target: { noteId: null } }],
  ]

  test.each(rows)('is returned from %s as it was sent', async (path, type, row) => {
    const { send, page, list } = me
    // The creation time has neither milliseconds nor a time zone. It has to come back as the same
    // text, since rows are later matched by comparing these texts.
    const created = await send<Row>('POST', path, {
      ...row,
      page: page(type),
      created_at: '2026-01-01T00:00:00',
    })
    expect(created.status).toBe(201)
    expect(created.body).toMatchObject({ ...row, created_at: '2026-01-01T00:00:00', is_sample: false })
    // A new row goes to the end of its page, and the list shows it exactly as the response did.
    expect((await list(path, page(type))).at(-1)).toEqual(created.body)

    const changed = await send<Row>('PATCH', `${path}${created.body.id}/`, { is_sample: true })
    expect(changed.body).toMatchObject({ ...row, is_sample: true })
    expect((await list(path, page(type))).at(-1)).toEqual(changed.body)
  })

  test('is refused as a whole if a field has the wrong type or is unknown', async () => {
    const { send, page, list } = me
    const before = await list('/api/tasks/', page('tasks'))
    let deep: unknown = null
    // Wraps null in 1200 arrays. The value is valid JSON, so the refusal has to come from its
    // depth and not from a syntax error.
    for (let level = 0; level < 1200; level++) deep = [deep]
    const refused: [object, string][] = [
      [{ title: 5 }, 'title'],
      [{ title: 'x'.repeat(20_000) }, 'title'],
      [{ tags: 'work' }, 'tags'],
      [{ actual_minutes: -90 }, 'actual_minutes'],
      // This is nested too deeply for SQLite.
      [{ properties: { a: deep } }, 'detail'],
    ]
    for (const [fields, field] of refused) {
      const created = await send('POST', '/api/tasks/', { ...fields, page: page('tasks') })
      const patched = await send('PATCH', `/api/tasks/${before[0]?.id ?? ''}/`, fields)
      for (const { status, body } of [created, patched]) {
        expect(status).toBe(400)
        expect(body).toHaveProperty(field)
      }
      // The valid row comes first, so a server that wrote rows one by one would already have
      // stored it when it meets the invalid one. The comparison after the loop would then find a
      // changed list.
      const replaced = await put(send, '/api/tasks/', 'tasks', page('tasks'), [{ title: 'Fine' }, fields])
      expect(replaced.status).toBe(400)
    }
    expect(await list('/api/tasks/', page('tasks'))).toEqual(before)
  })

  test('can be read and changed by its own account only', async () => {
    const [owner, other] = [me, await createAccount()]
    const before = await owner.list('/api/tasks/', owner.page('tasks'))
    const [task] = before
    const path = `/api/tasks/${task?.id ?? ''}/`
    const tries = [
      other.send('GET', `/api/tasks/?page=${owner.page('tasks')}`),
      other.send('POST', '/api/tasks/', { page: owner.page('tasks') }),
      other.send('PATCH', path, { title: 'Mine' }),
      other.send('DELETE', path),
      other.send('POST', `${path}log-time/`, { minutes: 5 }),
      put(other.send, '/api/tasks/', 'tasks', owner.page('tasks'), []),
    ]
    // The answer is 404 and not 403, so another account cannot learn from it whether the page or
    // the task exists.
    expect((await Promise.all(tries)).map(({ status }) => status)).toEqual(tries.map(() => 404))

    // A link to the goal of another account neither reveals its page nor changes the goal.
    const [goal] = await owner.list('/api/goals/', owner.page('goals'))
    // The request succeeds although the goal belongs to somebody else. The task just gets no
    // `goal_page`.
    const linked = await other.send<Row>('POST', '/api/tasks/', { page: other.page('tasks'), goal: goal?.id })
    expect(linked.body.goal_page).toBeNull()
    // Finishing a task usually advances its goal. `advanceGoal` searches with the account of the
    // task, so it does not find this one.
    await other.send('PATCH', `/api/tasks/${linked.body.id}/`, { status: 'done' })
    expect((await owner.list('/api/goals/', owner.page('goals')))[0]).toEqual(goal)
    expect(await owner.list('/api/tasks/', owner.page('tasks'))).toEqual(before)
  })
})

describe('replacing a whole list', () => {
  test('keeps the order of the rows and their server fields', async () => {
    const { send, page, list } = await createAccount()
    const pageId = page('tasks')
    const before = await list('/api/tasks/', pageId)
    // Gives one task a server field that the client does not send back. If the rows below were
    // created anew instead of matched, these 25 minutes would be lost.
    await send('POST', `/api/tasks/${before[2]?.id ?? ''}/log-time/`, { minutes: 25 })
    const logged = await list('/api/tasks/', pageId)

    const backwards = [...logged].reverse()
    const reordered = await put(
      send,
      '/api/tasks/',
      'tasks',
      pageId,
      backwards.map((row) => toRequest(row)),
    )
    expect(reordered.body).toEqual(backwards)
    expect(await list('/api/tasks/', pageId)).toEqual(backwards)

    // Undo restores deleted rows, and rows that were missing from a list.
    await send('DELETE', `/api/tasks/${before[2]?.id ?? ''}/`)
    // The list holds a single new row, so the remaining examples are deleted. One of them was
    // already deleted on its own, which lets the next request restore rows from both kinds of
    // deletion.
    await put(send, '/api/tasks/', 'tasks', pageId, [{ title: 'New' }])
    expect(await list('/api/tasks/', pageId)).toHaveLength(1)
    const back = await put(
      send,
      '/api/tasks/',
      'tasks',
      pageId,
      logged.map((row) => toRequest(row)),
    )
    // The restored rows have their old ids, order and logged time, and the row "New" is gone
    // because it is not in the sent list.
    expect(back.body).toEqual(logged)

    const added = await send<Row>('POST', '/api/tasks/', { page: pageId })
    // The restored rows got new positions from the list. A row that is added afterwards has to
    // come after them, not in between.
    expect((await list('/api/tasks/', pageId)).at(-1)?.id).toBe(added.body.id)
  })

  test('imports the completion time and the logged time of new rows', async () => {
    const { send, page, list } = await createAccount()
    const replace = async (rows: object[]) =>
      (await put(send, '/api/tasks/', 'tasks', page('tasks'), rows)).body
    const [existing] = await list('/api/tasks/', page('tasks'))
    const imported = { completed_at: '2026-02-03', actual_minutes: 30 }
    const rows = ['done', 'todo'].map((status) => ({ title: status, status, ...imported }))
    // The first row is already stored, so the server ignores the completion time and minutes sent
    // with it. The other two are new and take them over.
    const [same, done, todo] = await replace([toRequest(existing, imported), ...rows])
    expect(same).toEqual(existing)
    expect(done).toMatchObject(imported)
    // A task that is not done has no completion time, even if one was imported. The logged minutes
    // do not depend on the status.
    expect(todo).toMatchObject({ completed_at: null, actual_minutes: 30 })

    // Undo sends the row without these fields, and they stay.
    expect((await replace([toRequest(done)]))[0]).toEqual(done)
  })

  test('keeps the fields that an older client does not know', async () => {
    const { send, page } = await createAccount()
    const replace = (...rows: object[]) => put(send, '/api/tasks/', 'tasks', page('tasks'), rows)
    // Only their days tell these two rows apart.
    const call = { title: 'Call', created_at: '2026-03-01T08:00:00Z' }
    // Both rows have the same title and creation time, so neither tells them apart. Only their
    // content does, and here that means the due day.
    const [monday, tuesday] = [
      { ...call, due_date: '2026-03-02' },
      { ...call, due_date: '2026-03-03' },
    ]
    await replace({ ...monday, notes: 'Ada' }, { ...tuesday, notes: 'Ben' })
    // No row has `notes`, so `withSentFields` leaves that field out when contents are compared.
    // Otherwise the missing notes would count as a difference, no content would match, and the
    // order would give each row the notes of the other.
    const { body } = await replace(tuesday, monday)
    expect(body).toMatchObject([
      { ...tuesday, notes: 'Ben' },
      { ...monday, notes: 'Ada' },
    ])

    const { body: other } = await send<Row>('POST', `/api/pages/${page('tasks')}/copy/`, { entries: false })
    // Moves the row with the notes "Ben". The request does not contain them, and the new row has
    // to take them from the row that `from` names.
    const move = `/api/tasks/?from=${body[0]?.id}&over=${fingerprintOf(body[0])}`
    const moved = await send('POST', move, { ...tuesday, page: other.id })
    expect(moved.body).toMatchObject({ ...tuesday, notes: 'Ben' })
  })

  test('distinguishes rows that were created at the same time', async () => {
    const { send, page } = await createAccount()
    const created_at = '2026-02-02T02:02:02.000Z'
    const idOf = (row: Row | undefined) => row?.id
    // `created_at` is the same for the whole list, so no row can be matched by its time alone and
    // the later steps of `matchRows` have to decide.
    const replace = async (rows: object[]) =>
      (
        await put(
          send,
          '/api/tasks/',
          'tasks',
          page('tasks'),
          rows.map((row) => ({ created_at, ...row })),
        )
      ).body
    const first = await replace([{ title: 'A' }, { title: 'B' }, { title: 'B', notes: 'x' }, { title: 'C' }])
    const [a, b, bx, c] = first.map(idOf)

    // By content, "B" with the notes "x" finds its own row. By title, the other "B" finds b and
    // "A" finds a. By order, "D" gets what is left, which is c. Nothing remains for "E", so it
    // becomes a new row with a new id.
    const second = await replace([
      { title: 'D' },
      { title: 'B', notes: 'x' },
      { title: 'B', notes: 'y' },
      { title: 'A', notes: 'z' },
      { title: 'E' },
    ])
    expect(second.map(idOf).slice(0, 4)).toEqual([c, bx, b, a])
    expect([a, b, bx, c]).not.toContain(idOf(second[4]))
  })

  // The first case can match by a unique creation time, if deleted rows are not counted. In the
  // second, two rows share their time, so the deleted version itself has to be left out, which
  // `hasReturned` does in `replaceRows`.
  test.each([
    ['a row', ['Paint'], ''],
    ['in an undo, an imported row', ['Paint', 'Sand'], '&turn=undo'],
  ])('matches %s that was moved away and back, not its earlier version', async (_, titles, turn) => {
    const { send, page, list } = await createAccount()
    // All rows of an import have the same creation time.
    const imported = titles.map((title) => ({ title, created_at: '2026-02-02' }))
    const [first, ...others] = (await put(send, '/api/tasks/', 'tasks', page('tasks'), imported)).body
    const copy = await send<{ id: string }>('POST', `/api/pages/${page('tasks')}/copy/`, {})
    // The request names the old row but has no `over`, so the old row stays until the second
    // request deletes it.
    const move = async (row: Row | undefined, to: string) => {
      const moved = await send<Row>('POST', `/api/tasks/?from=${row?.id}`, { ...toRequest(row), page: to })
      await send('DELETE', `/api/tasks/${row?.id}/`)
      return moved.body
    }
    const back = await move(await move(first, copy.body.id), page('tasks'))
    // The stored row is now called "Paint it", but `back` still has the title "Paint", like the
    // deleted version. Matching by content or title would therefore choose the deleted one, and
    // the row would get the wrong id.
    await send('PATCH', `/api/tasks/${back.id}/`, { title: 'Paint it' })
    const tasks = [...others, back].map((row) => toRequest(row))
    await send('PUT', `/api/tasks/bulk/?page=${page('tasks')}${turn}`, { tasks })
    expect(await list('/api/tasks/', page('tasks'))).toEqual([...others, back])
  })

  test('matches rows even if they were created in the same millisecond', async () => {
    const { send, page } = await createAccount()
    // The clock stands still, so both events are created at the same moment. It has to run again
    // before the later tests, which expect different times.
    step = 0
    const create = async (title: string) =>
      (await send<Row>('POST', '/api/events/', { title, page: page('calendar') })).body
    const [a, b] = [await create('A'), await create('B')]
    step = 1000
    const changed = [toRequest(b, { title: 'B2' }), toRequest(a, { title: 'A2' })]
    const { body } = await put(send, '/api/events/', 'events', page('calendar'), changed)
    // Both titles have changed, so only the creation time can match the rows. If the two had the
    // same time, the match by order would give "B2" the id of the first event. The server must
    // therefore give them different times even when the clock stands still.
    expect(body.map(({ id }) => id)).toEqual([b.id, a.id])
  })

  test('keeps the time of the last change if a row has not changed', async () => {
    const { send, page, list } = await createAccount()
    const notes = await list('/api/notes/', page('notes'))
    // Changes the title of the second note only. The other four are sent as they are, and must not
    // look edited.
    const edited = notes.map((note, index) => toRequest(note, index === 1 ? { title: 'Other' } : {}))
    const { body } = await put(send, '/api/notes/', 'notes', page('notes'), edited)
    expect(body.map((note, index) => note.updated_at === notes[index]?.updated_at)).toEqual([
      true,
      false,
      true,
      true,
      true,
    ])

    // Undoing that a task was reopened restores the time at which it was done.
    const tasks = await list('/api/tasks/', page('tasks'))
    const done = tasks.find((task) => task.status === 'done')
    // The task loses its visible completion time, but the stored row keeps it in `done_at`.
    const open = await send<Row>('PATCH', `/api/tasks/${done?.id ?? ''}/`, { status: 'todo' })
    expect(open.body.completed_at).toBeNull()
    const undone = await put(
      send,
      '/api/tasks/',
      'tasks',
      page('tasks'),
      tasks.map((task) => toRequest(task)),
    )
    // The comparison includes `completed_at`. If the time of the undo were used instead of the
    // stored `done_at`, it would differ here.
    expect(undone.body).toEqual(tasks)
  })
})

describe('a finished task', () => {
  test('updates its goal', async () => {
    const { send, page, list } = await createAccount()
    const goal = async (id: unknown) =>
      (await list('/api/goals/', page('goals'))).find((row) => row.id === id)
    const [first, second] = await list('/api/goals/', page('goals'))
    const task = async (fields: object) =>
      (await send<Row>('POST', '/api/tasks/', { page: page('tasks'), ...fields })).body.id
    const steps = first?.steps as { id: string; done: boolean }[]

    // Links the task to the fourth step, so `tickedStep` may change the step at index 3 and no
    // other.
    const id = await task({ goal: first?.id, goal_step: steps[3]?.id })
    await send('PATCH', `/api/tasks/${id}/`, { status: 'done' })
    const ticked = await goal(first?.id)
    expect((ticked?.steps as typeof steps).map(({ done }) => done)).toEqual([true, true, false, true, false])
    expect(ticked?.status).toBe('in_progress')
    // Reopening a task leaves the goal alone. The step may have been ticked for other reasons by
    // then.
    await send('PATCH', `/api/tasks/${id}/`, { status: 'todo' })
    expect(await goal(first?.id)).toEqual(ticked)

    // Without a `goal_step`, the task stands for the whole goal, so the goal itself becomes done
    // and gets a completion time.
    await send('PATCH', `/api/tasks/${await task({ goal: second?.id })}/`, { status: 'done' })
    expect(await goal(second?.id)).toMatchObject({
      status: 'done',
      completed_at: expect.any(String) as string,
    })

    // A task can still link to a goal by the id that it had before it moved.
    const next = await task({ goal: first?.id, goal_step: steps[2]?.id })
    const { body: copy } = await send<Row>('POST', `/api/pages/${page('goals')}/copy/`, { entries: false })
    const moving = `/api/goals/?from=${first?.id}&over=${fingerprintOf(await goal(first?.id))}`
    await send('POST', moving, { ...toRequest(ticked), page: copy.id })
    // The task still has the old id of the goal. The goal is found by following where that row was
    // moved, and the third step is ticked there.
    await send('PATCH', `/api/tasks/${next}/`, { status: 'done' })
    const [moved] = await list('/api/goals/', copy.id)
    expect((moved?.steps as typeof steps).map(({ done }) => done)).toEqual([true, true, true, true, false])
  })

  // The goal starts when its first step is ticked. A missing `autoStatus` counts as on, and false
  // leaves the status alone. A goal that is already done does not go back to "in progress".
  test.each([
    ['todo', {}, 'in_progress'],
    ['todo', { autoStatus: true }, 'in_progress'],
    ['todo', { autoStatus: false }, 'todo'],
    ['done', {}, 'done'],
  ])(
    'ticks a step of a goal with the status "%s" and the settings %j, whose status is then "%s"',
    async (status, settings, expected) => {
      const { send, page, list } = await createAccount()
      await send('PATCH', `/api/pages/${page('goals')}/settings/`, { goals: settings })
      // No step is done yet, so ticking "b" makes it the first. This is the condition under which
      // `tickedStep` may change the status.
      const steps = ['a', 'b'].map((id) => ({ id, title: id, done: false, weight: null }))
      const goal = await send<Row>('POST', '/api/goals/', { page: page('goals'), status, steps })
      const task = { page: page('tasks'), goal: goal.body.id, goal_step: 'b' }
      const { body } = await send<Row>('POST', '/api/tasks/', task)
      await send('PATCH', `/api/tasks/${body.id}/`, { status: 'done' })
      const updated = (await list('/api/goals/', page('goals'))).find(({ id }) => id === goal.body.id)
      expect(updated).toMatchObject({ status: expected, steps: [{ done: false }, { done: true }] })
    },
  )

  describe('with undo and redo', () => {
    /** Creates a finished task for a whole goal and another one for a step, with functions to change both. */
    async function finishedTasks() {
      const { send, page, list } = await createAccount()
      const steps = ['a', 'b'].map((id) => ({ id, title: id, done: false }))
      const createGoal = async (fields: object) =>
        (await send<Row>('POST', '/api/goals/', { page: page('goals'), ...fields })).body
      const goals = [await createGoal({ status: 'in_progress' }), await createGoal({ steps })]
      const [whole, stepped] = goals
      const tasks = [{ goal: whole?.id }, { goal: stepped?.id, goal_step: 'a' }]
      const rows = (await put(send, '/api/tasks/', 'tasks', page('tasks'), tasks)).body
      // The page also has the example goals, which would disturb the comparisons.
      const isCreated = ({ id }: Row) => goals.some((goal) => goal.id === id)
      const readGoals = async () => (await list('/api/goals/', page('goals'))).filter(isCreated)
      const click = async (status: string) => {
        for (const { id } of rows) await send('PATCH', `/api/tasks/${id}/`, { status })
      }
      // Sends the rows as they were when created, with another status. `query` decides whether the
      // server sees this as undo, as redo or as a plain replacement of the list.
      const replaceAll = async (status: string, query: string) => {
        const sent = rows.map((row) => toRequest(row, { status }))
        await send('PUT', `/api/tasks/bulk/?page=${page('tasks')}${query}`, { tasks: sent })
      }
      await click('done')
      return {
        readGoals,
        send,
        page: page('goals'),
        change: (at: number, fields: object) => send('PATCH', `/api/goals/${goals[at]?.id}/`, fields),
        steps: (...done: boolean[]) => steps.map((step, at) => ({ ...step, done: done[at] })),
        actions: {
          // The first two change one task after another, as clicks do. The others send the whole
          // list. "undo tick" and "redo reopen" send the same rows and differ only in `turn`,
          // which is how the server knows whether the goal has to follow.
          tick: () => click('done'),
          reopen: () => click('todo'),
          'undo tick': () => replaceAll('todo', '&turn=undo'),
          'redo tick': () => replaceAll('done', '&turn=redo'),
          'undo reopen': () => replaceAll('done', '&turn=undo'),
          'redo reopen': () => replaceAll('todo', '&turn=redo'),
          import: () => replaceAll('todo', ''),
        },
        state: async () => {
          const [first, second] = await readGoals()
          return [
            first?.status,
            second?.status,
            ...(second?.steps as { done: boolean }[]).map(({ done }) => done),
          ]
        },
      }
    }
    // The status of the whole goal, the status of the goal with steps, and whether its steps "a"
    // and "b" are done.
    const UPDATED = ['done', 'in_progress', true, false]
    const BEFORE = ['in_progress', 'todo', false, false]

    // `ticks` counts how often the task was finished. It is 1 at the start. After "reopen" and
    // "tick" it is 2, and "undo tick" makes it 1, so the goal stays. "undo reopen" does not count,
    // and the second "undo tick" reaches 0, which changes the goal back.
    test.each<[(keyof Awaited<ReturnType<typeof finishedTasks>>['actions'])[], unknown[]]>([
      [['undo tick'], BEFORE],
      [['undo tick', 'redo tick'], UPDATED],
      [['reopen'], UPDATED],
      [['reopen', 'undo reopen', 'redo reopen'], UPDATED],
      [['reopen', 'undo reopen', 'undo tick'], BEFORE],
      [['reopen', 'tick', 'undo tick'], UPDATED],
      [['reopen', 'tick', 'undo tick', 'undo reopen', 'undo tick'], BEFORE],
      [['import'], UPDATED],
    ])('leaves its goal in the right state after %s', async (steps, expected) => {
      const { actions, state, readGoals } = await finishedTasks()
      const before = await readGoals()
      for (const step of steps) await actions[step]()
      expect(await state()).toEqual(expected)
      // Compares the goals as a whole, so a redo also has to restore the completion time and not
      // set a new one.
      if (expected === UPDATED) expect(await readGoals()).toEqual(before)
    })

    test('updates its goal even if that was moved to another page', async () => {
      const { actions, readGoals, send, page: pageId } = await finishedTasks()
      const [goal] = await readGoals()
      const { body: page } = await send<Row>('POST', `/api/pages/${pageId}/copy/`, {})
      const moved = { ...toRequest(goal), page: page.id }
      // The goal gets a new id on another page, while the task still remembers the old one. Undo
      // has to follow the move and change the status there from "done" back to "in_progress".
      const { body } = await send<Row>('POST', `/api/goals/?from=${goal?.id}`, moved)
      await actions['undo tick']()
      expect((await send<Row[]>('GET', `/api/goals/?page=${page.id}`)).body).toMatchObject([
        { id: body.id, status: 'in_progress' },
      ])
    })

    test('keeps what somebody else has changed in the goal', async () => {
      const { actions, state, change, steps } = await finishedTasks()
      // The status is no longer the "done" that the task has set, so undo and redo both leave it
      // alone.
      await change(0, { status: 'todo' })
      // Somebody also ticks "b". Undo takes back "a", but the goal stays in progress because one
      // of its steps is still done.
      await change(1, { steps: steps(true, true) })
      await actions['undo tick']()
      expect(await state()).toEqual(['todo', 'in_progress', false, true])
      await actions['redo tick']()
      // Somebody unticks "a" after the redo. The next undo finds nothing to take back and forgets
      // the advance, so the redo after it does not tick the step again.
      await change(1, { steps: steps(false, true) })
      await actions['undo tick']()
      await actions['redo tick']()
      expect(await state()).toEqual(['todo', 'in_progress', false, true])
    })
  })

  test('creates its next repetition only once', async () => {
    const { send, page, list } = await createAccount()
    const pageId = page('tasks')
    // Skips the eight example tasks of a new account.
    const tasks = async () => (await list('/api/tasks/', pageId)).slice(8)
    const { body } = await send<Row>('POST', '/api/tasks/', {
      page: pageId,
      title: 'Bins',
      due_date: '2026-02-24',
      reminders: ['2026-02-23T20:00'],
      recurrence: { every: 'week', interval: 1 },
      subtasks: [{ id: 's', title: 'Paper', done: true }],
      calendar_page_id: page('calendar'),
      calendar_event_id: 'e',
    })
    const path = `/api/tasks/${body.id}/`
    await send('POST', `${path}log-time/`, { minutes: 5 })
    await send('PATCH', path, { status: 'done' })
    // One week after 24 February is 3 March, which has passed, so the task is due on 10 March. The
    // reminder moves by the same 14 days and stays one day ahead. Ticked subtasks, the event,
    // logged time and completion time are not taken over.
    const [, next] = await tasks()
    expect(next).toMatchObject({
      title: 'Bins',
      status: 'todo',
      due_date: '2026-03-10',
      reminders: ['2026-03-09T20:00'],
      subtasks: [{ id: 's', title: 'Paper', done: false }],
      calendar_event_id: null,
      actual_minutes: 0,
      completed_at: null,
    })

    // Finishing the task again finds its next repetition by the stored id, so no second one is
    // created.
    await send('PATCH', path, { status: 'todo' })
    await send('PATCH', path, { status: 'done' })
    expect(await tasks()).toHaveLength(2)
    expect((await tasks())[0]?.next_task).toBe(next?.id)
    await send('DELETE', `/api/tasks/${next?.id ?? ''}/`)
    await send('PATCH', path, { status: 'todo' })
    const [open] = await tasks()
    // The next repetition is deleted by now, and the list contains just the reopened task. A
    // length of one shows that finishing the task this way does not create another repetition.
    await put(send, '/api/tasks/', 'tasks', pageId, [toRequest(open, { status: 'done' })])
    expect(await list('/api/tasks/', pageId)).toHaveLength(1)
  })
})

// The day of the client may be ahead of the server's or behind it, and it decides. The last case
// is no day, so the server uses its own, 10 March. The task repeats daily, so its next due day is
// the day that was used.
test.each([
  ['2026-03-11', '2026-03-11'],
  ['2026-03-09', '2026-03-09'],
  ['soon', '2026-03-10'],
])('an overdue task repeats from the day that the client sends, if it is valid: %s', async (today, due) => {
  const task = { page: me.page('tasks'), title: 'Pill', due_date: '2026-03-01', recurrence: { every: 'day' } }
  const { body } = await me.send<Row>('POST', '/api/tasks/', task)
  const ticked = await me.send<Row>('PATCH', `/api/tasks/${body.id}/?today=${today}`, { status: 'done' })
  const rows = await me.list('/api/tasks/', task.page)
  expect(rows.find(({ id }) => id === ticked.body['next_task'])).toMatchObject({ due_date: due })
})

test('undo removes the next repetition of a task, and redo restores it', async () => {
  const { send, page } = await createAccount()
  const replace = async (...rows: object[]) =>
    (await put(send, '/api/tasks/', 'tasks', page('tasks'), rows)).body
  const [open] = await replace({ title: 'Bins', due_date: '2026-03-10', recurrence: { every: 'week' } })
  await send('POST', `/api/tasks/${open?.id ?? ''}/log-time/`, { minutes: 5 })
  const { body: done } = await send<Row>('PATCH', `/api/tasks/${open?.id ?? ''}/`, { status: 'done' })
  const { body: next } = await send<Row>('POST', `/api/tasks/${done.next_task as string}/log-time/`, {
    minutes: 7,
  })

  // The list does not contain the next repetition, so that is deleted, and `next_task` becomes
  // null. The five logged minutes stay, because undoing the tick must not undo the work.
  const undone = await replace(toRequest(done, { status: 'todo' }))
  expect(undone).toEqual([{ ...done, status: 'todo', completed_at: null, next_task: null }])
  // Both rows come back with their former ids. The next repetition also has its seven minutes
  // again, which are not in the request, so it was restored and not created a second time.
  expect(await replace(toRequest(done), toRequest(next))).toEqual([done, next])
  expect(next).toMatchObject({ id: done.next_task, actual_minutes: 7 })
})

test.each([
  ['/api/tasks/', 'tasks'],
  ['/api/captures/', ''],
])('a new row that is sent to %s twice with the same key is created once', async (path, type) => {
  const [{ send, page }, other] = [await createAccount(), await createAccount()]
  // Captures belong to no page. Their type is an empty string, and spreading it adds no field to
  // the row.
  const row = { title: 'Once', ...(type && { page: page(type) }) }
  const first = await send<Row>('POST', `${path}?key=k1`, row)
  const changed = await send<Row>('PATCH', `${path}${first.body.id}/`, { title: 'Changed' })
  // The repeated request returns the row as it is now, with the changed title. Its own title
  // "Once" must not overwrite the later change.
  expect(await send('POST', `${path}?key=k1`, row)).toEqual({ status: 201, body: changed.body })

  const others = { ...row, ...(type && { page: other.page(type) }) }
  // A key counts within one account. Another key, or the same key from another account, creates a
  // new row.
  for (const created of [
    await send<Row>('POST', `${path}?key=k2`, row),
    await other.send<Row>('POST', `${path}?key=k1`, others),
  ]) {
    expect(created.body).toMatchObject({ title: 'Once' })
    expect(created.body.id).not.toBe(first.body.id)
  }

  await send('DELETE', `${path}${first.body.id}/`)
  // The key still belongs to the deleted row. A late repetition of the request must not bring the
  // row back or create another one.
  expect((await send('POST', `${path}?key=k1`, row)).status).toBe(410)
})

test('refuses a change to a map that somebody else has changed since', async () => {
  const { send, page } = await createAccount()
  const { body: habit } = await send<Row>('POST', '/api/habits/', { page: page('habits') })
  // `over` is a fingerprint of the map that the window believes to be stored. It is made from
  // `base`, so a test can pretend to know an older state.
  const log = (days: object, base: object) =>
    send<Row>('PATCH', `/api/habits/${habit.id}/?over=${fingerprint({ log: base }, { log: days })}`, {
      log: days,
    })
  expect((await log({ '2026-05-04': 1 }, {})).status).toBe(200)
  // This window does not know about 4 May. A patch replaces the map as a whole, so accepting it
  // would delete the entry of the other window.
  expect((await log({ '2026-05-05': 1 }, {})).status).toBe(412)
  const both = { '2026-05-04': 1, '2026-05-05': 1 }
  // With the current map as its base, the window can send both days, and nothing is lost.
  expect((await log(both, { '2026-05-04': 1 })).body).toMatchObject({ log: both })
})

test('refuses a change to a long text that has changed since, but overwrites plain values', async () => {
  const { send, page } = await createAccount()
  const { body: task } = await send<Row>('POST', '/api/tasks/', { page: page('tasks'), notes: 'Blue' })
  // Names `notes` as the one field whose earlier value matters. The precondition is made from the
  // base that the test claims to have read.
  const write = async (patch: object, base: object) =>
    (await send('PATCH', `/api/tasks/${task.id}/${rowPrecondition({ ...base }, patch, ['notes'])}`, patch))
      .status
  expect(await write({ notes: 'Blue or green' }, { notes: 'Blue' })).toBe(200)
  // The stored notes are "Blue or green", so the base is out of date. The whole patch is refused,
  // although its title alone would be fine.
  expect(await write({ notes: 'Red', title: 'Paint' }, { notes: 'Blue' })).toBe(412)
  // "Old" was not the title of this task. The request succeeds anyway, because plain values are
  // not compared.
  expect(await write({ notes: 'Red', title: 'Paint' }, { notes: 'Blue or green', title: 'Old' })).toBe(200)
})

test('a list is replaced only when nobody has changed it since it was read', async () => {
  const { send, page } = await createAccount()
  const address = `/api/trips/?page=${page('trips')}`
  // Turns the address of the list into that of its bulk route, and adds the fingerprint of the
  // list on which the change is based.
  const replace = (base: unknown, title: string) =>
    send('PUT', `${address.replace('?', 'bulk/?')}&over=${fingerprintOf(base)}`, { trips: [{ title }] })
  const { body: before } = await send('GET', address)
  expect((await replace(before, 'Одесса + Kyōto')).status).toBe(200)
  // `before` was read before the first replacement, so its fingerprint no longer fits. Accepting
  // it would silently remove the trip that was just written.
  expect((await replace(before, 'From an old list')).status).toBe(412)
  expect((await send('GET', address)).body).toMatchObject([{ title: 'Одесса + Kyōto' }])
})

test('logged time that is sent twice with the same key counts once, and undo restores it with its task', async () => {
  const { send, page } = await createAccount()
  // The same key can belong to another request, here the one that has created the task.
  const { body } = await send<Row>('POST', '/api/tasks/?key=k1', { page: page('tasks') })
  // Without a key, the server cannot recognise a repetition, so each such request adds five
  // minutes.
  const log = (query: string) => send<Row>('POST', `/api/tasks/${body.id}/log-time/${query}`, { minutes: 5 })
  const minutes = []
  for (const query of ['?key=k1', '?key=k1', '?key=k2', '', '']) {
    minutes.push((await log(query)).body.actual_minutes)
  }
  // The first key counts even though the creation of the task has used it. Its repetition adds
  // nothing, the second key adds five, and so do both requests without a key.
  expect(minutes).toEqual([5, 5, 10, 15, 20])

  await send('DELETE', `/api/tasks/${body.id}/`)
  // The answer is 404 because the task is deleted, but the minutes are still added to the deleted
  // row. After undo, it therefore has 20 + 5 = 25.
  expect((await log('?key=k3')).status).toBe(404)
  const [back] = (await put(send, '/api/tasks/', 'tasks', page('tasks'), [toRequest(body)])).body
  expect(back).toMatchObject({ id: body.id, actual_minutes: 25 })
})

describe('links to events', () => {
  test('are removed with the event or its page, and restored with the event', async () => {
    const { send, page, list } = await createAccount()
    const [event, second] = await list('/api/events/', page('calendar'))
    const link = (event: Row | undefined) => ({
      calendar_page_id: page('calendar'),
      calendar_event_id: event?.id,
    })
    const unlinked = { calendar_page_id: null, calendar_event_id: null }
    const make = (path: string, type: string, event: Row | undefined) =>
      send<Row>('POST', path, { page: page(type), ...link(event) })
    const both = async () => [
      (await list('/api/tasks/', page('tasks'))).at(-1),
      (await list('/api/notes/', page('notes'))).at(-1),
    ]
    // Events that are not passed here are deleted, because the request replaces the whole list.
    const replace = (...rows: object[]) => put(send, '/api/events/', 'events', page('calendar'), rows)

    const { body: task } = await make('/api/tasks/', 'tasks', event)
    await make('/api/notes/', 'notes', event)
    const { body: first } = await send<Row>('PATCH', `/api/events/${event?.id ?? ''}/`, { task_id: task.id })
    // An event can go because it is missing from a list or because it is deleted on its own. Both
    // ways have to clear the links of the task and the note.
    for (const remove of [() => replace(), () => send('DELETE', `/api/events/${first.id}/`)]) {
      await remove()
      expect(await both()).toMatchObject([unlinked, unlinked])
      // Restores the event as undo does.
      await replace(toRequest(first), toRequest(second))
      // The task and the note were not sent again. Their links return through the restored event
      // alone.
      expect(await both()).toMatchObject([link(first), link(first)])
    }

    // Now the last task links to the second event, and the last note still links to the first.
    // Deleting the page has to clear both, so a link is removed whichever event it names.
    await make('/api/tasks/', 'tasks', second)
    expect((await send('DELETE', `/api/pages/${page('calendar')}/`)).status).toBeLessThan(300)
    expect(await both()).toMatchObject([unlinked, unlinked])
  })

  test('are removed when the event no longer names the task, restored by undo, and kept when the task moves', async () => {
    const { send, page, list } = await createAccount()
    const [event, other] = await list('/api/events/', page('calendar'))
    const link = { calendar_page_id: page('calendar'), calendar_event_id: event?.id }
    const make = async (fields: object = {}) =>
      (await send<Row>('POST', '/api/tasks/', { title: 'Paint', page: page('tasks'), ...link, ...fields }))
        .body
    const name = (task_id: string | null) => send('PATCH', `/api/events/${event?.id ?? ''}/`, { task_id })
    const eventOf = async (task: Row) =>
      (await list('/api/tasks/', page('tasks'))).find(({ id }) => id === task.id)?.calendar_event_id
    // Sends the event with the given task, as undo would. The other event is sent too, or it would
    // be deleted.
    const undo = (task_id: string | null) =>
      put(send, '/api/events/', 'events', page('calendar'), [toRequest(event, { task_id }), toRequest(other)])

    const task = await make()
    const another = await make({ calendar_event_id: null })
    await name(task.id)
    expect(await eventOf(task)).toBe(event?.id)
    // The event can stop naming the task by naming none or by naming another one. In both cases
    // the link of the first task has to go, and undo has to restore it.
    for (const next of [null, another.id]) {
      await name(next)
      expect(await eventOf(task)).toBeNull()
      await undo(task.id)
      expect(await eventOf(task)).toBe(event?.id)
    }

    // The task is unlinked, then the event is deleted. Undoing only the deletion does not restore the link.
    await name(null)
    await send('DELETE', `/api/events/${event?.id ?? ''}/`)
    await undo(null)
    expect(await eventOf(task)).toBeNull()
    await undo(task.id)

    // While a task moves, the client reads the old row once more before it is deleted.
    const moved = await make({ created_at: task.created_at })
    await name(moved.id)
    // The moved task has the creation time of the old one, which marks the two as the same task.
    // Naming the new row must therefore not unlink the old one while it still exists.
    expect([await eventOf(task), await eventOf(moved)]).toEqual([event?.id, event?.id])
  })

  test('are restored for a task and a note that were moved while their event was deleted', async () => {
    const { send, page, list } = await createAccount()
    const [event, ...others] = await list('/api/events/', page('calendar'))
    const link = { calendar_page_id: page('calendar'), calendar_event_id: event?.id }
    const unlinked = { calendar_page_id: null, calendar_event_id: null }
    const rows: { type: string; path: string; row: Row }[] = []
    for (const type of ['tasks', 'notes']) {
      const path = `/api/${type}/`
      const { body: row } = await send<Row>('POST', path, { title: 'Paint', page: page(type), ...link })
      rows.push({ type, path, row })
    }
    const { body: named } = await send<Row>('PATCH', `/api/events/${event?.id}/`, {
      task_id: rows[0]?.row.id,
    })
    await send('DELETE', `/api/events/${event?.id}/`)
    const moved = []
    for (const { type, path, row } of rows) {
      const other = (await send<Row>('POST', `/api/pages/${page(type)}/copy/`, { entries: false })).body.id
      // The event is deleted at this moment, so the client sees the rows without links and sends
      // them like that. The link has to be found again without help from the request.
      const body = { ...toRequest(row, unlinked), page: other }
      const { body: there } = await send<Row>('POST', `${path}?from=${row.id}`, body)
      await send('DELETE', `${path}${row.id}/`)
      moved.push({ path, page: other, id: there.id })
    }
    // The event is sent as it was before its deletion, with the old id of the task.
    const undone = [named, ...others].map((row) => toRequest(row))
    const { body: events } = await put(send, '/api/events/', 'events', page('calendar'), undone)
    // The old id leads to the row on the other page, and the event now names that row and its
    // page. The moved task and note get their links back as well.
    expect(events[0]).toMatchObject({ task_id: moved[0]?.id, link_page_id: moved[0]?.page })
    for (const { path, page, id } of moved) expect(await list(path, page)).toMatchObject([{ id, ...link }])
  })
})

test('a task that many events name is not read for each of them', async () => {
  const { send, page } = await createAccount()
  const { body: tasks } = await put(send, '/api/tasks/', 'tasks', page('tasks'), [{ title: 'A long story' }])
  const events = (task_id: string | null) =>
    Array.from({ length: 20 }, (_, index) => ({
      title: `Chapter ${index}`,
      task_id,
      created_at: new Date(time + index).toISOString(),
    }))
  await put(send, '/api/events/', 'events', page('calendar'), events(null))
  // The server runs in this process, so the spy also sees how often it parses a stored row.
  const parse = vi.spyOn(JSON, 'parse')
  const { body } = await put(send, '/api/events/', 'events', page('calendar'), events(tasks[0]?.id ?? ''))
  // The title is in the stored task but in none of the events, so it marks the calls that read the
  // task.
  const reads = parse.mock.calls.filter(([text]) => text.includes('A long story')).length
  parse.mockRestore()
  expect(body.map(({ task_id }) => task_id)).toEqual(Array(20).fill(tasks[0]?.id))
  // Twenty events name the same task. Reading it for each would give at least twenty calls, and
  // the time would grow with the length of the list.
  expect(reads).toBeLessThan(2)
})

test('a task that moves to another page keeps its logged time', async () => {
  const { send, page, list } = await createAccount()
  const [task] = await list('/api/tasks/', page('tasks'))
  const { body: target } = await send<{ id: string }>('POST', `/api/pages/${page('tasks')}/copy/`, {
    name: 'Other',
    entries: false,
    setup: false,
  })
  // Also if the window does not know the latest notes of the task.
  for (const fields of [{}, { notes: 'Older' }]) {
    // The request has no `from`, so the server has to recognise the task by what was sent. In the
    // second round the notes differ, so equal content cannot be required for this.
    const moved = await send<Row>('POST', '/api/tasks/', { ...toRequest(task, fields), page: target.id })
    expect(moved.body).toEqual({ ...task, ...fields, id: moved.body.id })
  }
  // Shows that there was logged time to lose. With 0 minutes, the comparisons above would also
  // succeed for a row that had started again.
  expect(task?.actual_minutes).toBe(60)
})

test('a reopened task that has moved to another page still knows when it was done', async () => {
  const { send, page, list } = await createAccount()
  const tasks = await list('/api/tasks/', page('tasks'))
  const done = tasks.find(({ status }) => status === 'done')
  const { body: open } = await send<Row>('PATCH', `/api/tasks/${done?.id ?? ''}/`, { status: 'todo' })
  const { body: target } = await send<Row>('POST', `/api/pages/${page('tasks')}/copy/`, { entries: false })
  const move = `/api/tasks/?from=${open.id}&over=${fingerprintOf(open)}`
  const { body: moved } = await send<Row>('POST', move, { ...toRequest(open), page: target.id })
  // Finishes the moved task through a whole list. Its completion time has to be the one from
  // before the move, so the hidden time has moved along with the row.
  const undone = await put(send, '/api/tasks/', 'tasks', target.id, [toRequest(moved, { status: 'done' })])
  expect(undone.body).toMatchObject([{ id: moved.id, completed_at: done?.['completed_at'] }])
})

test('a copied task that moves to another page keeps its own logged time, not that of the original', async () => {
  const { send, page, list } = await createAccount()
  const newPage = async (entries: boolean) =>
    (await send<{ id: string }>('POST', `/api/pages/${page('tasks')}/copy/`, { entries })).body.id
  const [copied, target] = [await newPage(true), await newPage(false)]
  const [copy] = await list('/api/tasks/', copied)
  await send('POST', `/api/tasks/${copy?.id}/log-time/`, { minutes: 5 })
  // The copy has the creation time of its original, so that does not tell them apart, but `from`
  // does. Both began with 60 minutes, and the copy has five more.
  const moved = await send<Row>('POST', `/api/tasks/?from=${copy?.id}`, { ...toRequest(copy), page: target })
  expect(moved.body.actual_minutes).toBe(65)
})

test('logged time is added to a task even if somebody has moved it since', async () => {
  const { send, page, list } = await createAccount()
  const [first] = (await list('/api/tasks/', page('tasks'))) as [Row]
  const { body: other } = await send<Row>('POST', `/api/pages/${page('tasks')}/copy/`, { entries: false })
  let task = first
  // Moves the task away and then back, so the first id leads over two moves in the second round.
  for (const to of [other.id, page('tasks')]) {
    const old = task.id
    task = (await send<Row>('POST', `/api/tasks/?from=${old}`, { ...toRequest(task), page: to })).body
    await send('DELETE', `/api/tasks/${old}/`)
    // Text has to be merged with the text of the moved row, so the client only gets the new place of the row.
    expect((await send('PATCH', `/api/tasks/${first.id}/`, { notes: 'Words' })).body).toMatchObject({
      moved: { id: task.id, page: to },
    })
    // Uses the first id again. The minutes have to reach the row at the end of the chain, not one
    // of the deleted rows before it.
    const { body } = await send<Row>('POST', `/api/tasks/${first.id}/log-time/`, { minutes: 5 })
    expect(body.id).toBe(task.id)
  }
  // The example starts with 60 minutes and gets five in each of the two rounds.
  expect((await list('/api/tasks/', page('tasks'))).at(-1)).toMatchObject({ id: task.id, actual_minutes: 70 })
})

test('a repeated request returns the row from the page to which it has moved since', async () => {
  const { send, page, list } = await createAccount()
  const { body: other } = await send<Row>('POST', `/api/pages/${page('tasks')}/copy/`, { entries: false })
  const create = () =>
    send<Row>('POST', '/api/tasks/?key=k1', { page: page('tasks'), title: 'Post', notes: 'Once' })
  const { body: created } = await create()
  const log = () => send<Row>('POST', `/api/tasks/${created.id}/log-time/?key=k2`, { minutes: 5 })
  const { body: row } = await log()
  const moving = `/api/tasks/?from=${created.id}&over=${fingerprintOf(row)}`
  await send('POST', moving, { ...toRequest(row), page: other.id })
  const [moved] = await list('/api/tasks/', other.id)
  expect(moved).toMatchObject({ title: 'Post', actual_minutes: 5 })
  // Both requests have been handled before, so they return the row as it is now on its new page.
  // Its minutes are still 5, since the repeated log adds nothing.
  expect([await create(), await log()]).toEqual([
    { status: 201, body: moved },
    { status: 200, body: moved },
  ])
  await send('DELETE', `/api/tasks/${moved?.id}/`)
  // A deleted row answers as gone to the request that created it, and as not found to the one that
  // logs time.
  expect([(await create()).status, (await log()).status]).toEqual([410, 404])
})

test('a row that two windows move at once exists only once, unless it was changed in between', async () => {
  const { send, page, list } = await createAccount()
  for (const type of ['tasks', 'habits']) {
    const path = `/api/${type}/`
    const here = page(type)
    const there = (await send<Row>('POST', `/api/pages/${here}/copy/`, { entries: false })).body.id
    const move = async (row: Row | undefined, to: string) =>
      (await send<Row>('POST', `${path}?from=${row?.id}`, { ...toRequest(row), page: to })).body
    const [row, other] = await list(path, here)
    const moved = await move(row, there)
    // Another window also moves the row, before it is deleted here.
    expect(await move(row, there)).toEqual(moved)
    // One window moves the row back, while the other has not deleted it here yet.
    const back = await move(moved, here)
    for (const old of [moved, row]) await send('DELETE', `${path}${old?.id}/`)
    expect(await list(path, there)).toEqual([])
    expect((await list(path, here)).at(-1)).toEqual(back)

    await move(other, there)
    // Renames the row that was left behind after its move. Sending it again creates a second row
    // there, since returning the first would lose the new title.
    const { body } = await send<Row>('PATCH', `${path}${other?.id}/`, { title: 'Renamed' })
    await move(body, there)
    expect((await list(path, there)).map(({ title }) => title)).toEqual([other?.title, 'Renamed'])
  }
})

test('a row moves to another page in one step, but not if it has changed since the client read it', async () => {
  const { send, page, list } = await createAccount()
  const here = page('tasks')
  const newPage = async () =>
    (await send<Row>('POST', `/api/pages/${here}/copy/`, { entries: false })).body.id
  const [there, elsewhere] = [await newPage(), await newPage()]
  // Unlike a move without `over`, this one also removes the old row. The fingerprint makes sure
  // that the client moves the version that is stored.
  const move = (row: Row | undefined, to: string) =>
    send<Row>('POST', `/api/tasks/?from=${row?.id}&over=${fingerprintOf(row)}`, {
      ...toRequest(row),
      page: to,
    })
  const [outdated, ...others] = await list('/api/tasks/', here)
  const { body: row } = await send<Row>('PATCH', `/api/tasks/${outdated?.id}/`, { notes: 'Words' })
  // The client does not know the new notes. If the move were accepted, they would be deleted along
  // with the old row, so it is refused and nothing is written.
  expect((await move(outdated, there)).status).toBe(412)
  expect(await list('/api/tasks/', there)).toEqual([])
  const { body: moved } = await move(row, there)
  expect(await list('/api/tasks/', there)).toMatchObject([{ id: moved.id, notes: 'Words' }])
  // No request has deleted the old row separately. The move itself has taken it off this page.
  expect(await list('/api/tasks/', here)).toEqual(others)

  // Another window does not know about the move. It also moves the row, then deletes it here and undoes that.
  await send('PATCH', `/api/tasks/${moved.id}/`, { notes: 'More words' })
  // The row is already on the page that the request asks for, so the server returns it with its
  // latest notes. Moving it to a different page is refused, because what this window knows is out
  // of date.
  expect((await move(row, there)).body).toMatchObject({ id: moved.id, notes: 'More words' })
  expect((await move(row, elsewhere)).status).toBe(412)
  const undone = [row, ...others].map((each) => toRequest(each))
  // The list still contains the moved row. `write` sees that its newest version exists on another
  // page and skips it, or the task would be there twice.
  await send('PUT', `/api/tasks/bulk/?page=${here}&turn=undo`, { tasks: undone })
  expect(await list('/api/tasks/', here)).toEqual(others)
  expect(await list('/api/tasks/', there)).toHaveLength(1)
})

test('a repeating task keeps the link to its next repetition if one of them moves to another page', async () => {
  const { send, page, list } = await createAccount()
  const copyPage = async (entries: boolean) =>
    (await send<{ id: string }>('POST', `/api/pages/${page('tasks')}/copy/`, { entries })).body.id
  // Returns the id of the next repetition after the task was reopened and finished again. If the
  // link were broken, this would create a new task and return another id.
  const tickAgain = async ({ id }: Row) => {
    await send('PATCH', `/api/tasks/${id}/`, { status: 'todo' })
    return (await send<Row>('PATCH', `/api/tasks/${id}/`, { status: 'done' })).body.next_task
  }
  const move = async (row: Row, to: string) => {
    const { body } = await send<Row>('POST', '/api/tasks/', { ...toRequest(row), page: to })
    await send('DELETE', `/api/tasks/${row.id}/`)
    return body
  }
  const task = { title: 'Bins', due_date: '2026-03-10', recurrence: { every: 'week' }, status: 'done' }
  await put(send, '/api/tasks/', 'tasks', page('tasks'), [{ ...task, status: 'todo' }])
  const [first] = (await list('/api/tasks/', page('tasks'))) as [Row]
  await send('PATCH', `/api/tasks/${first.id}/`, { status: 'done' })
  const [done, next] = (await list('/api/tasks/', page('tasks'))) as [Row, Row]

  const [one, two] = (await list('/api/tasks/', await copyPage(true))) as [Row, Row]
  // The links of copied rows lead to each other, not to the rows of the original page.
  expect(await tickAgain(one)).toBe(two.id)

  const other = await copyPage(false)
  const moved = await move(done, other)
  // First the finished task moves and its repetition stays, then the repetition follows. The link
  // has to hold in both situations, and in the second it has to lead to the new id.
  expect(await tickAgain(moved)).toBe(next.id)
  const movedNext = await move(next, other)
  expect(await tickAgain(moved)).toBe(movedNext.id)
  // Finishing the task three more times has added no rows here.
  expect(await list('/api/tasks/', other)).toHaveLength(2)
})

test('a copied page has its own rows, and its events do not link to tasks', async () => {
  const { send, page, list } = await createAccount()
  for (const { name, path } of rowTypes) {
    const copy = await send<{ id: string; copied: unknown }>('POST', `/api/pages/${page(name)}/copy/`, {
      name: 'Copy',
      entries: true,
    })
    expect(copy.body.copied).toMatchObject({ entries: true })
    const rows = await list(path, page(name))
    const copies = await list(path, copy.body.id)
    // Copies are equal to their originals without server fields, and they keep the creation times.
    // The exception is an event that names a task: its two link fields are null in the copy.
    expect(copies.map((row) => toRequest(row))).toEqual(
      rows.map((row) => toRequest(row, row.task_id ? { task_id: null, link_page_id: null } : {})),
    )
    expect(copies.some(({ id }) => rows.some((row) => row.id === id))).toBe(false)
  }
})

test('sending a deleted row again restores it, and undoing its deletion does not duplicate it', async () => {
  const { send, page, list } = await createAccount()
  const [path, budget] = ['/api/budget/transactions/', page('budget')]
  const before = await list(path, budget)
  const [taxi] = before
  await send('DELETE', `${path}${taxi?.id}/`)
  // The body has just a name, but the answer is the complete old row. `from` names a deleted row
  // of this page, so that row is restored and not filled from the request.
  const { body } = await send('POST', `${path}?from=${taxi?.id}`, { name: 'Taxi', page: budget })
  expect(body).toEqual(taxi)
  // The restored row is also back in its old place, not at the end.
  expect(await list(path, budget)).toEqual(before)
  // Undo of the same deletion arrives later. The row exists again by then, so the list has to stay
  // as it is.
  await put(
    send,
    path,
    'transactions',
    budget,
    before.map((row) => toRequest(row)),
  )
  expect(await list(path, budget)).toEqual(before)
})

test('the expenses of a copied trip do not link to transactions on a budget page', async () => {
  const { send, page, list } = await createAccount()
  const [trip] = (await list('/api/trips/', page('trips'))) as [Row]
  // The expense names a transaction and the page that it is on. A copy that kept both would share
  // one transaction with the original trip.
  const expense = { id: 'e1', name: 'Flights', transaction_id: 'b-1', budget_page_id: page('budget') }
  await send('PATCH', `/api/trips/${trip.id}/`, { expenses: [expense] })
  const { body } = await send<{ id: string }>('POST', `/api/pages/${page('trips')}/copy/`, { entries: true })
  expect((await list('/api/trips/', body.id))[0]?.expenses).toEqual([
    { ...expense, transaction_id: null, budget_page_id: null },
  ])
  // Clearing the links in the copy must not change the original.
  expect((await list('/api/trips/', page('trips')))[0]?.expenses).toEqual([expense])
})
