import { useEffect, useState } from 'react'

/**
 * False at first, true from the moment on when what has been drawn is on screen and nothing more is to do.
 * @param busy more is about to be drawn, which is waited for, though not for long
 */
export function useIdle(busy = false): boolean {
  const [idle, setIdle] = useState(false)
  useEffect(() => {
    if (idle) return
    // The browser calls itself idle even between the first two frames.
    const timer = setTimeout(() => setIdle(true), busy ? 1000 : 200)
    return () => clearTimeout(timer)
  }, [busy, idle])
  return idle
}
