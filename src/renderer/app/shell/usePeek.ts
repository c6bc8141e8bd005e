import { useEffect, useRef, useState } from 'react'

const CLOSE_DELAY = 160

/**
 * The collapsed sidebar shown over the page: at once on entering, gone a moment after leaving, and at once when the
 * `visit` of that page ends. It belongs to a visit since the pointer may come to it while the next page is being drawn.
 */
export function usePeek(visit: number) {
  const [shownIn, setShownIn] = useState<number | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  const onPeekEnter = () => {
    clearTimeout(timer.current)
    setShownIn(visit)
  }
  const onPeekLeave = () => {
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setShownIn(null), CLOSE_DELAY)
  }
  return { peek: shownIn === visit, onPeekEnter, onPeekLeave }
}
