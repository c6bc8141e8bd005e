import { useEffect, useEffectEvent, useState, type PointerEvent as PointerPress, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { autoScroller, DRAG_THRESHOLD } from '@/lib/input/drag'
import { DAY_MINUTES } from '@/lib/time'
import { draggedTimes, type GridPoint, type Grip, type Times } from './drag'

/** If the list does not have the new times of a dropped event after this time, in ms, the event moves back. */
const HOLD_MS = 1000

interface Gesture {
  grip: Grip
  from: GridPoint
  press: PointerEvent
}

export interface Draft extends Times {
  grip: Grip
  /** Undefined until the event is dropped. */
  eventsAtDrop?: unknown
}

interface GridDragOptions {
  /** The scroll container. Its columns have their day as `data-column`. */
  scroller: RefObject<HTMLElement | null>
  /** In px. */
  hourHeight: number
  /** The events on screen. A dropped event is shown at its new place until this is another list. */
  events: unknown
  /** `times` is null if the pointer did not move. */
  onDrop: (gesture: Gesture, times: Times | null) => void
}

/**
 * Creates, moves and resizes events with the pointer. Only the dragged event renders again, at every quarter of an
 * hour.
 */
export function useGridDrag({ scroller, hourHeight, events, onDrop }: GridDragOptions) {
  const [gesture, setGesture] = useState<Gesture | null>(null)
  const [draft, setDraft] = useState<Draft | null>(null)

  /** Returns the point of the grid under the pointer. If there is no column, it is on the given day. */
  const locate = ({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>, day: string): GridPoint => {
    const columns = [...(scroller.current?.querySelectorAll<HTMLElement>('[data-column]') ?? [])]
    const boxes = columns.map((column) => ({
      day: column.dataset['column'] ?? day,
      box: column.getBoundingClientRect(),
    }))
    const under = boxes.find(({ box }) => box.left <= clientX && clientX < box.right)
    const top = boxes[0]?.box.top ?? 0
    const minute = ((clientY - top) / hourHeight) * 60
    return { day: under?.day ?? day, minute: Math.min(Math.max(minute, 0), DAY_MINUTES) }
  }

  const dragTo = useEffectEvent(({ grip, from }: Gesture, pointer: PointerEvent, last: Times | null) => {
    const times = draggedTimes(grip, from, locate(pointer, from.day))
    if (times.start === last?.start && times.end === last.end) return last
    // Renders in the same frame as the move. Otherwise the event would lag behind the pointer.
    flushSync(() => setDraft({ ...times, grip }))
    return times
  })
  const drop = useEffectEvent((done: Gesture, times: Times | null) => {
    setDraft(times && { ...times, grip: done.grip, eventsAtDrop: events })
    onDrop(done, times)
  })

  useEffect(() => {
    if (!gesture) return
    const { press } = gesture
    const isTouch = press.pointerType === 'touch'
    const listening = new AbortController()
    const { signal } = listening
    let pointer = press
    let times: Times | null = null
    const scroll = autoScroller(scroller.current, 'y', () => {
      if (times) times = dragTo(gesture, pointer, times)
    })
    const end = () => {
      setGesture(null)
      setDraft(null)
    }
    const own = (handle: (event: PointerEvent) => void) => (event: PointerEvent) => {
      if (event.pointerId === press.pointerId) handle(event)
    }
    const move = own((event) => {
      pointer = event
      const far = Math.max(Math.abs(event.clientX - press.clientX), Math.abs(event.clientY - press.clientY))
      if (!times && far < DRAG_THRESHOLD) return
      // On a touch screen, a move scrolls the grid.
      if (isTouch) {
        end()
        return
      }
      times = dragTo(gesture, event, times)
      scroll.to(event.clientX, event.clientY)
    })
    window.addEventListener('pointermove', move, { signal })
    window.addEventListener(
      'pointerup',
      own(() => {
        end()
        if (times) {
          drop(gesture, times)
          return
        }
        // After a tap, the browser sends mouse events before the click. They would take the focus from a new event's
        // title, or press a button that has just appeared under the finger.
        const waiting = new AbortController()
        const options = { once: true, signal: waiting.signal }
        window.addEventListener('click', () => drop(gesture, null), options)
        // No click follows a long press on a touch screen.
        for (const type of ['pointerdown', 'keydown'] as const)
          window.addEventListener(type, () => waiting.abort(), { ...options, capture: true })
      }),
      { signal },
    )
    // The browser or the system has taken over the pointer, so the drag ends without a change.
    window.addEventListener('pointercancel', own(end), { signal })
    return () => {
      listening.abort()
      scroll.stop()
    }
  }, [gesture, scroller])

  const isDropped = draft?.eventsAtDrop !== undefined
  useEffect(() => {
    if (!isDropped) return
    const timer = setTimeout(() => setDraft(null), HOLD_MS)
    return () => clearTimeout(timer)
  }, [isDropped, draft])

  return {
    draft: isDropped && draft.eventsAtDrop !== events ? null : draft,
    startDrag: (press: PointerPress, grip: Grip, day: string) => {
      if (press.button !== 0 || gesture) return
      setGesture({ grip, from: locate(press, day), press: press.nativeEvent })
    },
  }
}
