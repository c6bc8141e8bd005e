import { useLayoutEffect } from 'react'
import { RefusedChanges } from '@/components/page/refused/RefusedChanges'
import { useMeasuredHeight } from '@/lib/useMeasured'

/** What is said under the page has room of its own, so that it hides nothing. */
export function PageFoot() {
  const [foot, height] = useMeasuredHeight()
  useLayoutEffect(() => {
    document.documentElement.style.setProperty('--foot-h', `${height}px`)
  }, [height])
  return (
    <div ref={foot} className="shrink-0">
      <RefusedChanges />
    </div>
  )
}
