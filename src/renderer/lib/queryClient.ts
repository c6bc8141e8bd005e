import { QueryClient } from '@tanstack/react-query'
import { todayISO } from './dates'
import { afterPress } from './input/press'

export const queryClient = new QueryClient({
  defaultOptions: {
    // The server may run on this machine: being offline is no reason to wait.
    queries: { refetchOnWindowFocus: false, retry: 1, staleTime: 60_000, networkMode: 'always' },
    mutations: { networkMode: 'always' },
  },
})

/**
 * How long to wait before refetching, in ms. A window that comes to the front gets two events, and often a press right
 * after them.
 */
const MOMENT_MS = 50
const PAUSE_MS = 1000
let readAt = Date.now()
let timer: ReturnType<typeof setTimeout> | undefined

/** Refetches when the window comes to the front: visible queries now, the others when they are used again. */
function comeToFront() {
  // The clock may have been set back since.
  const passed = Math.abs(Date.now() - readAt)
  clearTimeout(timer)
  // New data may move rows, which must not happen during a press.
  timer = setTimeout(() => afterPress(readAgain), Math.max(MOMENT_MS, PAUSE_MS - passed))
}
function readAgain() {
  if (document.visibilityState === 'hidden') return
  readAt = Date.now()
  void queryClient.invalidateQueries({}, { cancelRefetch: false })
}
addEventListener('focus', comeToFront)
document.addEventListener('visibilitychange', comeToFront)
// After sleep, the network may return only after the window has tried to refetch.
addEventListener('online', comeToFront)

const MINUTE = 60_000
let lookedAt = { time: Date.now(), day: todayISO() }

/** Refetches after sleep and at midnight, when a visible window gets no event. */
function lookAgain() {
  const { time, day } = lookedAt
  lookedAt = { time: Date.now(), day: todayISO() }
  if (lookedAt.time - time > 2 * MINUTE || lookedAt.day !== day) comeToFront()
}
setInterval(lookAgain, MINUTE)
