import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import { formatDate } from '@/lib/dates'
import { EventChip } from '../EventChip'
import type { EventTools } from '../eventTools'
import type { CalendarEvent } from '../model'

interface DayOverflowProps {
  day: string
  count: number
  /** All events of the day. */
  events: readonly CalendarEvent[]
  tools: EventTools
  selectedId: string | null
}

/** Leads to the events that a day of the month has no room for. */
export function DayOverflow({ day, count, events, tools, selectedId }: DayOverflowProps) {
  const [open, setOpen] = useState(false)
  const openEvent = (event: CalendarEvent) => {
    setOpen(false)
    tools.onOpen(event)
  }
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        onDoubleClick={(event) => event.stopPropagation()}
        className="absolute inset-x-1 bottom-0 h-4.5 truncate rounded-check px-1.5 text-left text-tiny text-muted-foreground focus-ring -outline-offset-1 hover:bg-fill-2"
      >
        {`+${count} more`}
      </PopoverTrigger>
      <PopoverContent align="start" className="w-64 p-2">
        <div className="flex items-center justify-between pb-1 pl-1.5">
          <h3 className="text-small font-semibold">{formatDate(day, 'EEEE, d MMM')}</h3>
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
    </Popover>
  )
}
