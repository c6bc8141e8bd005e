import type { TripSectionProps } from '../detail/section'

export function Places({ trip }: TripSectionProps) {
  if (trip.places.length === 0) return <p className="text-muted-foreground">No places yet.</p>
  return (
    <ul>
      {trip.places.map(({ id, name }) => (
        <li key={id}>{name || 'Untitled place'}</li>
      ))}
    </ul>
  )
}
