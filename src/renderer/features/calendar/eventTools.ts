import { use, type MouseEvent } from 'react'
import { RowMenuContext } from '@/components/table/rows/RowMenu'
import type { MenuItems } from '@/lib/menu'
import { formatTime } from '@/lib/time'
import { describeEvent, minutesOf, titleOf, type CalendarEvent, type NewEvent } from './model'
import type { CalendarEntry } from './settings'

/** What all components that show events need. */
export interface EventTools {
  calendars: readonly CalendarEntry[]
  hour12: boolean
  canCreate: boolean
  /** Whether events can be moved and resized. */
  canMove: boolean
  /** Returns a key that stays the same when the server gives a new event its id. */
  keyOf: (id: string) => string
  onSelect: (event: CalendarEvent) => void
  onOpen: (event: CalendarEvent) => void
  onOpenDay: (day: string) => void
  onCreate: (fields: NewEvent) => void
  menuOf: (event: CalendarEvent) => MenuItems
}

/** "Stand-up, 09:00" */
const accessibleName = (event: CalendarEvent, hour12: boolean) =>
  event.allDay ? titleOf(event) : `${titleOf(event)}, ${formatTime(minutesOf(event.start), hour12)}`

/** Keyboard clicks (their `detail` is 0) and taps open an event at once, since both are hard to double. */
const opensAtOnce = ({ detail, nativeEvent }: MouseEvent) =>
  detail === 0 || ('pointerType' in nativeEvent && nativeEvent.pointerType === 'touch')

/** The props of every button that shows an event. */
export function useEventButton(event: CalendarEvent, { hour12, onSelect, onOpen, menuOf }: EventTools) {
  const openMenu = use(RowMenuContext)
  return {
    type: 'button',
    'data-event': event.id,
    'aria-label': accessibleName(event, hour12),
    // On screen, the date and time follow from the position of the event. Screen readers need them as text.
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
