import { useEffect, useRef, useState } from 'react'
import { useSessionReturn } from '@/features/focus/runningSession'
import { prefersMotion } from '@/lib/settings/appSettings'

/** Lets a part of the title bar slide in when a focus session stops covering the window. */
export function useReturnMotion(delay: number) {
  const part = useRef<HTMLDivElement>(null)
  const returned = useSessionReturn()
  const [returnedAtMount] = useState(returned)
  useEffect(() => {
    if (returned === returnedAtMount || !prefersMotion()) return
    const motion = part.current?.animate([{ opacity: 0, transform: 'translateX(-28px)' }, {}], {
      duration: 320,
      delay,
      easing: 'cubic-bezier(0.22, 1, 0.36, 1)',
      fill: 'backwards',
    })
    return () => motion?.cancel()
  }, [returned, returnedAtMount, delay])
  return part
}
