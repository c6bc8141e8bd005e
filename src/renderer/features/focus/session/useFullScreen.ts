import { isFullScreen, toggleFullScreen } from '@platform'
import { useEffect, useState } from 'react'

/** The desktop may have ended full screen already. Then toggling would start it again. */
async function leaveFullScreen() {
  if (await isFullScreen()) await toggleFullScreen()
}

/** The full screen mode of the window, which ends when the component unmounts. */
export function useFullScreen() {
  const [fullScreen, setFullScreen] = useState(false)
  useEffect(() => {
    const check = () => void isFullScreen().then(setFullScreen)
    check()
    addEventListener('resize', check)
    return () => {
      removeEventListener('resize', check)
      void leaveFullScreen()
    }
  }, [])
  return { fullScreen, toggle: () => void toggleFullScreen().then(setFullScreen) }
}
