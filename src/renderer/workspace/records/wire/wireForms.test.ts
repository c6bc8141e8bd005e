/*
 * Checks how the record providers turn rows into request bodies and server replies into rows.
 * `check` registers the same tests for each record type from one `Case`: creating and replacing,
 * filling in absent fields, patching and reading. Its provider calls run inside `exchange`, which
 * puts a recording stub in place of `fetch`, answers with a prepared reply and hands back the
 * request together with the provider's result. The last test follows one habit through `fromWire`,
 * `replace` and `update`, to see that a value corrected on reading does not reach the server by
 * accident.
 */
import { describe, expect, test, vi } from 'vitest'
import { rowPrecondition } from '../../../../shared/fingerprint.ts'
import { books } from '@/features/bookshelf/data'
import { emptyBook } from '@/features/bookshelf/model'
import { transactions } from '@/features/budget/data'
import { emptyTransaction } from '@/features/budget/model'
import { events } from '@/features/calendar/data'
import { emptyEvent } from '@/features/calendar/model'
import { sessions } from '@/features/focus/data'
import type { FocusSession } from '@/features/focus/model'
import { goals } from '@/features/goals/data'
import { emptyGoal } from '@/features/goals/model'
import { habits } from '@/features/habits/data'
import { emptyHabit } from '@/features/habits/model'
import { notes } from '@/features/notes/data'
import { emptyNote } from '@/features/notes/model'
import { tasks } from '@/features/tasks/data'
import { emptyTask } from '@/features/tasks/model'
import { trips } from '@/features/trips/data'
import { emptyTrip } from '@/features/trips/model'
import type { RecordProvider, RecordRow } from '../types'
import type { Wire } from './wireForm'

/** Runs a request, which the server answers with `reply`, and returns what was sent. */
async function exchange<Result>(reply: unknown, run: () => Promise<Result>) {
  // Starts empty on every call, and the stub is replaced with it, so index 0 below is the first
  // request of this run.
  const sent: Wire[] = []
  vi.stubGlobal('fetch', (url: string, { method, body }: RequestInit) => {
    // A request without a body, such as that of `list`, is recorded as an empty object, since
    // `JSON.parse` would throw on missing text.
    const text = typeof body === 'string' ? body : '{}'
    sent.push({
      method,
      path: new URL(url).pathname + new URL(url).search,
      body: JSON.parse(text) as unknown,
    })
    return Promise.resolve(new Response(JSON.stringify(reply)))
  })
  const result = await run()
  // Only the first request is handed back. The cast relies on `run` having sent at least one.
  return { sent: sent[0] as { method: string; path: string; body: Wire }, result }
}

/**
 * One fixed instant for all timestamps, so that bodies can be compared exactly.
 */
const at = '2026-03-01T08:00:00.000Z'
/**
 * The plan leaves out `mode`, which is nevertheless expected on the wire as 'timer'. `breaks` and
 * `pausedAt` are filled in to show that they are not sent.
 */
const session: FocusSession = {
  id: 'session-1',
  title: '',
  taskId: 't',
  taskPageId: 'p',
  plan: { focusMinutes: 25, breakMinutes: 5, cycles: 2 },
  breaks: [{ at: 1, ms: 2 }],
  pausedAt: at,
  startedAt: at,
  skippedMs: 0,
  pausedMs: 0,
  endedAt: null,
  focusMinutesLogged: 0,
  breakMinutesLogged: 0,
  completed: false,
}

/**
 * `Row` ties the provider, the sample row and the patches of a case to the same record type.
 */
interface Case<Row extends RecordRow> {
  provider: RecordProvider<Row>
  /**
   * Must end with a slash, because the tests append `bulk/` or a row id directly.
   */
  path: string
  /**
   * The property that holds the list of rows in the body of a replace request.
   */
  bulkKey: string
  row: Row
  /** What is sent when the row is created, apart from the page. */
  wire: Wire
  /**
   * Each pair is a patch and the exact body expected for it. An empty body means that the PATCH
   * still goes out but none of the changed fields are in it.
   */
  patches: [Partial<Row>, Wire][]
  /** Rows as the server may send them, and as they are read. */
  reads: [Wire, object][]
}

/**
 * A calendar link is one object in a row and two fields on the wire. Clearing it has to send both
 * fields as null, which is what `noLink` stands for.
 */
const link = { pageId: 'c', eventId: 'e' }
const flat = { calendar_page_id: 'c', calendar_event_id: 'e' }
const noLink = { calendar_page_id: null, calendar_event_id: null }

function check<Row extends RecordRow>(
  name: string,
  { provider, path, bulkKey, row, wire, patches, reads }: Case<Row>,
) {
  describe(name, () => {
    test('are sent whole on create and replace', async () => {
      // The space in 'p 1' shows the two ways in which a page id travels: unchanged in the body
      // here, and percent-encoded in the query of the replace request. The numeric id of the reply
      // has to come back as a string.
      const created = await exchange({ id: 7 }, () => provider.create('p 1', row))
      expect(created.sent).toEqual({ method: 'POST', path, body: { ...wire, page: 'p 1' } })
      expect(created.result.id).toBe('7')
      // This reply wraps its rows in `results`, whereas `list` gets a bare array in the tests
      // below. The result must be the one row, without the wrapper.
      const replaced = await exchange({ results: [{ id: 7 }], next: 'more' }, () =>
        provider.replace('p 1', [row]),
      )
      expect(replaced.sent).toEqual({
        method: 'PUT',
        path: `${path}bulk/?page=p%201`,
        body: { [bulkKey]: [wire] },
      })
      expect(replaced.result).toHaveLength(1)
    })

    test('have all their fields, even if the server sends none', async () => {
      // The reply is a row without a single field, not even an id. Only the names of the fields
      // are compared, and more than those of `row` are allowed; the values filled in are a matter
      // for `reads`.
      const { result } = await exchange([{}], () => provider.list('p'))
      expect(Object.keys(result[0] ?? {})).toEqual(expect.arrayContaining(Object.keys(row)))
    })

    test.each(patches)('patch %j sends %j', async (patch, body) => {
      // The slash in the row id has to be encoded as %2F, or it would split the path into another
      // segment. No known row is passed along, so the path ends without a precondition.
      const { sent } = await exchange({ id: 7 }, () => provider.update('p', 'a/b', patch))
      expect(sent).toEqual({ method: 'PATCH', path: `${path}a%2Fb/`, body })
    })

    test.each(reads)('%j is read as %j', async (reply, expected) => {
      const { sent, result } = await exchange([reply], () => provider.list('p'))
      expect(sent.path).toBe(`${path}?page=p`)
      // Only the fields named in `expected` are compared, but a list among them must match in
      // length too.
      expect(result[0]).toMatchObject(expected)
    })
  })
}

// `actualMinutes` and `completedAt` are set in the row yet missing from the wire form, and a patch
// of them sends nothing. On reading, the status 'in_review' becomes 'in_progress', and numeric ids
// become strings, also inside the calendar link: event 5 is read as '5'. A link with only one of
// its halves counts as no link.
check('tasks', {
  provider: tasks.provider,
  path: '/api/tasks/',
  bulkKey: 'tasks',
  row: emptyTask({
    title: 'A',
    calendar: link,
    goalId: 'g',
    actualMinutes: 9,
    createdAt: at,
    completedAt: at,
  }),
  wire: {
    title: 'A',
    notes: '',
    status: 'todo',
    priority: 'medium',
    tags: [],
    due_date: null,
    effort_minutes: null,
    progress_fraction: null,
    needs_focus: false,
    goal: 'g',
    goal_step: '',
    subtasks: [],
    reminders: [],
    ...flat,
    note_link: null,
    recurrence: null,
    blocked_by: [],
    properties: {},
    created_at: at,
  },
  patches: [
    [{ calendar: null }, noLink],
    [
      { progress: null, isSample: false },
      { progress_fraction: null, is_sample: false },
    ],
    [{ actualMinutes: 5, completedAt: at, goalPageId: 'x', createdAt: at, id: 'x' }, {}],
  ],
  reads: [
    [
      { id: 1, title: 'A', status: 'in_review', goal: 4, ...flat, calendar_event_id: 5 },
      {
        id: '1',
        status: 'in_progress',
        goalId: '4',
        calendar: { pageId: 'c', eventId: '5' },
        tags: [],
        actualMinutes: 0,
        isSample: false,
      },
    ],
    [
      { id: 1, calendar_page_id: 'c', calendar_event_id: null },
      { calendar: null, reminders: [], properties: {} },
    ],
  ],
})

// `taskIds` is read from the server but not sent, neither on create nor in a patch. A missing
// diagram is read as 'roadmap', while an unfamiliar one such as 'spiral' is kept rather than
// replaced by the default.
check('goals', {
  provider: goals.provider,
  path: '/api/goals/',
  bulkKey: 'goals',
  row: emptyGoal({ taskIds: ['t'], createdAt: at, isSample: true }),
  wire: {
    title: '',
    notes: '',
    status: 'todo',
    tags: [],
    target_date: null,
    color: null,
    diagram: 'roadmap',
    progress_fraction: null,
    steps: [],
    note_link: null,
    properties: {},
    is_sample: true,
    created_at: at,
  },
  patches: [
    [{ taskIds: ['t'], completedAt: at }, {}],
    [{ steps: [] }, { steps: [] }],
  ],
  reads: [
    [
      { id: 1, task_ids: [1, 2] },
      { taskIds: ['1', '2'], diagram: 'roadmap', steps: [] },
    ],
    [
      { id: 1, diagram: 'spiral' },
      { diagram: 'spiral', taskIds: [] },
    ],
  ],
})

/**
 * `sheets` is given explicitly, so that the expected body can say an empty list whatever
 * `emptyNote` would fill in.
 */
const note = emptyNote({ calendar: link, createdAt: at, sheets: [] })
// `updatedAt` is dropped from a patch while `pinned` beside it is sent. Sheets that are not a list
// are read as an empty one, and a calendar page without an event gives no link.
check('notes', {
  provider: notes.provider,
  path: '/api/notes/',
  bulkKey: 'notes',
  row: note,
  wire: {
    title: '',
    icon: null,
    cover: null,
    cover_off: false,
    tags: [],
    date: null,
    pinned: false,
    sheets: [],
    ...flat,
    source: null,
    is_sample: false,
    created_at: at,
  },
  patches: [
    [{ calendar: link }, flat],
    [{ updatedAt: at, pinned: true }, { pinned: true }],
  ],
  reads: [
    [
      { id: 1, sheets: {}, calendar_page_id: 'c' },
      { sheets: [], calendar: null, pinned: false, coverOff: false },
    ],
  ],
})

// Minute 150 of the day is 02:30, and the end is an hour later. Both are sent as wall-clock times
// without an offset. In much of Europe the clocks skip 02:30 on this date, so a detour through a
// local `Date` would shift it there. On reading, the ids 0 and '' both mean null, the reminder
// '10' becomes the number 10, and reminders that are not a list become an empty one.
check('events', {
  provider: events.provider,
  path: '/api/events/',
  bulkKey: 'events',
  row: emptyEvent({ day: '2026-03-29', startMin: 150, calendarId: 'work' }),
  wire: {
    calendar_id: 'work',
    title: '',
    location: '',
    notes: '',
    all_day: false,
    start_at: '2026-03-29T02:30',
    end_at: '2026-03-29T03:30',
    reminders: [],
    task_id: null,
    goal_id: null,
    link_page_id: null,
  },
  patches: [
    [
      { taskId: null, linkPageId: null },
      { task_id: null, link_page_id: null },
    ],
  ],
  reads: [
    [
      { id: 1, task_id: 42, goal_id: 0, link_page_id: '', reminders: ['10', 5] },
      { taskId: '42', goalId: null, linkPageId: null, reminders: [10, 5] },
    ],
    [
      { id: 1, reminders: 'soon' },
      { reminders: [], allDay: false },
    ],
  ],
})

// The nested plan is spread over separate fields on the wire and put together again on reading,
// where an unknown mode falls back to 'timer'. A patch of `pausedAt`, `skippedMs` and `breaks`
// sends nothing, and the first two of the fields read back without a server value are null and an
// empty list.
check('sessions', {
  provider: sessions.provider,
  path: '/api/focus-sessions/',
  bulkKey: 'sessions',
  row: session,
  wire: {
    title: '',
    task: 't',
    task_page: 'p',
    focus_minutes: 25,
    break_minutes: 5,
    cycles: 2,
    mode: 'timer',
    started_at: at,
    ended_at: null,
    paused_ms: 0,
    focus_minutes_logged: 0,
    break_minutes_logged: 0,
    completed: false,
  },
  patches: [
    [
      { plan: { focusMinutes: 50, breakMinutes: 0, cycles: 1, mode: 'stopwatch' } },
      { focus_minutes: 50, break_minutes: 0, cycles: 1, mode: 'stopwatch' },
    ],
    [{ pausedAt: at, skippedMs: 1, breaks: [] }, {}],
  ],
  reads: [
    [
      { id: 1, mode: 'stopwatch', task: 3 },
      { plan: { mode: 'stopwatch' }, taskId: '3', pausedAt: null, breaks: [] },
    ],
    [
      { id: 1, mode: 'other' },
      { plan: { mode: 'timer' }, taskId: null },
    ],
  ],
})

// A change to the log sends the log as it is in the patch. A reply without a schedule gets the
// full default, including the days and the weekly count that a daily habit carries along.
check('habits', {
  provider: habits.provider,
  path: '/api/habits/',
  bulkKey: 'habits',
  row: emptyHabit({ createdAt: at, log: { '2026-03-01': 2 } }),
  wire: {
    title: '',
    notes: '',
    icon: null,
    color: null,
    tags: [],
    schedule: { kind: 'daily', days: [1, 2, 3, 4, 5], timesPerWeek: 3 },
    target: 1,
    unit: '',
    log: { '2026-03-01': 2 },
    archived: false,
    properties: {},
    is_sample: false,
    created_at: at,
  },
  patches: [[{ log: { '2026-03-01': 3 } }, { log: { '2026-03-01': 3 } }]],
  reads: [
    [
      { id: 1 },
      { schedule: { kind: 'daily', days: [1, 2, 3, 4, 5], timesPerWeek: 3 }, target: 1, log: {}, unit: '' },
    ],
  ],
})

// The amount is the same number in both forms, with no conversion: 1250 stays 1250. The server may
// send it as text, and null is read as 0.
check('transactions', {
  provider: transactions.provider,
  path: '/api/budget/transactions/',
  bulkKey: 'transactions',
  row: emptyTransaction({ amount: 1250, date: '2026-03-01', createdAt: at }),
  wire: {
    kind: 'expense',
    name: '',
    date: '2026-03-01',
    amount_minor: 1250,
    category: null,
    notes: '',
    properties: {},
    created_at: at,
  },
  patches: [
    [{ categoryId: null }, { category: null }],
    [{ amount: 5 }, { amount_minor: 5 }],
  ],
  reads: [
    [
      { id: 1, amount_minor: '1250' },
      { amount: 1250, categoryId: null },
    ],
    [{ id: 1, amount_minor: null }, { amount: 0 }],
  ],
})

// Two fields change their names on the way: `link` is sent as `ebook_url` and `cover` as
// `has_cover`.
check('books', {
  provider: books.provider,
  path: '/api/books/',
  bulkKey: 'books',
  row: emptyBook({ link: 'https://example.com', createdAt: at }),
  wire: {
    title: '',
    author: '',
    status: 'tbr',
    unit: 'pages',
    length: null,
    position: 0,
    genres: [],
    rating: null,
    publisher: '',
    ebook_url: 'https://example.com',
    notes: '',
    date_started: null,
    date_finished: null,
    sessions: [],
    quotes: [],
    quote_target: null,
    has_cover: false,
    color: null,
    properties: {},
    created_at: at,
  },
  patches: [
    [
      { link: null, cover: true },
      { ebook_url: null, has_cover: true },
    ],
  ],
  reads: [[{ id: 1 }, { unit: 'pages', cover: false, position: 0, sessions: [], length: null }]],
})

/**
 * These hold the fields that are spelled alike in both forms; the trip case adds those that
 * differ.
 */
const expense = { id: 'e', name: 'Tram', date: '', category: 'transport', notes: '' }
const place = { id: 'l', name: 'Castle', notes: '', rating: 4 }
// Amounts are rounded and cannot go below zero: 12.6 is sent as 13, and -5 as 0. Empty trip dates
// are sent as null. On reading, a missing trip date is null but a missing `visitedOn` is an empty
// string, an expense without a category gets 'other', and an unknown status is kept.
check('trips', {
  provider: trips.provider,
  path: '/api/trips/',
  bulkKey: 'trips',
  row: emptyTrip({
    startDate: '',
    expenses: [{ ...expense, amount: 12.6, transactionId: 'b', budgetPageId: 'p' }],
    places: [{ ...place, visitedOn: '2026-03-01', media: ['m'] }],
    createdAt: at,
  }),
  wire: {
    title: '',
    destination: '',
    start_date: null,
    end_date: null,
    status: 'planning',
    budget_minor: null,
    color: null,
    notes: '',
    itinerary: [],
    packing: [],
    expenses: [{ ...expense, amount_minor: 13, transaction_id: 'b', budget_page_id: 'p' }],
    places: [{ ...place, visited_on: '2026-03-01', media: ['m'] }],
    created_at: at,
  },
  patches: [
    [
      { endDate: '', budget: null },
      { end_date: null, budget_minor: null },
    ],
    [
      { expenses: [{ ...expense, amount: -5, transactionId: null, budgetPageId: null }] },
      { expenses: [{ ...expense, amount_minor: 0, transaction_id: null, budget_page_id: null }] },
    ],
  ],
  reads: [
    [
      { id: 1, status: 'odd', expenses: [{ id: 2, amount_minor: '1250' }], places: [{ id: 3 }] },
      {
        status: 'odd',
        startDate: null,
        packing: [],
        expenses: [{ id: '2', amount: 1250, category: 'other', transactionId: null }],
        places: [{ id: '3', visitedOn: '', rating: null, media: [] }],
      },
    ],
  ],
})

test('a value that was corrected while reading is sent as the server has it, until it is changed', async () => {
  // `days` should be a list, so reading replaces this schedule with the default one.
  const stored = { id: 'h', title: 'Walk', schedule: { days: 5 } }
  const habit = habits.fromWire(stored)
  const { schedule } = habit
  expect(schedule).toEqual({ kind: 'daily', days: [1, 2, 3, 4, 5], timesPerWeek: 3 })
  const { replace, update } = habits.provider
  // Only the title differs from the row that was read. The schedule must therefore go out as the
  // stored `{ days: 5 }`, not as its corrected form.
  const list = await exchange([], () => replace('p', [{ ...habit, title: 'Run' }]))
  expect(list.sent.body).toMatchObject({ habits: [{ title: 'Run', schedule: { days: 5 } }] })

  // Changing one part of the schedule counts as changing the field, so the whole corrected
  // schedule is sent.
  const patch = { schedule: { ...schedule, timesPerWeek: 2 } }
  const { sent } = await exchange(stored, () => update('p', 'h', patch, habit))
  expect(sent.body).toEqual(patch)
  // The precondition is computed from the stored row. One based on the corrected schedule would
  // describe a value that the server never had.
  expect(sent.path).toBe(`/api/habits/h/${rowPrecondition(stored, patch, [])}`)
})
