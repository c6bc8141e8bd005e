/*
 * Shows one place as a card and reports each edit to the parent as a patch, without keeping a
 * draft of the place itself. The text fields, rating, day and remove button sit in a block that
 * takes the `fields` props and can be disabled as a whole. The photos are outside that block, so
 * they still open when the trip is locked.
 */
import type { usePanelFields } from '@/components/page/panel/PanelFrame'
import { DayField } from '@/components/page/panel/DayField'
import { Rating } from '@/components/ui/fields/Rating'
import type { Patch } from '@/workspace/records/types'
import { NotesArea } from '../detail/NotesArea'
import { RemoveButton } from '../detail/RemoveButton'
import { TripTextField } from '../detail/TripTextField'
import type { TripPlace } from '../model'
import { AddPhotos } from './AddPhotos'
import { Thumb } from './Thumb'

/**
 * The most media ids that a place keeps, videos included. Existing ones come first: adding 5 to 48
 * keeps the first 2 of the new ones.
 */
const MAX_PHOTOS = 50

interface PlaceCardProps {
  place: TripPlace
  /** The props that disable everything but the photos, which can always be opened. */
  fields: ReturnType<typeof usePanelFields>
  /**
   * Takes fields or a function of the current place. Adding photos needs the function, because
   * storing files takes time and `media` may have changed since the card was rendered. The label
   * goes on to the trip's `onPatch`.
   */
  onSet: (fields: Patch<TripPlace>, label?: string) => void
  onRemove: () => void
  onError: (message: string) => void
  /**
   * Gets the id of the photo, not its position, as the viewer looks it up among the photos of all
   * places.
   */
  onOpenMedia: (id: string) => void
}

export function PlaceCard({ place, fields, onSet, onRemove, onError, onOpenMedia }: PlaceCardProps) {
  // Since the photos are outside the disabled block, `fields.inert` is checked separately to leave
  // out the button that adds more. The day field passes on only a day that is set, so clearing it
  // leaves `visitedOn` as it was.
  return (
    <li className="group flex min-w-0 flex-col rounded-card border border-border bg-card p-4 shadow-card">
      <div {...fields}>
        <div className="flex items-center gap-3">
          <TripTextField
            part={`${place.id}:name`}
            aria-label="Place name"
            placeholder="Untitled place"
            value={place.name}
            onCommit={(name) => onSet({ name })}
            className="flex-1 font-display text-card"
          />
          <Rating
            value={place.rating}
            onChange={(rating) => onSet({ rating })}
            className="pointer-coarse:*:px-1"
          />
        </div>
        <div className="flex items-center justify-between text-muted-foreground">
          <div className="w-40">
            <DayField
              required
              label="Day"
              value={place.visitedOn || null}
              onChange={(day) => day && onSet({ visitedOn: day })}
            />
          </div>
          <RemoveButton label="Remove place" onClick={onRemove} className="-mr-1" />
        </div>
        <NotesArea
          part={`${place.id}:notes`}
          fitted
          aria-label="Notes"
          rows={2}
          placeholder="What was it like?"
          value={place.notes}
          onCommit={(notes) => onSet({ notes })}
          className="my-1.5 -ml-1.5 w-[calc(100%+12px)] border-transparent bg-transparent px-1.25 py-1 text-soft-foreground hover:bg-fill-2"
        />
      </div>
      <div className="mt-auto flex flex-wrap gap-2">
        {place.media.map((id) => (
          <Thumb key={id} id={id} onOpen={() => onOpenMedia(id)} />
        ))}
        {!fields.inert && (
          <AddPhotos
            onAdd={(ids) =>
              onSet(({ media }) => ({ media: [...media, ...ids].slice(0, MAX_PHOTOS) }), 'add photos')
            }
            onFail={() => onError('Could not save those photos on this device.')}
          />
        )}
      </div>
    </li>
  )
}
