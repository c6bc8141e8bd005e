/*
 * Shows a stack of cards for the reminders it is given, with buttons to open the event, dismiss
 * one card or, from two cards on, dismiss all. It decides nothing about what is due and removes no
 * card itself: it reports to its parent, and a card goes when the parent passes a shorter list.
 */
import { Bell, X } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { IconButton } from '@/components/ui/IconButton'
import { dayOf, formatWeekday } from '@/lib/dates'
import { useHour12 } from '@/lib/settings/AppSettingsProvider'
import { formatTime } from '@/lib/time'
import { useToday } from '@/lib/useToday'
import { formatReminder, minutesOf, titleOf, type CalendarEvent } from '../model'
import type { DueReminder } from './useDueReminders'

interface ReminderCardsProps {
  due: readonly DueReminder[]
  onOpen: (event: CalendarEvent) => void
  /**
   * Receives the key of the reminder, not the id of the event.
   */
  onDismiss: (key: string) => void
  onDismissAll: () => void
}

/** The due reminders, in the lower right corner of the page. */
export function ReminderCards({ due, onOpen, onDismiss, onDismissAll }: ReminderCardsProps) {
  const hour12 = useHour12()
  const today = useToday()
  // The status region is rendered even without cards, so that screen readers can announce those
  // added later. With its height of 0 it takes no room in the page, and the cards grow upwards
  // from its lower edge.
  return (
    <div role="status" className="sticky bottom-6 z-drawer h-0">
      <div className="absolute right-6 bottom-0 flex w-80 max-w-[calc(100%-3rem)] flex-col gap-2">
        {due.length > 1 && (
          <Button variant="secondary" size="sm" className="self-end" onClick={onDismissAll}>
            {`Dismiss all ${due.length}`}
          </Button>
        )}
        {due.map(({ key, event, minutes }) => {
          // The day is named only if it is not today. On a Monday, an event on Tuesday at ten
          // reads "Tue, … · 10 AM · 1 day before"; parts that are false or empty, such as a blank
          // location, are left out along with their separator.
          const day = dayOf(event.start)
          const when = event.allDay ? 'All day' : formatTime(minutesOf(event.start), hour12)
          // Zero minutes would read oddly as a distance, so it has its own words.
          const notice = minutes === 0 ? 'starting now' : formatReminder(minutes).toLowerCase()
          return (
            <div
              key={key}
              className="flex animate-pop items-start gap-2.5 rounded-popover bg-popover p-3 shadow-menu ring-1 ring-border"
            >
              <Bell className="mt-0.5 size-4 shrink-0 text-primary-strong" />
              <button
                type="button"
                onClick={() => onOpen(event)}
                className="min-w-0 flex-1 rounded-menu text-left focus-ring"
              >
                <span className="block truncate font-medium">{titleOf(event)}</span>
                <span className="block truncate text-small text-muted-foreground">
                  {[day !== today && formatWeekday(day), when, notice, event.location]
                    .filter(Boolean)
                    .join(' · ')}
                </span>
              </button>
              <IconButton size="sm" label="Dismiss" onClick={() => onDismiss(key)}>
                <X className="size-3.5" />
              </IconButton>
            </div>
          )
        })}
      </div>
    </div>
  )
}
