import { useLayoutEffect, useRef, useState, useSyncExternalStore, type RefObject } from 'react'
import { getSettings, subscribeSettings } from '@/lib/settings/appSettings'
import { cx } from '@/lib/cx'
import { isComposing } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { DAY_MINUTES, formatTime, parseTimes, shortDuration, SNAP_MINUTES } from '@/lib/time'
import { fieldLook } from './Input'
import { useGiveUp } from './useGiveUp'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/layers/Popover'

const STEPS = DAY_MINUTES / SNAP_MINUTES
const MORNING = 9 * 60
const ROW = 30

/** The next quarter hour, at midnight that of the next day. */
const snapUp = (minute: number) => (Math.ceil(minute / SNAP_MINUTES) * SNAP_MINUTES) % DAY_MINUTES

/** The times of one lap: a whole day from the anchor on, or all that end a span which begins at `from`. */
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
  /** Null only where the field is `optional`. A typed end may mean the `other` time as well. */
  onChange: (minutes: number | null, other?: number) => void
  /** Takes what is picked from the list, by default `onChange`: the end of a span may lie on the next day. */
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
  /** What is being typed; null shows the value. */
  const [draft, setDraft] = useState<string | null>(null)
  const input = useRef<HTMLInputElement>(null)
  const list = useRef<HTMLDivElement>(null)
  /** Set while the focus returns from the list, which must not open it again. */
  const returning = useRef(false)

  const begin = () => {
    if (returning.current) return
    setOpen(true)
    input.current?.select()
  }
  const giveUp = () => {
    setDraft(null)
    setOpen(false)
  }
  useGiveUp(input, draft === null ? undefined : giveUp)
  const commit = () => {
    setDraft(null)
    if (draft === null || draft === write(value)) return
    if (optional && !draft.trim()) {
      if (value !== null) onChange(null)
      return
    }
    // A stray second dot is read as part of a minute, which no stored time has.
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
            // Left at once, the list has not begun to listen for that, and would take the next Escape.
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
          className={cx(fieldLook, 'h-8 w-24 rounded-control px-2.5 text-small tabular-nums', className)}
        />
      </PopoverAnchor>
      <PopoverContent
        align="start"
        aria-label={name}
        className="w-auto min-w-(--radix-popover-trigger-width) p-1"
        onOpenAutoFocus={(event) => event.preventDefault()}
        onCloseAutoFocus={(event) => event.preventDefault()}
        // The field belongs to its list: pressing it or typing in it leaves the list open.
        onInteractOutside={(event) => {
          if (event.target === input.current) event.preventDefault()
        }}
      >
        <Laps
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

interface LapsProps {
  list: RefObject<HTMLDivElement | null>
  times: number[]
  value: number | null
  from: number | null | undefined
  write: (minutes: number) => string
  onPick: (minutes: number) => void
}

/** The list three times over. Scrolling always leads back into the middle lap, so it never ends. */
function Laps({ list, times, value, from, write, onPick }: LapsProps) {
  const lap = times.length * ROW

  // Only on opening: a later change of the value must not move the list under the pointer.
  const [start] = useState(() => ({ index: times.indexOf(value ?? -1), lap }))
  useLayoutEffect(() => {
    const element = list.current
    if (!element) return
    const centre = start.index * ROW - (element.clientHeight - ROW) / 2
    element.scrollTo(0, start.lap + (start.index < 0 ? 0 : centre))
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
        if (element.scrollTop < lap / 2) element.scrollTop += lap
        else if (element.scrollTop > lap * 1.5) element.scrollTop -= lap
      }}
      className="max-h-56 overflow-y-auto overscroll-contain"
    >
      {[0, 1, 2].flatMap((round) =>
        times.map((minutes, index) => (
          <button
            key={`${round}:${minutes}`}
            type="button"
            // One stop for the keyboard, in the lap in use.
            tabIndex={round === 1 && index === stop ? 0 : -1}
            aria-pressed={minutes === value}
            // The field keeps the focus, so that leaving it does not commit a half-typed text first.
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
