import { useEffect, useRef, useState } from 'react'
import { captures } from '../data'
import type { Capture } from '../model'
import { CaptureCard, type CardTools } from './CaptureCard'
import { cardColumns } from './cardColumns'

/**
 * How many cards are added at a time, while the user scrolls. Rendering only those in view would need their heights in
 * advance, and few people scroll through hundreds.
 */
const STEP = 60

export function CardGrid({ list, tools }: { list: readonly Capture[]; tools: CardTools }) {
  const [count, setCount] = useState(STEP)
  const foot = useRef<HTMLDivElement>(null)
  const hasMore = count < list.length
  useEffect(() => {
    if (!foot.current || !hasMore) return
    const observer = new IntersectionObserver(([entry]) => {
      if (entry?.isIntersecting) setCount(count + STEP)
    })
    observer.observe(foot.current)
    return () => observer.disconnect()
  }, [count, hasMore])

  return (
    <div className="relative">
      <div className={cardColumns}>
        {list.slice(0, count).map((capture) => (
          <CaptureCard key={captures.ids.key(capture.id)} capture={capture} tools={tools} />
        ))}
      </div>
      {/* So high that the next cards are rendered before they come into view. */}
      <div ref={foot} aria-hidden className="pointer-events-none absolute bottom-0 h-250 w-px" />
    </div>
  )
}
