import { QueryClient } from '@tanstack/react-query'

export const queryClient = new QueryClient({
  defaultOptions: {
    // The server may run on this machine: being offline is no reason to wait.
    queries: { refetchOnWindowFocus: false, retry: 1, staleTime: 60_000, networkMode: 'always' },
    mutations: { networkMode: 'always' },
  },
})

/** Coming to the front is told by two events, one right after the other. */
const TOGETHER_MS = 100
const PAUSE_MS = 1000
let readAt = Date.now()
let timer: ReturnType<typeof setTimeout> | undefined

/** A window that comes to the front reads again what it shows, and the rest once it is shown. */
function comeToFront() {
  // Also by a clock that has been set back since.
  const passed = Math.abs(Date.now() - readAt)
  if (document.visibilityState === 'hidden' || passed < TOGETHER_MS) return
  clearTimeout(timer)
  if (passed < PAUSE_MS) {
    timer = setTimeout(comeToFront, PAUSE_MS - passed)
    return
  }
  readAt = Date.now()
  void queryClient.invalidateQueries({}, { cancelRefetch: false })
}
addEventListener('focus', comeToFront)
document.addEventListener('visibilitychange', comeToFront)
