import { Checkbox } from '@/components/ui/fields/Checkbox'
import type { TripSectionProps } from './section'

export function Packing({ trip, onPatch }: TripSectionProps) {
  return (
    <ul>
      {trip.packing.map(({ id, title, done }) => (
        <li key={id} className="flex items-center gap-2">
          <Checkbox
            aria-label={`Packed ${title}`}
            checked={done}
            onCheckedChange={() =>
              onPatch(({ packing }) => ({
                packing: packing.map((item) => (item.id === id ? { ...item, done: !done } : item)),
              }))
            }
          />
          {title}
        </li>
      ))}
    </ul>
  )
}
