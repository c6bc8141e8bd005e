/*
 * Reports a pause once `PAUSE` milliseconds have passed since mounting or since the last `input`
 * event from a textarea inside `root`. Each such event ends the pause and restarts the timer.
 */
import { useEffect, useState, type RefObject } from 'react'

const PAUSE = 5000

/** Whether nothing has been typed into the sheet for a while. */
export function useWritingPause(root: RefObject<HTMLElement | null>): boolean {
  const [paused, setPaused] = useState(false)
  useEffect(() => {
    const element = root.current
    let timer: ReturnType<typeof setTimeout>
    const wait = () => {
      clearTimeout(timer)
      timer = setTimeout(() => setPaused(true), PAUSE)
    }
    const typed = ({ target }: Event) => {
      // Input in other elements, such as the cells of a table, does not count.
      if (!(target instanceof HTMLTextAreaElement)) return
      setPaused(false)
      wait()
    }
    wait()
    element?.addEventListener('input', typed)
    return () => {
      clearTimeout(timer)
      element?.removeEventListener('input', typed)
    }
  }, [root])
  return paused
}
