import { Plus } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/components/ui/Button'
import { Input } from '@/components/ui/fields/Input'
import { onEnter } from '@/lib/input/keys'
import type { Patch } from '@/workspace/records/types'
import type { TripSectionProps } from '../detail/section'
import type { TripPlace } from '../model'
import { newPlace } from './newPlace'
import { PhotoViewer } from './PhotoViewer'
import { PlaceCard } from './PlaceCard'

export function Places({ trip, onPatch, onError }: TripSectionProps) {
  const [name, setName] = useState('')
  const [viewing, view] = useState<string | null>(null)
  const isBlank = name.trim() === ''

  const add = () => {
    if (isBlank) return
    const place = newPlace(name.trim(), trip)
    onPatch(({ places }) => ({ places: [place, ...places] }), 'add place')
    setName('')
  }
  const set = (id: string, fields: Patch<TripPlace>, label?: string) =>
    onPatch(
      ({ places }) => ({
        places: places.map((place) =>
          place.id === id ? { ...place, ...(typeof fields === 'function' ? fields(place) : fields) } : place,
        ),
      }),
      label,
    )

  return (
    <div className="grid gap-4">
      <div>
        <div className="flex gap-2">
          <Input
            aria-label="Place name"
            placeholder="A place you visited"
            value={name}
            onChange={({ target }) => setName(target.value)}
            onKeyDown={onEnter(add)}
            className="h-8 rounded-control"
          />
          <Button variant="secondary" size="sm" disabled={isBlank} onClick={add}>
            <Plus />
            Add
          </Button>
        </div>
        <p className="mt-2 text-small text-muted-foreground">
          Photos stay on this device. They are not uploaded, so another device shows the notes without them.
        </p>
      </div>
      {trip.places.length === 0 ? (
        <p className="text-muted-foreground">No places yet.</p>
      ) : (
        // Two columns wherever both have room.
        <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,max(17rem,34%)),1fr))] gap-3.5">
          {trip.places.map((place) => (
            <PlaceCard
              key={place.id}
              place={place}
              onSet={(fields, label) => set(place.id, fields, label)}
              onRemove={() =>
                onPatch(
                  ({ places }) => ({ places: places.filter(({ id }) => id !== place.id) }),
                  'remove place',
                )
              }
              onError={onError}
              onOpenMedia={view}
            />
          ))}
        </ul>
      )}
      <PhotoViewer
        places={trip.places}
        viewing={viewing}
        onView={view}
        onRemove={(place, photo) =>
          set(place.id, ({ media }) => ({ media: media.filter((id) => id !== photo) }), 'remove photo')
        }
      />
    </div>
  )
}
