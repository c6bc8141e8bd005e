/*
 * Draws a book's cover with buttons to replace or remove it, and the rating beneath. A chosen file
 * goes through useImageUpload, which is given onPick and hands back the click handler, the input
 * element to render and the error text shown under the rating. The component stores nothing about
 * the book itself: changes leave through the callbacks, and what is drawn follows from `book`.
 */
import { ImagePlus, X } from 'lucide-react'
import { useImageUpload } from '@/components/page/useImageUpload'
import { Rating } from '@/components/ui/fields/Rating'
import type { Book } from '../model'
import { BookCover } from '../parts'

interface CoverFieldProps {
  book: Book
  /**
   * Takes away both cover buttons and withholds onRate from the rating, so the cover and the
   * rating are still drawn but cannot report a change.
   */
  locked: boolean
  /** Stores the picture, or rejects with a message for the user. */
  onPick: (file: File) => Promise<void>
  onRemove: () => void
  onRate: (rating: number | null) => void
}

/** The cover, which the user can replace, and the rating below it. */
export function CoverField({ book, locked, onPick, onRemove, onRate }: CoverFieldProps) {
  const { pick, input, error } = useImageUpload(onPick)
  // Serves as accessible name and tooltip alike, because the button contains only an icon.
  const label = book.cover ? 'Replace the cover' : 'Add a cover'
  return (
    <div className="w-23 shrink-0">
      <div className="group relative">
        <BookCover book={book} className="w-full" />
        {!locked && (
          <button
            type="button"
            aria-label={label}
            title={label}
            onClick={pick}
            className="absolute inset-0 grid place-items-center rounded-menu bg-black/45 text-white opacity-0 focus-ring transition-opacity group-hover:opacity-100 focus-visible:opacity-100"
          >
            <ImagePlus className="size-5" />
          </button>
        )}
        {!locked && book.cover && (
          <button
            type="button"
            aria-label="Remove the cover"
            title="Remove — this book goes back to its drawn jacket"
            onClick={onRemove}
            className="fingertip absolute -top-1.5 -right-1.5 grid size-5.5 place-items-center rounded-pill border border-border bg-popover text-muted-foreground opacity-0 shadow-card focus-ring transition group-hover:opacity-100 hover:text-danger-text focus-visible:opacity-100 pointer-coarse:opacity-100"
          >
            <X className="size-3.5" />
          </button>
        )}
      </div>
      {input}
      <Rating value={book.rating} onChange={locked ? undefined : onRate} className="mt-2.5" />
      {error && (
        <p role="alert" className="mt-1.5 text-label text-danger-text">
          {error}
        </p>
      )}
    </div>
  )
}
