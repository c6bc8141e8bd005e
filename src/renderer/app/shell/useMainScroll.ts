import type Lenis from 'lenis'
import { useEffect, useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'
import { prefersMotion } from '@/lib/settings/appSettings'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { useIdle } from '@/lib/useIdle'
import { useTabStateAccess } from '@/workspace/tabState'
import type { TabStateAccess } from '@/workspace/tabState'
import { useTabs } from '@/workspace/tabs/TabsProvider'

const DURATION = 0.55
const SCROLL_KEY = 'shell:scroll'
const RESTORE_STEP = 60
const RESTORE_TIMEOUT = 2000
const USER_EVENTS = ['wheel', 'touchstart', 'pointerdown', 'keydown'] as const

const loadSmoother = () => import('lenis')

type Offsets = Readonly<Record<string, number>>
const EMPTY_OFFSETS: Offsets = {}

/** Makes the main area scroll smoothly, and restores its scroll position for each tab and path. */
export function useMainScroll(area: HTMLElement | null): void {
  const { settings } = useAppSettings()
  const smoother = useRef<Lenis | null>(null)
  const idle = useIdle()
  useEffect(() => {
    if (!area || !settings.smoothScroll || !idle) return
    let wanted = true
    const begin = async () => {
      const { default: Smoother } = await loadSmoother()
      if (!wanted) return
      smoother.current = new Smoother({
        wrapper: area,
        content: area.firstElementChild ?? area,
        duration: DURATION,
        autoRaf: true,
        // The app's own setting counts instead, and it may change at any time.
        respectReducedMotion: false,
        virtualScroll: () => prefersMotion(),
      })
    }
    void begin()
    // When a panel opens beside the page, the page gets a new layout. A scroll that is still running would move the
    // clicked row away.
    const observer = new ResizeObserver(() => smoother.current?.reset())
    observer.observe(area)
    return () => {
      wanted = false
      observer.disconnect()
      smoother.current?.destroy()
      smoother.current = null
    }
  }, [area, settings.smoothScroll, idle])

  const { pathname } = useLocation()
  const { active } = useTabs()
  const access = useTabStateAccess()
  const arrived = active.path === pathname
  const scrolled = useRef<HTMLElement>(null)
  useLayoutEffect(() => {
    if (!area || !arrived) return
    const atTop = scrolled.current !== area
    scrolled.current = area
    return rememberScroll(area, atTop, pathname, active.formerPath, access, () => {
      smoother.current?.reset()
      smoother.current?.resize()
    })
  }, [area, access, pathname, active.formerPath, arrived])
}

/** Restores the scroll position stored for a path, and then keeps it up to date. Returns a function that stops this. */
function rememberScroll(
  area: HTMLElement,
  /** Whether the area was just created. Reading its position would force a layout, long before the page is complete. */
  atTop: boolean,
  path: string,
  /** The path of the same item before it got another id. */
  formerPath: string | undefined,
  access: TabStateAccess,
  measure: () => void,
): () => void {
  const offsets = () => (access.get(SCROLL_KEY) as Offsets | undefined) ?? EMPTY_OFFSETS
  const target = offsets()[path] ?? offsets()[formerPath ?? ''] ?? 0
  let lastOffset = target
  let frame = 0

  const store = () => {
    frame = 0
    if ((offsets()[path] ?? 0) !== lastOffset) access.set(SCROLL_KEY, { ...offsets(), [path]: lastOffset })
  }

  const began = performance.now()
  let timer: ReturnType<typeof setInterval> | undefined
  const endRestore = () => {
    clearInterval(timer)
    timer = undefined
  }
  const scrollToTarget = () => {
    area.scrollTop = target
    measure()
    // A page that is still loading may not be tall enough yet.
    if (Math.round(area.scrollTop) === target || performance.now() - began >= RESTORE_TIMEOUT) endRestore()
  }
  if (target > 0) timer = setInterval(scrollToTarget, RESTORE_STEP)
  if (target > 0 || !atTop) scrollToTarget()

  const onScroll = () => {
    // While the position is being restored, a page that is still too short must not overwrite it.
    if (timer === undefined) lastOffset = Math.round(area.scrollTop)
    frame ||= requestAnimationFrame(store)
  }
  area.addEventListener('scroll', onScroll, { passive: true })
  // Once the user does something here, the old scroll position is no longer restored.
  for (const type of USER_EVENTS) area.addEventListener(type, endRestore, { passive: true })
  return () => {
    area.removeEventListener('scroll', onScroll)
    for (const type of USER_EVENTS) area.removeEventListener(type, endRestore)
    endRestore()
    cancelAnimationFrame(frame)
    store()
  }
}
