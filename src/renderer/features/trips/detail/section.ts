import type { Patch } from '@/workspace/records/types'
import type { Trip } from '../model'
import type { TripsSettings } from '../settings'

/** Changes the open trip; lists change by a function of the trip. */
export type PatchTrip = (fields: Patch<Trip>, label?: string) => void

/** What every section of an open trip gets. */
export interface TripSectionProps {
  trip: Trip
  /** The page that the trip is on. */
  pageId: string
  settings: TripsSettings
  onPatch: PatchTrip
  /** Shows a message for a moment. */
  onError: (message: string) => void
  /** Absent while the page's settings may not be opened. */
  onOpenSettings?: ((section: string) => void) | undefined
}
