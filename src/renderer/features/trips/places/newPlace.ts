import { todayISO } from '@/lib/dates'
import { newId, type Trip, type TripPlace } from '../model'

/** A place that was visited today, or on the first day of a trip that today is no part of. */
export function newPlace(
  name: string,
  { startDate, endDate }: Pick<Trip, 'startDate' | 'endDate'>,
  today = todayISO(),
): TripPlace {
  const isUnderWay = startDate !== null && startDate <= today && today <= (endDate ?? startDate)
  const visitedOn = isUnderWay ? today : (startDate ?? '')
  return { id: newId('l'), name, visitedOn, notes: '', rating: null, media: [] }
}
