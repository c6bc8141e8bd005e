/*
 * Draws the audio strip of the focus session in one of three forms: nothing, a single button that
 * brings the player back, or the full bar. In the full bar, an empty library gives a hint that
 * leads to the settings, and otherwise Player takes its state and actions from usePlayer and lays
 * them out. The element that usePlayer returns is rendered inside Player, so it leaves the page
 * together with the bar.
 */
import { mediaLibrary } from '@platform'
import {
  ChevronDown,
  ChevronUp,
  Music,
  Pause,
  Play,
  Settings,
  SkipBack,
  SkipForward,
  VolumeX,
} from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { Slider } from '@/components/ui/fields/Slider'
import { Button } from '@/components/ui/Button'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'
import type { FocusPageSettings } from '../settings'
import { usePlayer } from './usePlayer'

interface AudioBarProps {
  settings: Pick<FocusPageSettings, 'sound' | 'library' | 'volume'>
  onOpenSettings: () => void
}

/** The player for the user's own audio files. Nothing plays while it is hidden. */
export function AudioBar({ settings, onOpenSettings }: AudioBarProps) {
  // This is kept in component state only, so the player is open again after the session has been
  // minimized and shown.
  const [open, setOpen] = useState(true)
  // This return has to stay below useState, because React needs the same hooks in the same order
  // on each render.
  if (settings.sound === 'none' || !mediaLibrary) return null
  // Player is not rendered in this branch, so hiding the bar unmounts it, and showing the bar
  // mounts a new one.
  if (!open) {
    return (
      <button
        type="button"
        onClick={() => setOpen(true)}
        className="relative flex h-9 w-full shrink-0 items-center justify-center gap-1.5 text-label text-soft-foreground focus-ring -outline-offset-2 hover:bg-white/5"
      >
        <ChevronUp className="size-3.5" />
        Show player
      </button>
    )
  }
  return (
    <section
      aria-label="Player"
      className="relative mx-auto mb-5.5 flex min-h-16 w-180 max-w-[calc(100%-2rem)] shrink-0 flex-wrap items-center gap-x-4 gap-y-1 rounded-[20px] border border-white/8 px-3 py-2 glass-session"
    >
      {settings.library.length > 0 ? (
        <Player {...settings} />
      ) : (
        <>
          <Tile muted={false} />
          <p className="flex-1 text-soft-foreground">
            No audio added yet. Add files in this page’s settings.
          </p>
          <Button variant="ghost" size="sm" onClick={onOpenSettings}>
            <Settings />
            Add files
          </Button>
        </>
      )}
      <IconButton label="Hide the player" onClick={() => setOpen(false)}>
        <ChevronDown />
      </IconButton>
    </section>
  )
}

const Tile = ({ muted }: { muted: boolean }) => (
  <span className="grid size-10 shrink-0 place-items-center rounded-box bg-white/9">
    {muted ? <VolumeX className="size-4.5" /> : <Music className="size-4.5" />}
  </span>
)

/** "4:12". An hour is shown as 60 minutes. */
function clock(time: number): string {
  // Part seconds are dropped and negative times count as 0, so 252.9 becomes 252 and is shown as
  // "4:12".
  const seconds = Math.floor(Math.max(0, time))
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

/**
 * The slider counts in thousandths of the track, not in seconds, so its range is the same for each
 * length. In a track of 250 seconds, one step is a quarter of a second.
 */
const SEEK_STEPS = 1000

function Player({ library, volume }: Pick<FocusPageSettings, 'library' | 'volume'>) {
  const { element, track, index, playing, position, length, toggle, move, seek } = usePlayer(library, volume)
  // With a length of 240 and a position of 60 the slider stands at 250, and dragging it to 500
  // seeks to 120. A length of 0 puts it at 0 and disables it, which also avoids a division by
  // zero. The index counts from 0, hence the 1 that is added for display.
  return (
    <>
      {element}
      <Tile muted={!playing} />
      <div className="min-w-0 flex-1 basis-32">
        <p className="truncate font-medium">{track?.name}</p>
        <p className="text-label text-muted-foreground">{`${index + 1} of ${library.length}`}</p>
      </div>
      <div className="flex items-center gap-2">
        <TransportButton label="Previous" onClick={() => move(-1)}>
          <SkipBack className="size-4" />
        </TransportButton>
        <TransportButton label={playing ? 'Pause' : 'Play'} onClick={toggle} className="size-9.5 bg-white/14">
          {playing ? <Pause className="size-4 fill-current" /> : <Play className="size-4 fill-current" />}
        </TransportButton>
        <TransportButton label="Next" onClick={() => move(1)}>
          <SkipForward className="size-4" />
        </TransportButton>
      </div>
      <div className="flex flex-1 basis-64 items-center gap-3 text-label text-soft-foreground tabular-nums">
        {clock(position)}
        <Slider
          aria-label="Seek"
          max={SEEK_STEPS}
          value={length > 0 ? Math.round((position / length) * SEEK_STEPS) : 0}
          disabled={length === 0}
          onChange={(step) => seek((step / SEEK_STEPS) * length)}
          className="flex-1 text-white"
        />
        {clock(length)}
      </div>
    </>
  )
}

interface TransportButtonProps {
  label: string
  onClick: () => void
  className?: string
  children: ReactNode
}

/**
 * The className is taken out of the props so that it adds to the base classes instead of replacing
 * them.
 */
const TransportButton = ({ label, className, ...props }: TransportButtonProps) => (
  <button
    type="button"
    aria-label={label}
    title={label}
    {...props}
    className={cx(
      'grid size-8 place-items-center rounded-pill focus-ring transition-colors hover:bg-white/16',
      className,
    )}
  />
)
