import { cx } from '@/lib/cx'
import { Picture } from './Picture'
import { useMediaUrl } from './useMediaUrl'

/** The place that a photo takes among those of its place. */
export const thumbBox = 'size-16 shrink-0 overflow-hidden rounded-box'

interface StillProps {
  url: string
  type: string
  className?: string | undefined
}

/** A small picture of a photo, or of how a video begins. */
export function Still({ url, type, className }: StillProps) {
  const look = cx('size-full object-cover', className)
  return type.startsWith('video/') ? (
    // Without a moment to show, some browsers show nothing.
    <video muted playsInline preload="metadata" src={`${url}#t=0.1`} className={look} />
  ) : (
    <Picture url={url} className={look} />
  )
}

interface ThumbProps {
  id: string
  onOpen: () => void
}

/** Nothing for a photo that is on another machine. */
export function Thumb({ id, onOpen }: ThumbProps) {
  const { url, type } = useMediaUrl(id)
  if (url === null) return null
  return (
    <button
      type="button"
      aria-label="Open photo"
      title="Open photo"
      onClick={onOpen}
      className={cx(thumbBox, 'bg-fill-3 focus-ring transition hover:brightness-95')}
    >
      {url && <Still url={url} type={type} />}
    </button>
  )
}
