import { isFullScreen, toggleFullScreen } from '@platform'
import { useEffect, useState } from 'react'

/** The desktop can end it as well, so the window is asked before it is told to leave. */
async function leave() {
  if (await isFullScreen()) await toggleFullScreen()
}

/** The window's real full screen, which lasts no longer than the screen that calls this. */
export function useFullScreen() {
  const [fullScreen, setFullScreen] = useState(false)
  useEffect(() => {
    const look = () => void isFullScreen().then(setFullScreen)
    look()
    addEventListener('resize', look)
    return () => {
      removeEventListener('resize', look)
      void leave()
    }
  }, [])
  return { fullScreen, toggle: () => void toggleFullScreen().then(setFullScreen) }
}
