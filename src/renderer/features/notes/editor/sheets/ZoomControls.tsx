/*
 * Draws buttons for smaller and larger text around one that shows the zoom in percent and resets
 * it to 1. Each press passes a new value to `onZoom`.
 */
import { AArrowDown, AArrowUp } from 'lucide-react'
import { IconButton } from '@/components/ui/IconButton'
import { ZOOM_MAX, ZOOM_MIN, ZOOM_STEP } from '../../settings'

/**
 * Lets a zoom that is a rounding error away from a limit count as having reached it.
 */
const SLACK = 0.001
/**
 * Rounds to two decimals, so that errors do not add up over many steps: 1.1 + 0.1 gives
 * 1.2000000000000002 and becomes 1.2.
 */
const step = (zoom: number, by: number) =>
  Math.min(ZOOM_MAX, Math.max(ZOOM_MIN, Number((zoom + by).toFixed(2))))

export function ZoomControls({ zoom, onZoom }: { zoom: number; onZoom: (zoom: number) => void }) {
  return (
    <div className="flex shrink-0 items-center">
      <IconButton
        size="sm"
        label="Smaller text"
        disabled={zoom <= ZOOM_MIN + SLACK}
        onClick={() => onZoom(step(zoom, -ZOOM_STEP))}
      >
        <AArrowDown className="size-4" />
      </IconButton>
      <button
        type="button"
        title="Reset the text size"
        onClick={() => onZoom(1)}
        className="h-7 min-w-12 rounded-menu px-1.5 tabular-nums focus-ring transition-colors hover:bg-fill-2"
      >
        {`${Math.round(zoom * 100)}%`}
      </button>
      <IconButton
        size="sm"
        label="Larger text"
        disabled={zoom >= ZOOM_MAX - SLACK}
        onClick={() => onZoom(step(zoom, ZOOM_STEP))}
      >
        <AArrowUp className="size-4" />
      </IconButton>
    </div>
  )
}
