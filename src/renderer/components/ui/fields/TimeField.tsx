import { useLayoutEffect, useRef, useState, useSyncExternalStore, type RefObject } from 'react'
import { getSettings, subscribeSettings } from '@/lib/settings/appSettings'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { DAY_MINUTES, formatTime, parseTimes, shortDuration, SNAP_MINUTES } from '@/lib/time'
import { fieldStyles } from './Input'
import { useCancelOnEscape } from './useCancelOnEscape'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/layers/Popover'

const STEPS = DAY_MINUTES / SNAP_MINUTES
const MORNING = 9 * 60
const ROW = 30

/** Rounds up to the next quarter of an hour. 24:00 becomes 0:00. */
const snapUp = (minute: number) => (Math.ceil(minute / SNAP_MINUTES) * SNAP_MINUTES) % DAY_MINUTES

/**
 * The times to choose from: a whole day that begins at `value`, or all possible ends of a span that begins at `from`.
 */
export function timesFrom(value: number | null | undefined, from?: number | null): number[] {
  const end = from !== null && from !== undefined
  const first = snapUp(end ? from : (value ?? MORNING)) + (end ? SNAP_MINUTES : 0)
  return Array.from(
    { length: end ? STEPS - 1 : STEPS },
    (_, index) => (first + index * SNAP_MINUTES) % DAY_MINUTES,
  )
}

interface TimeFieldProps {
  /** Minutes since midnight. */
  value: number | null | undefined
  /**
   * `minutes` is only null if the field is `optional`. `other` is the second time that a typed end can mean, such as
   * 21:00 for "9".
   */
  onChange: (minutes: number | null, other?: number) => void
  /** Called with a time from the list, where the end of a span may be on the next day. By default it is `onChange`. */
  onPick?: ((minutes: number) => void) | undefined
  /** The start of the span that this field ends. */
  from?: number | null | undefined
  /** An empty text clears the value. */
  optional?: boolean | undefined
  placeholder?: string | undefined
  className?: string | undefined
  'aria-label'?: string | undefined
}

export function TimeField({
  value = null,
  onChange,
  onPick = onChange,
  from,
  optional = false,
  placeholder,
  className,
  'aria-label': name = 'Time',
}: TimeFieldProps) {
  const { hour12 } = useSyncExternalStore(subscribeSettings, getSettings)
  const write = (minutes: number | null) => (minutes === null ? '' : formatTime(minutes, hour12))
  const [open, setOpen] = useState(false)
  /** The text that is being typed. Null shows the value. */
  const [draft, setDraft] = useState<string | null>(null)
  const input = useRef<HTMLInputElement>(null)
  const list = useRef<HTMLDivElement>(null)
  /** True while the focus returns from the list to the field, so that the list does not open again. */
  const returning = useRef(false)

  const begin = () => {
    if (returning.current) return
    setOpen(true)
    input.current?.select()
  }
  const cancel = () => {
    setDraft(null)
    setOpen(false)
  }
  useCancelOnEscape(input, draft === null ? undefined : cancel)
  const commit = () => {
    setDraft(null)
    if (draft === null || draft === write(value)) return
    if (optional && !draft.trim()) {
      if (value !== null) onChange(null)
      return
    }
    // A text such as "9.45.5" is parsed to a fraction of a minute, but times are stored in whole minutes.
    const [minutes, other] = parseTimes(draft, hour12).map(Math.floor)
    if (minutes === undefined) return
    if (typeof from === 'number' && other !== undefined) onChange(minutes, other)
    else if (minutes !== value) onChange(minutes)
  }

  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverAnchor asChild>
        <input
          ref={input}
          type="text"
          autoComplete="off"
          spellCheck={false}
          aria-label={name}
          placeholder={placeholder}
          value={draft ?? write(value)}
          onChange={(event) => setDraft(event.target.value)}
          onFocus={begin}
          onClick={begin}
          onBlur={({ relatedTarget }) => {
            // If the field is left right after it was opened, the list does not notice that yet, and would receive the
            // next Escape.
            if (!list.current?.closest('[role=dialog]')?.contains(relatedTarget)) setOpen(false)
            afterPress(commit)
          }}
          onKeyDown={(event) => {
            if (isComposing(event)) return
            if (event.key === 'Enter') {
              event.preventDefault()
              setOpen(false)
              event.currentTarget.blur()
            } else if (event.key === 'Escape' && open) {
              event.preventDefault()
              event.stopPropagation()
              setOpen(false)
            } else if (event.key === 'ArrowDown') {
              event.preventDefault()
              setOpen(true)
              list.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus()
            }
          }}
          className={cx(fieldStyles, 'h-8 w-24 rounded-control px-2.5 text-small tabular-nums', className)}
        />
      </PopoverAnchor>
      <PopoverContent
        align="start"
        aria-label={name}
        className="w-auto min-w-(--radix-popover-trigger-width) p-1"
        onOpenAutoFocus={(event) => event.preventDefault()}
        onCloseAutoFocus={(event) => event.preventDefault()}
        // Clicking or typing in the field does not close its list.
        onInteractOutside={(event) => {
          if (event.target === input.current) event.preventDefault()
        }}
      >
        <TimeList
          list={list}
          times={timesFrom(value, from)}
          value={value}
          from={from}
          write={write}
          onPick={(minutes) => {
            setDraft(null)
            onPick(minutes)
            setOpen(false)
            if (!list.current?.contains(document.activeElement)) return
            returning.current = true
            input.current?.focus()
            returning.current = false
          }}
        />
      </PopoverContent>
    </Popover>
  )
}

interface TimeListProps {
  list: RefObject<HTMLDivElement | null>
  times: number[]
  value: number | null
  from: number | null | undefined
  write: (minutes: number) => string
  onPick: (minutes: number) => void
}

/** The list of times, three times in a row. Scrolling jumps back to the middle copy, so the list never ends. */
function TimeList({ list, times, value, from, write, onPick }: TimeListProps) {
  const copyHeight = times.length * ROW

  // Read only once: a later change of the value must not move the list under the pointer.
  const [start] = useState(() => ({ index: times.indexOf(value ?? -1), copyHeight }))
  useLayoutEffect(() => {
    const element = list.current
    if (!element) return
    const centre = start.index * ROW - (element.clientHeight - ROW) / 2
    element.scrollTo(0, start.copyHeight + (start.index < 0 ? 0 : centre))
  }, [list, start])

  const stop = start.index < 0 ? 0 : start.index
  return (
    <div
      ref={list}
      data-lenis-prevent
      onKeyDown={(event) => {
        const entry = document.activeElement
        const next = { ArrowDown: entry?.nextElementSibling, ArrowUp: entry?.previousElementSibling }[
          event.key
        ]
        if (!(next instanceof HTMLElement)) return
        event.preventDefault()
        next.focus()
      }}
      onScroll={({ currentTarget: element }) => {
        if (element.contains(document.activeElement)) return
        if (element.scrollTop < copyHeight / 2) element.scrollTop += copyHeight
        else if (element.scrollTop > copyHeight * 1.5) element.scrollTop -= copyHeight
      }}
      className="max-h-56 overflow-y-auto overscroll-contain"
    >
      {[0, 1, 2].flatMap((copy) =>
        times.map((minutes, index) => (
          <button
            key={`${copy}:${minutes}`}
            type="button"
            // Tab stops once at the list, in the middle copy.
            tabIndex={copy === 1 && index === stop ? 0 : -1}
            aria-pressed={minutes === value}
            // Keeps the focus in the field: a blur would save a half-typed text first.
            onPointerDown={(event) => event.preventDefault()}
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => onPick(minutes)}
            style={{ height: ROW }}
            className={cx(
              'flex w-full items-center justify-between gap-4 rounded-menu px-2 text-small whitespace-nowrap tabular-nums focus-ring -outline-offset-2 hover:bg-fill-2',
              minutes === value && 'bg-active-fill font-medium text-primary-strong',
            )}
          >
            {write(minutes)}
            {from !== null && from !== undefined && (
              <span className="text-label text-muted-foreground">
                {shortDuration((minutes - from + DAY_MINUTES) % DAY_MINUTES)}
              </span>
            )}
          </button>
        )),
      )}
    </div>
  )
}
