/*
 * Fills the banner with an image and turns a vertical drag into a new position from 0 to 1. The
 * position itself belongs to the parent, which gets each change through `onMove`.
 */
import { useRef, type PointerEvent } from 'react'
import { cx } from '@/lib/cx'

interface BannerImageProps {
  src: string
  /** Which part of the image shows, from 0 (top) to 1 (bottom). */
  posY: number
  /** With it, the image can be dragged up and down. */
  onMove?: ((posY: number) => void) | undefined
}

export function BannerImage({ src, posY, onMove }: BannerImageProps) {
  // The values at the moment of the press. Moves are measured from here, not from the last event,
  // so clamping adds no drift.
  const drag = useRef<{ y: number; posY: number; travel: number } | null>(null)

  const press = (event: PointerEvent<HTMLImageElement>) => {
    const image = event.currentTarget
    event.preventDefault()
    image.setPointerCapture(event.pointerId)
    // The height at full width. An image 400 px high in a 150 px banner can travel 250 px, so
    // dragging 50 px down from 0.5 gives 0.3. The minimum of 1 avoids dividing by zero.
    const height = (image.naturalHeight / image.naturalWidth) * image.clientWidth
    drag.current = { y: event.clientY, posY, travel: Math.max(1, height - image.clientHeight) }
  }
  const move = (event: PointerEvent) => {
    if (!drag.current) return
    const { y, posY: from, travel } = drag.current
    onMove?.(Math.min(1, Math.max(0, from - (event.clientY - y) / travel)))
  }
  const release = () => {
    drag.current = null
  }

  return (
    <img
      src={src}
      alt=""
      draggable={false}
      className={cx(
        'absolute inset-0 size-full object-cover select-none',
        onMove && 'cursor-grab touch-none active:cursor-grabbing',
      )}
      style={{ objectPosition: `center ${posY * 100}%` }}
      {...(onMove && {
        onPointerDown: press,
        onPointerMove: move,
        onPointerUp: release,
        onPointerCancel: release,
      })}
    />
  )
}
