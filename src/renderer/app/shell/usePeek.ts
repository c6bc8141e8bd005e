import { useEffect, useRef, useState } from 'react'

const CLOSE_DELAY = 160

/** The collapsed sidebar shown over the page: at once on entering, gone a moment after leaving. */
export function usePeek() {
  const [peek, setPeek] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  const onPeekEnter = () => {
    clearTimeout(timer.current)
    setPeek(true)
  }
  const onPeekLeave = () => {
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setPeek(false), CLOSE_DELAY)
  }
  return { peek, setPeek, onPeekEnter, onPeekLeave }
}
