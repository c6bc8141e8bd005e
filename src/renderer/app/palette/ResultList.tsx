import { CornerDownLeft } from 'lucide-react'
import { memo, useLayoutEffect, useRef, useState, type PointerEvent } from 'react'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { cx } from '@/lib/cx'
import type { PaletteEntry } from './entries'
import { fullHeight, groupStarts, HEADING_HEIGHT, ROW_HEIGHT, rowsBetween, topOf } from './listLayout'

/** The maximum height of the list, as a part of the window's height. */
const MAX_HEIGHT_SHARE = 0.52
/** How far beyond the visible part rows are rendered, in px. Fast scrolling would show gaps otherwise. */
const MARGIN = 200

interface ResultListProps {
  id: string
  /** With each new query, the list scrolls back to its top. */
  query: string
  entries: readonly PaletteEntry[]
  cursor: number
  /**
   * Whether the cursor was moved by keyboard. Then the next row is scrolled into view as well, since the last visible
   * one is faded.
   */
  byKey: boolean
  onCursor: (index: number) => void
  onRun: (entry: PaletteEntry) => void
}

export const optionId = (listId: string, index: number) => `${listId}-${index}`

/** A list box that renders only the results in view, however many there are. */
export function ResultList({ id, query, entries, cursor, byKey, onCursor, onRun }: ResultListProps) {
  const list = useRef<HTMLDivElement>(null)
  const [offset, setOffset] = useState(0)
  const pointer = useRef('')
  // Ignores rows that scroll under a pointer at rest.
  const onPointerMove = (index: number, { screenX, screenY }: PointerEvent) => {
    const place = `${screenX} ${screenY}`
    if (pointer.current && pointer.current !== place) onCursor(index)
    pointer.current = place
  }
  const starts = groupStarts(entries)
  const full = fullHeight(entries.length, starts)
  const height = Math.min(full, window.innerHeight * MAX_HEIGHT_SHARE)
  const shown = rowsBetween(offset - MARGIN, offset + height + MARGIN, entries.length, starts)
  const top = topOf(cursor, starts)
  const more = offset + height < full - 1

  useLayoutEffect(() => {
    const box = list.current
    if (!box) return
    const bottom = top + ROW_HEIGHT + (byKey ? ROW_HEIGHT : 0)
    // At the first row, its heading is shown as well.
    if (cursor === 0) box.scrollTop = 0
    else if (top < box.scrollTop) box.scrollTop = top
    else if (bottom > box.scrollTop + box.clientHeight) box.scrollTop = bottom - box.clientHeight
  }, [cursor, top, byKey, query])

  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      aria-label="Results"
      data-lenis-prevent
      onScroll={(event) => setOffset(event.currentTarget.scrollTop)}
      className={cx('overflow-y-auto overscroll-contain', more && 'panel-fade')}
      style={{ maxHeight: `${MAX_HEIGHT_SHARE * 100}dvh` }}
    >
      <div className="relative" style={{ height: full }}>
        {(shown.includes(cursor) ? shown : [...shown, cursor]).map((index) => {
          const entry = entries[index]
          return (
            entry && (
              <Result
                key={entry.id}
                id={optionId(id, index)}
                entry={entry}
                top={topOf(index, starts)}
                heading={starts.includes(index)}
                active={index === cursor}
                index={index}
                count={entries.length}
                onPointerMove={onPointerMove}
                onRun={onRun}
              />
            )
          )
        })}
      </div>
    </div>
  )
}

interface ResultProps {
  id: string
  entry: PaletteEntry
  top: number
  /** Whether the row is the first of its group. Then the name of the group is shown above it. */
  heading: boolean
  active: boolean
  index: number
  count: number
  onPointerMove: (index: number, event: PointerEvent) => void
  onRun: (entry: PaletteEntry) => void
}

const Result = memo(function Result(props: ResultProps) {
  const { id, entry, top, heading, active, index, count, onPointerMove, onRun } = props
  return (
    <>
      {heading && (
        <div
          role="presentation"
          className="absolute inset-x-1.5 px-3 pt-3 text-label font-medium text-muted-foreground"
          style={{ top: top - HEADING_HEIGHT }}
        >
          {entry.group}
        </div>
      )}
      <div
        id={id}
        role="option"
        aria-selected={active}
        aria-posinset={index + 1}
        aria-setsize={count}
        onPointerMove={(event) => onPointerMove(index, event)}
        onClick={() => onRun(entry)}
        className={cx(
          'absolute inset-x-1.5 flex h-9.5 items-center gap-3 rounded-control px-3 select-none',
          active && 'bg-fill-3',
        )}
        style={{ top }}
      >
        <span className={cx('contents', active ? 'text-foreground' : 'text-muted-foreground')}>
          <PageIcon page={entry.page} typeIcon={entry.icon} className="size-4.25" />
        </span>
        <span className="line-clamp-2 min-w-0 flex-1 leading-[17px]">{entry.label}</span>
        {entry.hint && (
          <span className="max-w-[45%] shrink-0 truncate text-[12.5px]/[18px] text-muted-foreground max-md:max-w-[30%]">
            {entry.hint}
          </span>
        )}
        {active && <CornerDownLeft className="-ml-0.25 size-4 shrink-0 text-muted-foreground" />}
      </div>
    </>
  )
})
