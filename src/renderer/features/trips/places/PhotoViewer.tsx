/*
 * Flattens the media of all places into one list and shows the entry whose id the parent passes as
 * `viewing`. The viewer keeps no position of its own: buttons and arrow keys ask the parent for
 * another id through `onView`, and the index is worked out again on each render. An id that is not
 * in the list, or null, closes the dialog.
 */
import { ChevronLeft, ChevronRight, MapPin, Trash2 } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { Button } from '@/components/ui/Button'
import { Dialog, DialogContent, DialogTitle } from '@/components/ui/layers/Dialog'
import { cx } from '@/lib/cx'
import type { TripPlace } from '../model'
import { Picture } from './Picture'
import { useMediaUrl } from './useMediaUrl'

interface PhotoViewerProps {
  places: readonly TripPlace[]
  /** The id of the open photo. */
  viewing: string | null
  /**
   * Null closes the viewer. The parent must pass the new id back as `viewing`, or nothing changes
   * on screen.
   */
  onView: (id: string | null) => void
  /** Undefined if the trip cannot be changed. */
  onRemove: ((place: TripPlace, id: string) => void) | undefined
}

/** Shows the photos of a trip one at a time, in the order of its places. */
export function PhotoViewer({ places, viewing, onView, onRemove }: PhotoViewerProps) {
  // Each id keeps its place, which the title and `onRemove` need.
  const photos = places.flatMap((place) => place.media.map((id) => ({ id, place })))
  // Gives -1 for null or an id that is gone. `photos[-1]` is then undefined, which is what closes
  // the dialog.
  const at = photos.findIndex(({ id }) => id === viewing)
  const photo = photos[at]
  const isOne = photos.length < 2
  // Wraps around at both ends. With 5 photos, going back from index 0 gives -1 % 5 = -1, which
  // `at` reads as the last photo; going on from index 4 gives 5 % 5 = 0.
  const step = (by: 1 | -1) => onView(photos.at((at + by) % photos.length)?.id ?? null)

  const keys = ({ key, target }: KeyboardEvent) => {
    // In a video, the arrow keys seek.
    if (isOne || target instanceof HTMLVideoElement) return
    if (key === 'ArrowLeft') step(-1)
    if (key === 'ArrowRight') step(1)
  }
  return (
    <Dialog open={photo !== undefined} onOpenChange={() => onView(null)}>
      {photo && (
        <DialogContent
          aria-describedby={undefined}
          onKeyDown={keys}
          // If there is only one photo, the first button is "Remove photo". The dialog itself takes the focus instead.
          onOpenAutoFocus={(event) => {
            // With several photos the default focus is kept, and lands on a button of the dialog.
            if (!isOne || !(event.target instanceof HTMLElement)) return
            // Without this, the dialog would still move the focus to its first button.
            event.preventDefault()
            event.target.focus()
          }}
          className="p-4 md:max-w-5xl"
        >
          <div className="flex h-6 items-center gap-2 pr-8">
            <MapPin className="size-4 shrink-0 text-muted-foreground" />
            <DialogTitle className="truncate text-card">{photo.place.name || 'Untitled place'}</DialogTitle>
            <span className="shrink-0 text-small text-muted-foreground tabular-nums">
              {at + 1} / {photos.length}
            </span>
          </div>
          <div className="relative my-4 grid h-[min(70dvh,44rem)] place-items-center overflow-hidden rounded-box bg-fill-2">
            <MediaView key={photo.id} id={photo.id} />
            {!isOne && (
              <>
                <NavButton side="left" label="Previous photo" onClick={() => step(-1)} />
                <NavButton side="right" label="Next photo" onClick={() => step(1)} />
              </>
            )}
          </div>
          {onRemove && (
            <Button
              variant="secondary"
              size="sm"
              onClick={() => {
                // Moves on before the removal, while the current photo is still in the list and
                // its neighbour can be found. After the last photo, the first one follows. A
                // single photo has no neighbour, so the viewer closes.
                if (isOne) onView(null)
                else step(1)
                onRemove(photo.place, photo.id)
              }}
            >
              <Trash2 />
              Remove photo
            </Button>
          )}
        </DialogContent>
      )}
    </Dialog>
  )
}

/** A photo or video that is not cropped. */
function MediaView({ id }: { id: string }) {
  const { url, type } = useMediaUrl(id)
  if (!url) return <p className="text-muted-foreground">Not on this device.</p>
  // Fills the frame, whose height is fixed by the dialog, so photos of different shapes do not
  // make the layout jump.
  const styles = 'absolute inset-0 size-full object-contain'
  return type.startsWith('video/') ? (
    <video controls src={url} className={styles} />
  ) : (
    <Picture url={url} className={styles} />
  )
}

interface NavButtonProps {
  side: 'left' | 'right'
  label: string
  onClick: () => void
}

function NavButton({ side, label, onClick }: NavButtonProps) {
  // The side picks both the icon and the edge; the direction of the step comes from `onClick`.
  const Chevron = side === 'left' ? ChevronLeft : ChevronRight
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      onClick={onClick}
      className={cx(
        'absolute top-1/2 grid size-10 -translate-y-1/2 place-items-center rounded-pill glass-strong focus-ring transition-opacity hover:opacity-85',
        side === 'left' ? 'left-3' : 'right-3',
      )}
    >
      <Chevron className="size-5" />
    </button>
  )
}
