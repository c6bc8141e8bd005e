import { useEffect, useRef, useState } from 'react'

const CLOSE_DELAY = 160

/**
 * Whether the collapsed sidebar is shown over the page. It opens when the pointer enters, and closes shortly after the
 * pointer has left, or at once when `visit` changes. The state belongs to one visit of a page, since the pointer may
 * enter again while the next page is still rendering.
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
