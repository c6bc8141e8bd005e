/*
 * Builds sample rows for each page type and loads them into a new account. Each builder returns a
 * `RowSet`, which holds a recipe rather than the rows: `signUpWithRows` calls `row` for every
 * index below `count` when it sends them. Rows vary by remainders of their index instead of by
 * chance, so a set has the same mix in each run. Some dates are fixed in 2026, while those of
 * transactions, habits and events follow the current day.
 */
import type { Page } from 'playwright-core'
import { signUp } from '../../e2e/app.ts'
import { addDays, localDay } from '../../src/shared/days.ts'

/** Rows of one type, in the form that the server accepts. */
export interface RowSet {
  /** The id of the page type. */
  type: string
  /** For example "/api/tasks/". */
  path: string
  /** The name of the list in the body of a bulk replace. */
  list: string
  /**
   * With 0, nothing is sent, and `path` and `list` are not used.
   */
  count: number
  row: (index: number) => object
}

/**
 * Days past the end of January roll over: index 31 gives 2026-02-01. Index 400 starts again at
 * 2026-01-01.
 */
const day = (index: number) => new Date(Date.UTC(2026, 0, 1 + (index % 400))).toISOString().slice(0, 10)
/**
 * One millisecond apart, so that no two rows of a set share a time and their order is clear.
 */
const createdAt = (index: number) => new Date(Date.UTC(2026, 0, 1) + index).toISOString()

export const tasks = (count: number): RowSet => ({
  type: 'tasks',
  path: '/api/tasks/',
  list: 'tasks',
  count,
  // Status and priority share a remainder, so they come in fixed pairs: index 4 is in progress
  // with medium priority, and as a multiple of four it has a subtask.
  row: (index) => ({
    title: `Answer letter number ${index}`,
    notes: 'Someone wrote two pages by hand, so a line will not do.',
    status: ['todo', 'in_progress', 'done'][index % 3],
    priority: ['high', 'medium', 'low'][index % 3],
    tags: index % 2 ? ['work', 'errand'] : ['home'],
    due_date: day(index),
    effort_minutes: 20,
    subtasks: index % 4 ? [] : [{ id: 's-1', title: 'Find the envelope', done: true }],
    created_at: createdAt(index),
  }),
})

/** All are in the current month, which the page shows first. */
export const transactions = (count: number): RowSet => ({
  type: 'budget',
  path: '/api/budget/transactions/',
  list: 'transactions',
  count,
  // The date joins the current year and month in UTC with a day from 1 to 28, which exists in
  // every month. Index 27 falls on the 28th, index 28 on the 1st.
  row: (index) => ({
    kind: index % 5 ? 'expense' : 'income',
    name: `Stamps for letter number ${index}`,
    date: `${new Date().toISOString().slice(0, 8)}${String(1 + (index % 28)).padStart(2, '0')}`,
    amount_minor: 120 + (index % 900),
    category: ['food', 'going-out', 'home', null][index % 4],
    notes: index % 3 ? '' : 'For the letters that are written by hand.',
    created_at: createdAt(index),
  }),
})

const YEAR = 365
const HABIT_KINDS = ['daily', 'weekdays', 'weekly']

/** Each was logged on three of four days for a year. */
export const habits = (count: number): RowSet => ({
  type: 'habits',
  path: '/api/habits/',
  list: 'habits',
  count,
  row(index) {
    // Runs from today backwards, so the last entry is the oldest day. It becomes the creation
    // date, and no log comes before it. The index fills the milliseconds there, which have three
    // digits and so suit indexes up to 999.
    const days = Array.from({ length: YEAR }, (_, ago) => localDay(new Date(Date.now() - ago * 86_400_000)))
    return {
      title: `Practise piece number ${index}`,
      color: index % 2 ? 'violet' : null,
      schedule: { kind: HABIT_KINDS[index % 3], days: [1, 3, 5], timesPerWeek: 3 },
      target: 1 + (index % 2),
      log: Object.fromEntries(days.filter((_, ago) => (ago + index) % 4).map((day) => [day, 2])),
      created_at: `${days.at(-1) ?? ''}T00:00:00.${String(index).padStart(3, '0')}`,
    }
  },
})

export const goals = (count: number): RowSet => ({
  type: 'goals',
  path: '/api/goals/',
  list: 'goals',
  count,
  // The last digit of the index is the number of finished steps: goal 23 has three, goal 30 none.
  // No goal has all ten, which fits its status.
  row: (index) => ({
    title: `Learn song number ${index}`,
    status: 'in_progress',
    diagram: index % 2 ? 'tree' : 'roadmap',
    color: 'teal',
    target_date: day(index),
    steps: Array.from({ length: 10 }, (_, step) => ({
      id: `st-${step}`,
      title: `Play verse ${step + 1} by heart`,
      done: step < index % 10,
      weight: null,
    })),
    created_at: createdAt(index),
  }),
})

/** Spread over a year around today. One in twenty takes several days. */
export const events = (count: number): RowSet => ({
  type: 'calendar',
  path: '/api/events/',
  list: 'events',
  count,
  row(index) {
    // Index 0 lies 182 days before today, index 182 is today and index 364 lies 182 days after it.
    // Then the round starts again.
    const on = (later = 0) => addDays(localDay(new Date()), (index % YEAR) - 182 + later)
    const long = index % 20 === 0
    // Stays between 10 and 19, so it needs no leading zero and the end is on the same day. Index 3
    // runs from 11:30 to 12:15, index 4 from 18:00 to 19:15.
    const hour = 10 + ((index * 7) % 10)
    return {
      title: `Meeting about letter ${index}`,
      notes: 'Bring the envelopes.',
      calendar_id: ['work', 'personal', 'health'][index % 3],
      all_day: long,
      start_at: long ? on() : `${on()}T${hour}:${index % 2 ? '30' : '00'}`,
      end_at: long ? on(2) : `${on()}T${hour + 1}:15`,
      reminders: [],
      created_at: createdAt(index),
    }
  },
})

/** Each has twelve lines, and two of three have a cover. */
export const notes = (count: number): RowSet => ({
  type: 'notes',
  path: '/api/notes/',
  list: 'notes',
  count,
  // Block ids repeat from note to note and are unique only within one.
  row: (index) => ({
    title: `Thoughts of morning number ${index}`,
    cover: index % 3 ? { type: 'gradient', id: ['moss', 'tide'][index % 2] } : null,
    tags: index % 2 ? ['ideas', 'work'] : ['personal'],
    date: day(index),
    pinned: index % 50 === 0,
    sheets: [
      {
        id: 'sh-1',
        name: 'Sheet 1',
        blocks: Array.from({ length: 12 }, (_, line) => ({
          id: `b-${line}`,
          type: ['heading', 'text', 'bullet'][line % 3],
          text: `Line ${line} of what went through my head before breakfast.`,
        })),
      },
    ],
    created_at: createdAt(index),
  }),
})

/** Each takes five days, with twenty plans, ten expenses and five places. */
export const trips = (count: number): RowSet => ({
  type: 'trips',
  path: '/api/trips/',
  list: 'trips',
  count,
  row(index) {
    // Numbers the items of one list from `x-0`, so ids repeat across the lists of a trip.
    const list = <Item>(length: number, item: (at: number) => Item) =>
      Array.from({ length }, (_, at) => ({ id: `x-${at}`, ...item(at) }))
    // Deals items out over the five days in turn: twenty plans make four a day, ten expenses two a
    // day.
    const on = (at: number) => addDays(day(index), at % 5)
    return {
      title: `Journey to pen friend number ${index}`,
      destination: 'A village by the sea',
      start_date: on(0),
      end_date: on(4),
      status: ['planning', 'booked', 'done'][index % 3],
      color: 'teal',
      itinerary: list(20, (at) => ({
        day: on(at),
        time: '10:00',
        title: `Visit ${at}`,
        notes: '',
        done: false,
      })),
      expenses: list(10, (at) => ({
        name: `Ticket ${at}`,
        amount_minor: 1250,
        date: on(at),
        category: 'transport',
      })),
      places: list(5, (at) => ({ name: `Bay ${at}`, visited_on: on(at), notes: '', rating: 4, media: [] })),
      created_at: createdAt(index),
    }
  },
})

/** One in forty has a cover, and one in a hundred is being read. */
export const books = (count: number): RowSet => ({
  type: 'bookshelf',
  path: '/api/books/',
  list: 'books',
  count,
  // Multiples of three have no rating and no progress, which suits their status "tbr". Book 7 is
  // read, at position 120, with a rating of 3. Multiples of 100 are being read whatever their
  // remainder by three.
  row: (index) => ({
    title: `Collected letters, volume ${index}`,
    author: ['Ines Falk', 'Tomas Ek', 'Ruth Vale'][index % 3],
    publisher: 'Small Press',
    status: index % 100 ? ['tbr', 'read', 'abandoned'][index % 3] : 'reading',
    length: 300,
    position: index % 3 ? 120 : 0,
    genres: ['fiction', 'classic'],
    rating: index % 3 ? 1 + (index % 5) : null,
    has_cover: index % 40 === 0,
    sessions: [{ id: 's-1', date: day(index), amount: 30 }],
    created_at: createdAt(index),
  }),
})

/** A dashboard has no rows of its own: it shows those of the other pages. */
export const dashboard: RowSet = { type: 'dashboard', path: '', list: '', count: 0, row: () => ({}) }

/** Creates an account, fills its first pages with these rows, and returns the ids of the pages. */
export async function signUpWithRows(page: Page, sets: readonly RowSet[]): Promise<string[]> {
  // Starts waiting before the sign-up begins, so the request cannot slip past. Its headers carry
  // the authorization that the calls below reuse.
  const [request] = await Promise.all([
    page.waitForRequest(
      (request) => request.url().endsWith('/api/spaces/') && 'authorization' in request.headers(),
    ),
    signUp(page),
  ])
  const headers = { ...request.headers(), 'content-type': 'application/json' }
  // Repeats the request from this process to learn which page has which type.
  const spaces = (await (await fetch(request.url(), { headers })).json()) as {
    pages: { id: string; typeId: string }[]
  }[]
  const ids: string[] = []
  for (const { type, path, list, count, row } of sets) {
    const id = spaces.flatMap(({ pages }) => pages).find(({ typeId }) => typeId === type)?.id ?? ''
    // Added before empty sets are skipped, so that the ids stay in step with `sets`. Sets of the
    // same type get the same id, as the first page of that type is taken.
    ids.push(id)
    if (count === 0) continue
    const response = await fetch(new URL(`${path}bulk/?page=${id}`, request.url()), {
      method: 'PUT',
      headers,
      body: JSON.stringify({ [list]: Array.from({ length: count }, (_, index) => row(index)) }),
    })
    // Ends the run at the first refusal, since figures for a page without its rows would mean
    // nothing.
    if (!response.ok) throw new Error(`The rows were refused: ${response.status}`)
  }
  // The window may already have read the example rows.
  await page.reload()
  return ids
}
