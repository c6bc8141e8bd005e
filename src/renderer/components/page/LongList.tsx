import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { placeRows, rowsToDraw, sizeOf, startOf, totalHeight } from '@/components/table/rows/rowPlaces'
import { scrollersAround } from '@/lib/input/drag'

/** How far the page scrolls in px until other items are drawn. */
const STEP = 200

interface LongListProps<Item extends { id: string }> {
  items: readonly Item[]
  /** Tells an item from the others for as long as it is there, also when its id changes. */
  keyOf: (item: Item) => string
  /** In px, known without drawing it. */
  heightOf: (item: Item) => number
  /** How many items stand side by side, each as high as the first of its line; by default one. */
  columns?: number | undefined
  /** Scrolls this item into view, once for every new object. */
  reveal?: { id: string } | null | undefined
  /** Make it a `memo` component: it is asked for whenever other items come into view. */
  children: (item: Item) => ReactNode
}

/** A list that scrolls with its page, such as cards or drawings; only the items in view exist. */
export function LongList<Item extends { id: string }>(props: LongListProps<Item>) {
  const { items, keyOf, heightOf, columns = 1, reveal, children } = props
  const list = useRef<HTMLDivElement>(null)
  const scroller = useRef<HTMLElement>(null)
  /** From the list's top to the view's edges; null until it is known. */
  const [view, setView] = useState<{ top: number; bottom: number } | null>(null)
  // The item that has the focus stays, wherever the page scrolls, or a text half typed would go with it.
  const [focused, setFocused] = useState<string | null>(null)
  const lines = columns === 1 ? items : items.filter((_, at) => at % columns === 0)
  const lineOf = (at: number) => Math.floor(at / columns)
  const focusedLine = lines[lineOf(items.findIndex((item) => keyOf(item) === focused))]?.id ?? null
  const places = placeRows(lines, 0, heightOf)
  const shown = view ? rowsToDraw(places, view.top, view.bottom, [focusedLine], 1) : []

  useLayoutEffect(() => {
    const element = list.current
    const box = element && scrollersAround(element, 'y')[0]
    if (!box) return
    scroller.current = box
    const measure = () => {
      const above = box.getBoundingClientRect().top - element.getBoundingClientRect().top
      const top = Math.floor(above / STEP) * STEP
      const bottom = top + box.clientHeight + STEP
      setView((now) => (now?.top === top && now.bottom === bottom ? now : { top, bottom }))
    }
    // At once: what scrolls into view has to be there in the same frame.
    const scroll = () => flushSync(measure)
    measure()
    const observer = new ResizeObserver(measure)
    // What stands above the list may grow.
    for (const each of [box, box.firstElementChild]) if (each) observer.observe(each)
    box.addEventListener('scroll', scroll, { passive: true })
    return () => {
      observer.disconnect()
      box.removeEventListener('scroll', scroll)
    }
  }, [])

  const show = useEffectEvent((id: string) => {
    const index = lineOf(items.findIndex((item) => item.id === id))
    const box = scroller.current
    if (index < 0 || !box || !list.current) return
    const top =
      list.current.getBoundingClientRect().top - box.getBoundingClientRect().top + startOf(places, index)
    const below = top + sizeOf(places, index) - box.clientHeight
    if (top < 0) box.scrollTop += top
    else if (below > 0) box.scrollTop += Math.min(below, top)
  })
  useEffect(() => {
    if (reveal) show(reveal.id)
  }, [reveal])

  return (
    <div ref={list} className="relative" style={{ height: totalHeight(places) }}>
      {shown.flatMap((line) =>
        items.slice(line * columns, (line + 1) * columns).map((item, column) => (
          <div
            key={keyOf(item)}
            className="absolute"
            style={{
              top: startOf(places, line),
              height: sizeOf(places, line),
              left: `${(100 * column) / columns}%`,
              width: `${100 / columns}%`,
            }}
            onFocus={() => setFocused(keyOf(item))}
          >
            {children(item)}
          </div>
        )),
      )}
    </div>
  )
}
