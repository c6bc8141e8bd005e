import { useEffect, useEffectEvent, useState, type PointerEvent as PointerPress, type RefObject } from 'react'
import { flushSync } from 'react-dom'
import { autoScroller, DRAG_THRESHOLD } from '@/lib/input/drag'
import { DAY_MINUTES } from '@/lib/time'
import { draggedTimes, type GridPoint, type Grip, type Times } from './drag'

/** How long a dropped event keeps its new place while the list does not have it there. */
const HOLD_MS = 1000

interface Gesture {
  grip: Grip
  from: GridPoint
  press: PointerEvent
}

export interface Draft extends Times {
  grip: Grip
  /** Set once it is dropped: the events as they were then. */
  over?: unknown
}

interface GridDragOptions {
  /** The box that scrolls; the columns in it carry their day as `data-column`. */
  scroller: RefObject<HTMLElement | null>
  /** Pixels. */
  hourHeight: number
  /** The events drawn; a new list ends the hold of a dropped one. */
  events: unknown
  /** A press that did not move gives no times. */
  onDrop: (gesture: Gesture, times: Times | null) => void
}

/** Creating, moving and resizing events with the pointer. Only what is dragged is drawn again, quarter by quarter hour. */
export function useGridDrag({ scroller, hourHeight, events, onDrop }: GridDragOptions) {
  const [gesture, setGesture] = useState<Gesture | null>(null)
  const [draft, setDraft] = useState<Draft | null>(null)

  /** Beside the columns, the pointer counts as over the given one. */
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

  const follow = useEffectEvent(({ grip, from }: Gesture, pointer: PointerEvent, last: Times | null) => {
    const times = draggedTimes(grip, from, locate(pointer, from.day))
    if (times.start === last?.start && times.end === last.end) return last
    // In the very frame of the move, or the event would trail behind the pointer.
    flushSync(() => setDraft({ ...times, grip }))
    return times
  })
  const drop = useEffectEvent((done: Gesture, times: Times | null) => {
    setDraft(times && { ...times, grip: done.grip, over: events })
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
      if (times) times = follow(gesture, pointer, times)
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
      // A finger that moves scrolls the grid.
      if (isTouch) {
        end()
        return
      }
      times = follow(gesture, event, times)
      scroll.to(event.clientX, event.clientY)
    })
    window.addEventListener('pointermove', move, { signal })
    window.addEventListener(
      'pointerup',
      own(() => {
        end()
        drop(gesture, times)
      }),
      { signal },
    )
    // The system has taken the pointer away, which is no wish of the user's.
    window.addEventListener('pointercancel', own(end), { signal })
    return () => {
      listening.abort()
      scroll.stop()
    }
  }, [gesture, scroller])

  const isDropped = draft?.over !== undefined
  useEffect(() => {
    if (!isDropped) return
    const timer = setTimeout(() => setDraft(null), HOLD_MS)
    return () => clearTimeout(timer)
  }, [isDropped, draft])

  return {
    draft: isDropped && draft.over !== events ? null : draft,
    startDrag: (press: PointerPress, grip: Grip, day: string) => {
      if (press.button !== 0 || gesture) return
      setGesture({ grip, from: locate(press, day), press: press.nativeEvent })
    },
  }
}
