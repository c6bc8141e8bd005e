import { useRef, useState } from 'react'
import { Button } from '@/components/ui/Button'
import { useFocusReturn } from '@/components/ui/layers/useFocusReturn'
import { Popover, PopoverAnchor, PopoverContent } from '@/components/ui/layers/Popover'
import { formatDate, formatShortDay } from '@/lib/dates'
import { EventChip } from '../EventChip'
import type { EventTools } from '../eventTools'
import type { CalendarEvent } from '../model'

interface DayEventsProps {
  day: string
  /** All events of the day. */
  events: readonly CalendarEvent[]
  tools: EventTools
  selectedId: string | null
}

/** The button for the events that do not fit into a day of the month. It opens a list of the whole day. */
export function DayOverflow({ count, ...list }: DayEventsProps & { count: number }) {
  // Null until the list is opened for the first time: nearly every day has one, and most are never opened.
  const [open, setOpen] = useState<boolean | null>(null)
  const button = useRef<HTMLButtonElement>(null)
  return (
    <>
      <button
        ref={button}
        type="button"
        aria-haspopup="dialog"
        aria-expanded={open === true}
        onClick={() => setOpen(!open)}
        onDoubleClick={(event) => event.stopPropagation()}
        className="absolute inset-x-1 bottom-0 h-4.5 truncate rounded-check px-1.5 text-left text-tiny text-muted-foreground focus-ring -outline-offset-1 hover:bg-fill-2"
      >
        {`+${count}`}
        <span className="max-md:sr-only"> more</span>
      </button>
      {open !== null && (
        <Popover open={open} onOpenChange={setOpen}>
          <PopoverAnchor virtualRef={button} />
          <DayEvents {...list} button={() => button.current} onClose={() => setOpen(false)} />
        </Popover>
      )}
    </>
  )
}

interface DayEventsPanelProps extends DayEventsProps {
  button: () => Element | null
  onClose: () => void
}

function DayEvents({ day, events, tools, selectedId, button, onClose }: DayEventsPanelProps) {
  const { returnFocus, handlers } = useFocusReturn(button)
  const title = `${formatDate(day, 'EEEE')}, ${formatShortDay(day)}`
  const openEvent = (event: CalendarEvent) => {
    // Focuses the button first: when the details panel closes, it returns the focus to where it was, and this list is
    // closed by then.
    returnFocus()
    onClose()
    tools.onOpen(event)
  }
  return (
    <PopoverContent {...handlers} align="start" aria-label={title} className="w-64 p-2">
      <div className="flex items-center justify-between pb-1 pl-1.5">
        <h3 className="text-small font-semibold">{title}</h3>
        <Button variant="ghost" size="sm" className="h-7 px-2" onClick={() => tools.onOpenDay(day)}>
          Open day
        </Button>
      </div>
      <div data-lenis-prevent className="grid max-h-72 gap-px overflow-y-auto overscroll-contain">
        {events.map((event) => (
          <EventChip
            key={tools.keyOf(event.id)}
            event={event}
            tools={{ ...tools, onSelect: openEvent, onOpen: openEvent }}
            selected={event.id === selectedId}
            className="h-6 text-label"
          />
        ))}
      </div>
    </PopoverContent>
  )
}
