import { expect, vi } from 'vitest'
import { API_BASE } from '@/lib/server/api'

export type WireRow = Record<string, unknown> & { id: string }

interface HeldRequest {
  method: string
  path: string
  body: Record<string, unknown>
  /** The server does what was asked; its answer is still on the way. */
  handle: () => void
  /** The answer arrives, after `handle` if that was not called yet. Given rows are what the server made of a list. */
  answer: (stored?: WireRow[]) => Promise<void>
  /** By default so that the very same may be taken later. */
  refuse: (status?: number, body?: object) => Promise<void>
}

/** Lets everything run that waits for no answer. One step brings up the next, and on a busy machine each takes a turn. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 4; turn++) {
    // A clock that a test has in its hands would let each turn wait for its next tick.
    if (vi.isFakeTimers()) await vi.advanceTimersByTimeAsync(0)
    else await new Promise((resolve) => setTimeout(resolve, 0))
  }
}

/** What still waits in any of these servers. */
const waiting: HeldRequest[][] = []

/** Nothing asked by one test may keep the next one waiting, not even what is asked for after its end. */
export async function hangUp(): Promise<void> {
  for (const open of waiting) {
    for (let request = open[0]; request; request = open[0]) await request.answer()
  }
  waiting.length = 0
}

/**
 * A server for rows of one resource whose answers wait until a test lets them go. It gives new ids at every whole-list
 * replace, which any server may do. All pages share its one list, unless it is to tell them apart.
 */
export function heldServer(resource: string, bulkKey: string, hasPages = false) {
  let rows: WireRow[] = []
  const deleted: WireRow[] = []
  let made = 0
  const open: HeldRequest[] = []
  waiting.push(open)
  const store = (row: Record<string, unknown>): WireRow => ({ ...row, id: `s${++made}` })

  function work(method: string, path: string, body: Record<string, unknown>): unknown {
    const id = /\/([^/?]+)\/(?:\?.*)?$/.exec(path)?.[1]
    const page = hasPages && /[?&]page=([^&]+)/.exec(path)?.[1]
    const isHere = (row: WireRow) => !page || row['page'] === page
    if (method === 'GET') return rows.filter(isHere)
    if (method === 'PUT') {
      const sent = (body[bulkKey] as WireRow[]).map((row) => store(page ? { ...row, page } : row))
      rows = [...rows.filter((row) => !isHere(row)), ...sent]
      return sent
    }
    if (method === 'POST') {
      const back = deleted.find((row) => path.includes(`from=${row.id}`))
      rows = [...rows, back ?? store(body)]
      return rows.at(-1)
    }
    if (method === 'DELETE') {
      deleted.push(...rows.filter((row) => row.id === id))
      rows = rows.filter((row) => row.id !== id)
    } else rows = rows.map((row) => (row.id === id ? { ...row, ...body } : row))
    return rows.find((row) => row.id === id) ?? null
  }

  vi.stubGlobal('fetch', (url: string, { method = 'GET', body }: RequestInit) => {
    if (!waiting.includes(open)) return Promise.reject(new TypeError('This test is over'))
    let arrive: (response: Response) => void = () => undefined
    const path = url.slice(API_BASE.length)
    const sent = typeof body === 'string' ? (JSON.parse(body) as Record<string, unknown>) : {}
    let result: string | undefined
    const finish = async (response: Response) => {
      open.splice(open.indexOf(request), 1)
      arrive(response)
      await settle()
    }
    const request: HeldRequest = {
      method,
      path,
      body: sent,
      handle: () => void (result ??= JSON.stringify(work(method, path, sent))),
      answer: (stored) => {
        request.handle()
        if (stored) rows = stored
        if (method === 'PATCH' && result === 'null') return request.refuse(404)
        return finish(new Response(stored ? JSON.stringify(stored) : result))
      },
      refuse: (status = 403, body = { detail: 'No' }) =>
        finish(new Response(JSON.stringify(body), { status })),
    }
    open.push(request)
    return new Promise<Response>((resolve) => (arrive = resolve))
  })

  return {
    /** What the server holds. */
    rows: () => rows,
    add: (...titles: string[]) => void (rows = [...rows, ...titles.map((title) => store({ title }))]),
    /** "GET", "PATCH s1/": every request that waits for its answer. */
    open: () =>
      open.map(({ method, path }) => `${method} ${path.replace(resource, '').replace(/\?.*/, '')}`.trim()),
    /** The one request that waits and matches. */
    async request(method: string): Promise<HeldRequest> {
      await settle()
      const found = open.filter((request) => request.method === method)
      expect(found.length, `${method} among ${open.map((request) => request.method).join()}`).toBeGreaterThan(
        0,
      )
      return found[0] as HeldRequest
    },
    /** Answers all that is asked before such a request. */
    async answerUntil(method: string) {
      await settle()
      for (let [next] = open; next && next.method !== method; [next] = open) await next.answer()
    },
    /** The window closes and opens again: nobody hears the answers to what was asked before. */
    async restart({ handled = false, isLeaving = false } = {}) {
      if (!isLeaving) dispatchEvent(new Event('pagehide'))
      await settle()
      for (let [next] = open; next; [next] = open) {
        if (handled) next.handle()
        await next.refuse(503)
      }
      dispatchEvent(new Event('pageshow'))
    },
    /** Answers everything until nothing is asked any more. */
    async answerAll() {
      await settle()
      for (let request = open[0]; request; request = open[0]) await request.answer()
    },
  }
}
