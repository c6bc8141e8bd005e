import { useEffect, useRef } from 'react'

/** How long a request waits for its page. */
const TTL_MS = 60_000

interface Handoff {
  pageId: string
  /** In the form that the receiving page type understands. */
  fields: Record<string, unknown>
  /** Called when the row is stored. */
  onStored?: (() => void) | undefined
  at: number
}

interface Reveal {
  pageId: string
  rowId: string
  at: number
}

const listeners = new Set<() => void>()

/** Holds one request at most; staging another replaces it, whatever page it was for. */
function createSlot<Request extends { pageId: string; at: number }>() {
  let pending: Request | null = null
  return {
    stage(request: Request) {
      pending = request
      for (const listener of [...listeners]) listener()
    },
    take(pageId: string): Request | null {
      if (pending && Date.now() - pending.at > TTL_MS) pending = null
      if (pending?.pageId !== pageId) return null
      const taken = pending
      pending = null
      return taken
    },
  }
}

const handoffs = createSlot<Handoff>()
const reveals = createSlot<Reveal>()

/** Asks a page to create a row. Stage first, open the page second. */
export const stageHandoff = (pageId: string, fields: Handoff['fields'], onStored?: Handoff['onStored']) =>
  handoffs.stage({ pageId, fields, onStored, at: Date.now() })
export const takeHandoff = (pageId: string) => handoffs.take(pageId)

/** Asks a page to show a row. Stage first, open the page second. */
export const stageReveal = (pageId: string, rowId: string) => reveals.stage({ pageId, rowId, at: Date.now() })
export const takeReveal = (pageId: string) => reveals.take(pageId)

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function useRequests<Request>(
  take: (pageId: string) => Request | null,
  pageId: string,
  ready: boolean,
  receive: (request: Request) => void,
) {
  const latest = useRef(receive)
  useEffect(() => {
    latest.current = receive
  })
  useEffect(() => {
    if (!ready) return
    const check = () => {
      const request = take(pageId)
      if (request) latest.current(request)
    }
    check()
    return subscribe(check)
  }, [take, pageId, ready])
}

/** `ready`: the page's rows have loaded. Until then a request waits. */
export function useReveal(pageId: string, ready: boolean, onReveal: (rowId: string) => void): void {
  useRequests(takeReveal, pageId, ready, ({ rowId }) => onReveal(rowId))
}

export function useHandoff(
  pageId: string,
  ready: boolean,
  onReceive: (handoff: Pick<Handoff, 'fields' | 'onStored'>) => void,
): void {
  useRequests(takeHandoff, pageId, ready, onReceive)
}
