import type { TripSectionProps } from './section'

export function Plan({ trip }: TripSectionProps) {
  return (
    <ul>
      {trip.itinerary.map(({ id, title }) => (
        <li key={id}>{title}</li>
      ))}
    </ul>
  )
}
