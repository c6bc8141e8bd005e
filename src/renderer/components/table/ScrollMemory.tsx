import { useEffect, useEffectEvent, type RefObject } from 'react'
import { useTabStateAccess } from '@/workspace/tabState'

/** How long a table that is still filling is given to become tall enough. */
const PATIENCE = 1000

/** Keeps a scroll position in the tab, and returns to it when the table comes back. */
export function ScrollMemory({ name, box }: { name: string; box: RefObject<HTMLElement | null> }) {
  const tab = useTabStateAccess()
  const stored = useEffectEvent(() => tab.get(name))
  const store = useEffectEvent((offset: number) => tab.set(name, offset))

  useEffect(() => {
    const element = box.current
    if (!element) return
    const target = Number(stored())
    const started = performance.now()
    let frame = 0
    const restore = () => {
      frame = 0
      element.scrollTop = target
      if (Math.abs(element.scrollTop - target) < 1 || performance.now() - started > PATIENCE) return
      frame = requestAnimationFrame(restore)
    }
    const stop = () => {
      cancelAnimationFrame(frame)
      frame = 0
    }
    // A table that is still short must not overwrite the position it is to return to.
    const remember = () => {
      if (!frame) store(Math.round(element.scrollTop))
    }
    if (target > 0) restore()
    element.addEventListener('scroll', remember, { passive: true })
    element.addEventListener('wheel', stop, { passive: true })
    element.addEventListener('pointerdown', stop)
    return () => {
      stop()
      element.removeEventListener('scroll', remember)
      element.removeEventListener('wheel', stop)
      element.removeEventListener('pointerdown', stop)
    }
  }, [box])

  return null
}
