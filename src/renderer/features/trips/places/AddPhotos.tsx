/*
 * Stores the picked files one after the other and hands their ids to the parent in a single call.
 * Until then, local object URLs serve as previews, and a non-empty `saving` list also blocks the
 * input, so two picks cannot overlap.
 */
import { Camera } from 'lucide-react'
import { useState, type ChangeEvent } from 'react'
import { cx } from '@/lib/cx'
import { saveMedia } from './photoStore'
import { MediaPreview, thumbStyles } from './Thumb'

interface AddPhotosProps {
  /** Called with the ids of the stored files. */
  onAdd: (ids: readonly string[]) => void
  /**
   * Gets no error, and is called at most once per pick, however many files were chosen.
   */
  onFail: () => void
}

/** Adds photos and videos. Each file shows at once, and is dimmed until it is stored. */
export function AddPhotos({ onAdd, onFail }: AddPhotosProps) {
  const [saving, setSaving] = useState<readonly { url: string; type: string }[]>([])
  const isBusy = saving.length > 0

  const pick = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const files = [...(target.files ?? [])]
    // Cleared so that picking the same file again still fires a change event. The files must be
    // copied first, because clearing the input empties its file list.
    target.value = ''
    const shown = files.map((file) => ({ url: URL.createObjectURL(file), type: file.type }))
    setSaving(shown)
    try {
      const ids: string[] = []
      // Waiting for each file keeps the ids in the order of the files.
      for (const file of files) ids.push(await saveMedia(file))
      if (ids.length > 0) onAdd(ids)
    } catch {
      onFail()
    }
    setSaving([])
    // An object URL holds on to its file until it is revoked. The catch above lets this run after
    // a failure too.
    for (const { url } of shown) URL.revokeObjectURL(url)
  }

  return (
    <>
      {saving.map(({ url, type }) => (
        <span key={url} className={cx(thumbStyles, 'bg-fill-3')}>
          <MediaPreview url={url} type={type} className="opacity-60" />
        </span>
      ))}
      <label
        title="Add photos"
        className={cx(
          thumbStyles,
          'grid cursor-pointer place-items-center border border-dashed border-border-strong text-muted-foreground transition-colors hover:border-control hover:text-foreground has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-primary',
          isBusy && 'pointer-events-none opacity-50',
        )}
      >
        <Camera className="size-4.5" />
        <input
          type="file"
          accept="image/*,video/*"
          multiple
          aria-label="Add photos"
          disabled={isBusy}
          onChange={(event) => void pick(event)}
          className="sr-only"
        />
      </label>
    </>
  )
}
