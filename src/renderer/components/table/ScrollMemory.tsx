import { useEffect, useEffectEvent, type RefObject } from 'react'
import { useTabStateAccess } from '@/workspace/tabState'

/** How long to wait, in ms, until the table is tall enough for the stored position. */
const RESTORE_TIMEOUT = 1000

/** Stores the scroll position of a table in its tab, and restores it when the table mounts again. */
export function ScrollMemory({ name, box }: { name: string; box: RefObject<HTMLElement | null> }) {
  const tab = useTabStateAccess()
  const readPosition = useEffectEvent(() => tab.get(name))
  const storePosition = useEffectEvent((offset: number) => tab.set(name, offset))

  useEffect(() => {
    const element = box.current
    if (!element) return
    const target = Number(readPosition())
    const started = performance.now()
    let frame = 0
    const restore = () => {
      frame = 0
      element.scrollTop = target
      if (Math.abs(element.scrollTop - target) < 1 || performance.now() - started > RESTORE_TIMEOUT) return
      frame = requestAnimationFrame(restore)
    }
    const stop = () => {
      cancelAnimationFrame(frame)
      frame = 0
    }
    // While the position is being restored, the table may be too short for it. Its own position must not be stored
    // then.
    const remember = () => {
      if (!frame) storePosition(Math.round(element.scrollTop))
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
