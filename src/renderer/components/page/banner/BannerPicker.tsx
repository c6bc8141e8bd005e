/*
 * Offers the gradients as swatches, an upload button and, for a banner with an image, a button to
 * remove it. It keeps no state: every choice goes to the parent through a callback, and the parent
 * passes back the active gradient, the image flag and the upload error.
 */
import { CircleAlert, ImageUp, Trash2 } from 'lucide-react'
import { Button } from '@/components/ui/Button'
import { cx } from '@/lib/cx'
import { BANNER_GRADIENTS } from '@/workspace/banners'

interface BannerPickerProps {
  /** The gradient in use, if one was chosen. */
  activeId?: string | null | undefined
  /**
   * Shows the button that calls `onRemove`. It is separate from `activeId` because a banner
   * without a chosen gradient may be showing a default and not an image.
   */
  hasImage?: boolean | undefined
  /**
   * Shown below the upload button as an alert, so screen readers announce it when it appears. Null
   * or an empty text shows nothing.
   */
  error?: string | null | undefined
  /**
   * Gets the id from the list of gradients, not the CSS. Picking the active gradient again calls
   * it too.
   */
  onPickGradient: (id: string) => void
  /**
   * Only asks for an upload. Choosing and storing the file is up to the parent.
   */
  onUpload: () => void
  onRemove: () => void
}

/** The content of the popover that changes the banner. */
export function BannerPicker({
  activeId,
  hasImage = false,
  error,
  onPickGradient,
  onUpload,
  onRemove,
}: BannerPickerProps) {
  // The active swatch is marked twice: by a ring for the eye and by `aria-pressed` for screen
  // readers. Without an active id no swatch is marked.
  return (
    <div className="flex flex-col gap-3">
      <div className="-my-1 flex min-h-7 items-center justify-between">
        <h3 className="text-label font-medium text-muted-foreground">Gradients</h3>
        {hasImage && (
          <button
            type="button"
            onClick={onRemove}
            className="flex h-7 items-center gap-1.5 rounded-menu px-2 text-label text-soft-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground"
          >
            <Trash2 className="size-3.5" />
            Remove image
          </button>
        )}
      </div>
      <div className="grid grid-cols-5 gap-2">
        {BANNER_GRADIENTS.map(({ id, label, css }) => (
          <button
            key={id}
            type="button"
            title={label}
            aria-label={label}
            aria-pressed={id === activeId}
            onClick={() => onPickGradient(id)}
            className={cx(
              'swatch flex h-11 rounded-control px-2 py-1.5 text-tiny font-medium text-white focus-ring',
              id === activeId && 'ring-2 ring-foreground ring-offset-2 ring-offset-popover',
            )}
            style={{ background: css }}
          >
            {label}
          </button>
        ))}
      </div>
      <div className="border-t border-border pt-3">
        <Button variant="secondary" size="sm" className="w-full" onClick={onUpload}>
          <ImageUp />
          Upload an image
        </Button>
        <p className="mt-2 text-label text-muted-foreground">
          Wide images work best — roughly 1600×400. Large files are downscaled.
        </p>
        {error && (
          <p role="alert" className="mt-2 flex gap-1.5 text-label text-danger-text">
            <CircleAlert className="mt-px size-3.5 shrink-0" />
            {error}
          </p>
        )}
      </div>
    </div>
  )
}
