import { NotesArea } from './NotesArea'
import type { TripSectionProps } from './section'

export function Notes({ trip, onPatch }: TripSectionProps) {
  return (
    <NotesArea
      part="notes"
      aria-label="Notes"
      rows={12}
      placeholder="Bookings, addresses, things people told you to try…"
      value={trip.notes}
      limit="text"
      onCommit={(notes) => onPatch({ notes }, 'edit notes')}
    />
  )
}
