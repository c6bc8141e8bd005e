import { todayISO } from '@/lib/dates'
import { newId, type Trip, type TripPlace } from '../model'

/** A new place that was visited today or, if today is not part of the trip, on its first day. */
export function newPlace(
  name: string,
  { startDate, endDate }: Pick<Trip, 'startDate' | 'endDate'>,
  today = todayISO(),
): TripPlace {
  const isUnderWay = startDate !== null && startDate <= today && today <= (endDate ?? startDate)
  const visitedOn = isUnderWay ? today : (startDate ?? '')
  return { id: newId('l'), name, visitedOn, notes: '', rating: null, media: [] }
}
