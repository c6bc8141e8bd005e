/*
 * Edits the notes of the trip as one long text, which turns read-only when the panel is locked, so
 * that it can still be scrolled.
 */
import { useContext } from 'react'
import { usePanelLocked } from '@/components/page/panel/PanelFrame'
import { NotesArea } from './NotesArea'
import type { TripSectionProps } from './section'
import { OpenTrip } from './useTripDraft'

/**
 * The lock comes from the `OpenTrip` context, as the section props do not carry it.
 */
export function Notes({ trip, onPatch }: TripSectionProps) {
  return (
    <NotesArea
      part="notes"
      aria-label="Notes"
      readOnly={usePanelLocked(useContext(OpenTrip).locked)}
      rows={12}
      placeholder="Bookings, addresses, things people told you to try…"
      value={trip.notes}
      limit="text"
      onCommit={(notes) => onPatch({ notes }, 'edit notes')}
    />
  )
}
