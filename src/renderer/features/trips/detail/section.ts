import type { Patch } from '@/workspace/records/types'
import type { Trip } from '../model'
import type { TripsSettings } from '../settings'

/**
 * Changes the open trip. To change one of its lists, pass a function, so that quick changes do not overwrite each
 * other.
 */
export type PatchTrip = (fields: Patch<Trip>, label?: string) => void

/** The props of every section of an open trip. */
export interface TripSectionProps {
  trip: Trip
  pageId: string
  settings: TripsSettings
  onPatch: PatchTrip
  /** Shows a short message. */
  onError: (message: string) => void
  /** Undefined if the user may not open the page settings. */
  onOpenSettings?: ((section: string) => void) | undefined
}
