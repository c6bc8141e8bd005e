import { useEffect, useState } from 'react'

/** False at first, true from the moment on when what has been drawn is on screen and nothing more is to do. */
export function useIdle(): boolean {
  const [idle, setIdle] = useState(false)
  useEffect(() => {
    const begin = () => setIdle(true)
    // WebKit does not say when it is idle.
    if (!('requestIdleCallback' in window)) {
      const timer = setTimeout(begin, 200)
      return () => clearTimeout(timer)
    }
    const request = requestIdleCallback(begin, { timeout: 1000 })
    return () => cancelIdleCallback(request)
  }, [])
  return idle
}
