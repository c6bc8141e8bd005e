import { expect, vi } from 'vitest'
import { API_BASE } from '@/lib/server/api'

export type WireRow = Record<string, unknown> & { id: string }

interface HeldRequest {
  method: string
  path: string
  body: Record<string, unknown>
  /** Lets the server handle the request. The response is still on its way. */
  handle: () => void
  /** Sends the response, after `handle` if that has not been called yet. `stored` replaces the rows of the server. */
  answer: (stored?: WireRow[]) => Promise<void>
  /** With the default status, the same request may succeed later. */
  refuse: (status?: number, body?: object) => Promise<void>
}

/**
 * Waits until everything has run that does not need a response. One step may start another, so it takes several turns.
 */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 4; turn++) {
    // With fake timers, a real timeout would never end.
    if (vi.isFakeTimers()) await vi.advanceTimersByTimeAsync(0)
    else await new Promise((resolve) => setTimeout(resolve, 0))
  }
}

/** The pending requests of all these servers. */
const waiting: HeldRequest[][] = []

/** Responds to all pending requests and rejects later ones, so that they can't affect the next test. */
export async function hangUp(): Promise<void> {
  for (const open of waiting) {
    for (let request = open[0]; request; request = open[0]) await request.answer()
  }
  waiting.length = 0
}

/**
 * A fake server for one type of rows, which responds when the test says so. When a whole list is replaced, all its rows
 * get new ids, which any server may do. All pages share one list, unless `hasPages` is set.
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
    /** The rows on the server. */
    rows: () => rows,
    add: (...titles: string[]) => void (rows = [...rows, ...titles.map((title) => store({ title }))]),
    /** All pending requests, such as "GET" or "PATCH s1/". */
    open: () =>
      open.map(({ method, path }) => `${method} ${path.replace(resource, '').replace(/\?.*/, '')}`.trim()),
    /** Returns the first pending request with this method. */
    async request(method: string): Promise<HeldRequest> {
      await settle()
      const found = open.filter((request) => request.method === method)
      expect(found.length, `${method} among ${open.map((request) => request.method).join()}`).toBeGreaterThan(
        0,
      )
      return found[0] as HeldRequest
    },
    /** Responds to all requests that come before the first one with this method. */
    async answerUntil(method: string) {
      await settle()
      for (let [next] = open; next && next.method !== method; [next] = open) await next.answer()
    },
    /** Closes the window and opens it again. Responses to earlier requests are lost. */
    async restart({ handled = false, isLeaving = false } = {}) {
      if (!isLeaving) dispatchEvent(new Event('pagehide'))
      await settle()
      for (let [next] = open; next; [next] = open) {
        if (handled) next.handle()
        await next.refuse(503)
      }
      dispatchEvent(new Event('pageshow'))
    },
    /** Drops all pending requests without a response, as if their window had crashed. */
    forget: () => void open.splice(0),
    /** Responds to all pending requests, and to those that follow from the responses. */
    async answerAll() {
      await settle()
      for (let request = open[0]; request; request = open[0]) await request.answer()
    },
  }
}
