import { useEffect, useState } from 'react'

/**
 * Returns false at first, and true shortly after the first render, when nothing more is to be done.
 * @param busy whether more is about to be rendered. That delays the result, but by no more than a second.
 */
export function useIdle(busy = false): boolean {
  const [idle, setIdle] = useState(false)
  useEffect(() => {
    if (idle) return
    // Not `requestIdleCallback`, which already runs between the first two frames.
    const timer = setTimeout(() => setIdle(true), busy ? 1000 : 200)
    return () => clearTimeout(timer)
  }, [busy, idle])
  return idle
}
