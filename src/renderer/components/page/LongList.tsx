import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { flushSync } from 'react-dom'
import {
  placeRows,
  rowsToRender,
  sizeOf,
  startOf,
  totalHeight,
  type RowPlaces,
} from '@/components/table/rows/rowPlaces'
import { scrollersAround } from '@/lib/input/drag'

/** How many px the page scrolls before other items are rendered. */
const STEP = 200

interface LongListProps<Item extends { id: string }> {
  items: readonly Item[]
  /** A key that stays the same when the item's id changes. */
  keyOf: (item: Item) => string
  /** The height in px. It must be known before the item is rendered. */
  heightOf: (item: Item) => number
  /** Items per line, 1 by default. All items of a line are as high as its first one. */
  columns?: number | undefined
  /** The width in px, if the height of the items depends on it. */
  width?: number | undefined
  /** Scrolls to this item, once for every new object. */
  reveal?: { id: string } | null | undefined
  /** Return a `memo` component: this is called again whenever other items come into view. */
  children: (item: Item) => ReactNode
}

interface Layout<Item> {
  items: readonly Item[]
  columns: number
  places: RowPlaces
}

/**
 * Returns the index of the item that must not move when the layout changes: the last used item if it is in view, or
 * else the first visible one of a list that begins above the viewport.
 */
function findAnchor<Item>(
  { items, columns, places }: Layout<Item>,
  top: number,
  height: number,
  isUsed: (item: Item) => boolean,
): number | null {
  if (top >= height || top + totalHeight(places) <= 0) return null
  const lines = rowsToRender(places, -top, height - top, [], 0)
  const used = items.findIndex(isUsed)
  if (lines.includes(Math.floor(used / columns))) return used
  return top < 0 ? (lines[0] ?? 0) * columns : null
}

/** A virtualised list that scrolls with its page, for cards or diagrams: only the items in view are rendered. */
export function LongList<Item extends { id: string }>(props: LongListProps<Item>) {
  const { items, keyOf, heightOf, columns = 1, width, reveal, children } = props
  const list = useRef<HTMLDivElement>(null)
  const scroller = useRef<HTMLElement>(null)
  /** The edges of the viewport in px below the top of the list; null until they are measured. */
  const [view, setView] = useState<{ top: number; bottom: number } | null>(null)
  // The focused item stays rendered wherever the page scrolls, or half-typed text would be lost.
  const [focused, setFocused] = useState<string | null>(null)
  /** The last position of the list in px below the top of the viewport, and its layout at that time. */
  const top = useRef(0)
  const lastLayout = useRef<Layout<Item> | null>(null)
  /** The key of the item that was last focused or revealed. */
  const lastUsedKey = useRef<string | null>(null)
  const lines = columns === 1 ? items : items.filter((_, at) => at % columns === 0)
  const lineOf = (at: number) => Math.floor(at / columns)
  const focusedLine = lines[lineOf(items.findIndex((item) => keyOf(item) === focused))]?.id ?? null
  const places = placeRows(lines, 0, heightOf)
  const shown = view ? rowsToRender(places, view.top, view.bottom, [focusedLine], 1) : []

  useLayoutEffect(() => {
    const element = list.current
    const box = element && scrollersAround(element, 'y')[0]
    if (!box) return
    scroller.current = box
    const measure = () => {
      const above = box.getBoundingClientRect().top - element.getBoundingClientRect().top
      top.current = -above
      const from = Math.floor(above / STEP) * STEP
      const to = from + box.clientHeight + STEP
      setView((now) => (now?.top === from && now.bottom === to ? now : { top: from, bottom: to }))
    }
    // Rendered synchronously, or items would appear one frame after they scroll into view.
    const scroll = () => flushSync(measure)
    measure()
    const observer = new ResizeObserver(measure)
    // Content above the list may change its height.
    for (const each of [box, box.firstElementChild]) if (each) observer.observe(each)
    box.addEventListener('scroll', scroll, { passive: true })
    return () => {
      observer.disconnect()
      box.removeEventListener('scroll', scroll)
    }
  }, [])

  const show = useEffectEvent((id: string) => {
    const item = items.find((each) => each.id === id)
    const box = scroller.current
    if (!item || !box || !list.current) return
    lastUsedKey.current = keyOf(item)
    const index = lineOf(items.indexOf(item))
    const at =
      list.current.getBoundingClientRect().top - box.getBoundingClientRect().top + startOf(places, index)
    const below = at + sizeOf(places, index) - box.clientHeight
    if (at < 0) box.scrollTop += at
    else if (below > 0) box.scrollTop += Math.min(below, at)
  })
  useEffect(() => {
    if (reveal) show(reveal.id)
  }, [reveal])

  // Fewer items fit into a line beside an open panel. The item that the user is looking at must stay in place.
  const keepAnchorInPlace = useEffectEvent(() => {
    const box = scroller.current
    const before = lastLayout.current
    if (!box || !list.current || !before) return
    const index = findAnchor(
      before,
      top.current,
      box.clientHeight,
      (item) => keyOf(item) === lastUsedKey.current,
    )
    const anchor = before.items[index ?? -1]
    const now = items.findIndex((item) => anchor && keyOf(item) === keyOf(anchor))
    if (index === null || !anchor || now < 0) return
    const moved = list.current.getBoundingClientRect().top - box.getBoundingClientRect().top - top.current
    const from = startOf(before.places, Math.floor(index / before.columns))
    box.scrollTop += moved + startOf(places, lineOf(now)) - from
    if (keyOf(anchor) === lastUsedKey.current) show(anchor.id)
  })
  const lineHeight = sizeOf(places, 0)
  useLayoutEffect(() => keepAnchorInPlace(), [columns, lineHeight, width])
  useLayoutEffect(() => {
    lastLayout.current = { items, columns, places }
  })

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
            onFocus={() => {
              lastUsedKey.current = keyOf(item)
              setFocused(keyOf(item))
            }}
          >
            {children(item)}
          </div>
        )),
      )}
    </div>
  )
}
