import { cx } from '@/lib/cx'
import { Picture } from './Picture'
import { useMediaUrl } from './useMediaUrl'

/** The size and shape of a thumbnail. */
export const thumbStyles = 'size-16 shrink-0 overflow-hidden rounded-box'

interface MediaPreviewProps {
  url: string
  type: string
  className?: string | undefined
}

/** A small photo, or the beginning of a video. */
export function MediaPreview({ url, type, className }: MediaPreviewProps) {
  const styles = cx('size-full object-cover', className)
  return type.startsWith('video/') ? (
    // Without a time, some browsers show no frame.
    <video muted playsInline preload="metadata" src={`${url}#t=0.1`} className={styles} />
  ) : (
    <Picture url={url} className={styles} />
  )
}

interface ThumbProps {
  id: string
  onOpen: () => void
}

/** Renders nothing if the photo is not on this device. */
export function Thumb({ id, onOpen }: ThumbProps) {
  const { url, type } = useMediaUrl(id)
  if (url === null) return null
  return (
    <button
      type="button"
      aria-label="Open photo"
      title="Open photo"
      onClick={onOpen}
      className={cx(thumbStyles, 'bg-fill-3 focus-ring transition hover:brightness-95')}
    >
      {url && <MediaPreview url={url} type={type} />}
    </button>
  )
}
