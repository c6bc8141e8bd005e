import { isFullScreen, toggleFullScreen } from '@platform'
import { useEffect, useState } from 'react'

/** The desktop may have ended full screen already. Then toggling would start it again. */
async function leave() {
  if (await isFullScreen()) await toggleFullScreen()
}

/** The full screen mode of the window, which ends when the component unmounts. */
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
