import { useLayoutEffect } from 'react'
import { RefusedChanges } from '@/components/page/refused/RefusedChanges'
import { NoticeBoundary } from '@/components/ui/NoticeBoundary'
import { useMeasuredHeight } from '@/lib/useMeasured'

/** Messages below the page. They are part of the layout, so that they cover nothing. */
export function PageFoot() {
  const [foot, height] = useMeasuredHeight()
  useLayoutEffect(() => {
    document.documentElement.style.setProperty('--foot-h', `${height}px`)
  }, [height])
  return (
    <div ref={foot} className="shrink-0">
      <NoticeBoundary title="Messages about your changes can’t be shown">
        <RefusedChanges />
      </NoticeBoundary>
    </div>
  )
}
