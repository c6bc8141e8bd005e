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

/** Coming to the front is told by two events, and often done by a press that is heard right after them. */
const MOMENT_MS = 50
const PAUSE_MS = 1000
let readAt = Date.now()
let timer: ReturnType<typeof setTimeout> | undefined

/** A window that comes to the front reads again what it shows, and the rest once it is shown. */
function comeToFront() {
  // Also by a clock that has been set back since.
  const passed = Math.abs(Date.now() - readAt)
  clearTimeout(timer)
  // What has changed elsewhere may move the rows.
  timer = setTimeout(() => afterPress(readAgain), Math.max(MOMENT_MS, PAUSE_MS - passed))
}
function readAgain() {
  if (document.visibilityState === 'hidden') return
  readAt = Date.now()
  void queryClient.invalidateQueries({}, { cancelRefetch: false })
}
addEventListener('focus', comeToFront)
document.addEventListener('visibilitychange', comeToFront)
// A machine that wakes up may have its network only after its window has tried to read.
addEventListener('online', comeToFront)

const MINUTE = 60_000
let lookedAt = { time: Date.now(), day: todayISO() }

/** A window that is in sight as the machine wakes up, or as a day begins, comes to the front without an event. */
function lookAgain() {
  const { time, day } = lookedAt
  lookedAt = { time: Date.now(), day: todayISO() }
  if (lookedAt.time - time > 2 * MINUTE || lookedAt.day !== day) comeToFront()
}
setInterval(lookAgain, MINUTE)
