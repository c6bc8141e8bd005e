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
const FOCUS_DELAY_MS = 50
const MIN_INTERVAL_MS = 1000
let refetchedAt = Date.now()
let timer: ReturnType<typeof setTimeout> | undefined

/** Refetches when the window comes to the front: visible queries now, the others when they are used again. */
function scheduleRefetch() {
  // The clock may have been set back since.
  const passed = Math.abs(Date.now() - refetchedAt)
  clearTimeout(timer)
  // New data may move rows, which must not happen during a press.
  timer = setTimeout(() => afterPress(refetch), Math.max(FOCUS_DELAY_MS, MIN_INTERVAL_MS - passed))
}
function refetch() {
  if (document.visibilityState === 'hidden') return
  refetchedAt = Date.now()
  void queryClient.invalidateQueries({}, { cancelRefetch: false })
}
addEventListener('focus', scheduleRefetch)
document.addEventListener('visibilitychange', scheduleRefetch)
// After sleep, the network may return only after the window has tried to refetch.
addEventListener('online', scheduleRefetch)

const MINUTE = 60_000
let lastCheck = { time: Date.now(), day: todayISO() }

function checkClock() {
  const { time, day } = lastCheck
  lastCheck = { time: Date.now(), day: todayISO() }
  if (lastCheck.time - time > 2 * MINUTE || lastCheck.day !== day) scheduleRefetch()
}

/** Refetches after sleep and at midnight, when a visible window gets no event. */
export const watchClock = () => void setInterval(checkClock, MINUTE)
