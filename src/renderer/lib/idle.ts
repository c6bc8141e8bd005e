import { useEffect, useState } from 'react'

/**
 * False at first, true from the moment on when what has been drawn is on screen and nothing more is to do.
 * @param busy more is about to be drawn, which is waited for, though not for long
 */
export function useIdle(busy = false): boolean {
  const [idle, setIdle] = useState(false)
  useEffect(() => {
    const begin = () => setIdle(true)
    // WebKit does not say when it is idle.
    if (busy || !('requestIdleCallback' in window)) {
      const timer = setTimeout(begin, busy ? 1000 : 200)
      return () => clearTimeout(timer)
    }
    const request = requestIdleCallback(begin, { timeout: 1000 })
    return () => cancelIdleCallback(request)
  }, [busy])
  return idle
}
