import { CornerDownLeft } from 'lucide-react'
import { memo, useLayoutEffect, useRef, useState, type PointerEvent } from 'react'
import { PageIcon } from '@/components/ui/icons/PageIcon'
import { cx } from '@/lib/cx'
import type { PaletteEntry } from './entries'
import { fullHeight, groupStarts, HEADING, ROW, rowsBetween, topOf } from './places'

/** The part of the window's height that the list may take. */
const SHARE = 0.52
/** Rows beyond the edges that are drawn all the same, so that fast scrolling shows no gaps. */
const MARGIN = 200

interface ResultListProps {
  id: string
  /** The list begins at its top again for each. */
  query: string
  entries: readonly PaletteEntry[]
  cursor: number
  /** The keyboard moved the cursor, so the row after it is brought into view too: the last one is faded. */
  ahead: boolean
  onCursor: (index: number) => void
  onRun: (entry: PaletteEntry) => void
}

export const optionId = (listId: string, index: number) => `${listId}-${index}`

/** The results as a list box that draws only what is in view, however many there are. */
export function ResultList({ id, query, entries, cursor, ahead, onCursor, onRun }: ResultListProps) {
  const list = useRef<HTMLDivElement>(null)
  const [offset, setOffset] = useState(0)
  const pointer = useRef('')
  // A row that comes under a resting pointer as the list scrolls is not pointed at.
  const point = (index: number, { screenX, screenY }: PointerEvent) => {
    const place = `${screenX} ${screenY}`
    if (pointer.current && pointer.current !== place) onCursor(index)
    pointer.current = place
  }
  const starts = groupStarts(entries)
  const full = fullHeight(entries.length, starts)
  const height = Math.min(full, window.innerHeight * SHARE)
  const shown = rowsBetween(offset - MARGIN, offset + height + MARGIN, entries.length, starts)
  const top = topOf(cursor, starts)
  const more = offset + height < full - 1

  useLayoutEffect(() => {
    const box = list.current
    if (!box) return
    const bottom = top + ROW + (ahead ? ROW : 0)
    // The first row brings its heading along.
    if (cursor === 0) box.scrollTop = 0
    else if (top < box.scrollTop) box.scrollTop = top
    else if (bottom > box.scrollTop + box.clientHeight) box.scrollTop = bottom - box.clientHeight
  }, [cursor, top, ahead, query])

  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      aria-label="Results"
      data-lenis-prevent
      onScroll={(event) => setOffset(event.currentTarget.scrollTop)}
      className={cx('overflow-y-auto overscroll-contain', more && 'panel-fade')}
      style={{ maxHeight: `${SHARE * 100}dvh` }}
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
                onPoint={point}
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
  /** It begins a group, whose name stands above it. */
  heading: boolean
  active: boolean
  index: number
  count: number
  onPoint: (index: number, event: PointerEvent) => void
  onRun: (entry: PaletteEntry) => void
}

const Result = memo(function Result(props: ResultProps) {
  const { id, entry, top, heading, active, index, count, onPoint, onRun } = props
  return (
    <>
      {heading && (
        <div
          role="presentation"
          className="absolute inset-x-1.5 px-3 pt-3 text-label font-medium text-muted-foreground"
          style={{ top: top - HEADING }}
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
        onPointerMove={(event) => onPoint(index, event)}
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
