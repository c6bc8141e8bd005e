import { use, type MouseEvent } from 'react'
import { RowMenuContext } from '@/components/table/rows/RowMenu'
import type { MenuItems } from '@/lib/menu'
import { formatTime } from '@/lib/time'
import { describeEvent, minutesOf, titleOf, type CalendarEvent, type NewEvent } from './model'
import type { CalendarEntry } from './settings'

/** What everything that draws events is given. */
export interface EventTools {
  calendars: readonly CalendarEntry[]
  hour12: boolean
  canCreate: boolean
  /** Also to other times. */
  canMove: boolean
  /** Names an event for as long as it lives, whatever its id. */
  keyOf: (id: string) => string
  onSelect: (event: CalendarEvent) => void
  onOpen: (event: CalendarEvent) => void
  onOpenDay: (day: string) => void
  onCreate: (fields: NewEvent) => void
  menuOf: (event: CalendarEvent) => MenuItems
}

/** "Stand-up, 09:00" */
const spokenName = (event: CalendarEvent, hour12: boolean) =>
  event.allDay ? titleOf(event) : `${titleOf(event)}, ${formatTime(minutesOf(event.start), hour12)}`

/** Keys click without a count, and fingers cannot point at a thing twice with ease. */
const opensAtOnce = ({ detail, nativeEvent }: MouseEvent) =>
  detail === 0 || ('pointerType' in nativeEvent && nativeEvent.pointerType === 'touch')

/** What every drawn event answers to. */
export function useEventButton(event: CalendarEvent, { hour12, onSelect, onOpen, menuOf }: EventTools) {
  const openMenu = use(RowMenuContext)
  return {
    type: 'button',
    'data-event': event.id,
    'aria-label': spokenName(event, hour12),
    // Where it is drawn says so to the eye only.
    'aria-description': describeEvent(event),
    onClick: (click: MouseEvent) => (opensAtOnce(click) ? onOpen : onSelect)(event),
    onDoubleClick: () => onOpen(event),
    onContextMenu(click: MouseEvent<HTMLElement>) {
      click.preventDefault()
      const { clientX: x, clientY: y, currentTarget } = click
      openMenu(() => menuOf(event), currentTarget, { x, y, width: 0, height: 0 })
    },
  } as const
}
