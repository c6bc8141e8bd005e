/*
 * Lists the places of a trip, with a field for adding one above and a shared photo viewer below.
 * The places come from `trip`, and edits from cards and viewer go back through `onPatch`; the only
 * local state is the id of the open photo.
 */
import { useContext, useState } from 'react'
import { usePanelFields } from '@/components/page/panel/PanelFrame'
import type { Patch } from '@/workspace/records/types'
import { AddItem } from '../detail/AddItem'
import type { TripSectionProps } from '../detail/section'
import { OpenTrip } from '../detail/useTripDraft'
import { withChanged, without, type TripPlace } from '../model'
import { newPlace } from './newPlace'
import { PhotoViewer } from './PhotoViewer'
import { PlaceCard } from './PlaceCard'

export function Places({ trip, onPatch, onError }: TripSectionProps) {
  // An id rather than an index, so the same photo stays open when a new place is put in front. If
  // its place is removed, the viewer finds no match and closes.
  const [viewing, view] = useState<string | null>(null)
  // The same props lock the add field and every card, and their `inert` also decides whether the
  // viewer offers removal.
  const fields = usePanelFields(useContext(OpenTrip).locked)

  // Builds on the places that `onPatch` supplies, not on those of this render, so an edit that
  // finishes late does not undo a newer one. Places with another id are left as they are.
  const set = (id: string, fields: Patch<TripPlace>, label?: string) =>
    onPatch(({ places }) => ({ places: withChanged(places, id, fields) }), label)

  return (
    <div className="grid gap-4">
      <div {...fields}>
        <AddItem
          part="places"
          label="Place name"
          placeholder="A place you visited"
          onAdd={(name) => onPatch((now) => ({ places: [newPlace(name, now), ...now.places] }), 'add place')}
        />
        <p className="mt-2 text-small text-muted-foreground">
          Photos stay on this device. They are not uploaded, so another device shows the notes without them.
        </p>
      </div>
      {trip.places.length === 0 ? (
        <p className="text-muted-foreground">No places yet.</p>
      ) : (
        // Two columns if there is room for both.
        <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,max(17rem,34%)),1fr))] gap-3.5">
          {trip.places.map((place) => (
            <PlaceCard
              key={place.id}
              place={place}
              fields={fields}
              onSet={(fields, label) => set(place.id, fields, label)}
              onRemove={() =>
                onPatch(({ places }) => ({ places: without(places, place.id) }), 'remove place')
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
        onRemove={
          fields.inert
            ? undefined
            : (place, photo) =>
                set(place.id, ({ media }) => ({ media: media.filter((id) => id !== photo) }), 'remove photo')
        }
      />
    </div>
  )
}
