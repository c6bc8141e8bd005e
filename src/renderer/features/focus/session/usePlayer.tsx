import { mediaLibrary, type PickedFile } from '@platform'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { clamp01 } from '@/lib/percent'

const START = { position: 0, length: 0 }

/** Plays the files in order, over and over, once the user has started it. The caller must render `element`. */
export function usePlayer(library: readonly PickedFile[], volume: number) {
  const audio = useRef<HTMLAudioElement>(null)
  const [chosen, setChosen] = useState(0)
  const [playing, setPlaying] = useState(false)
  const [time, setTime] = useState(START)
  /** How many files in a row could not be played. */
  const failedCount = useRef(0)
  const index = Math.min(chosen, library.length - 1)
  const track = library[index]

  // The events of the element set `playing`, since the desktop can stop it as well. Errors are ignored here, because
  // the element also reports them.
  const play = () => void audio.current?.play().catch(() => undefined)
  const move = (step: 1 | -1) => setChosen((index + step + library.length) % library.length)

  const continuePlaying = useEffectEvent(() => {
    if (playing) play()
  })
  useEffect(() => continuePlaying(), [track?.id])

  useEffect(() => {
    if (audio.current) audio.current.volume = clamp01(volume)
  }, [volume])

  return {
    ...time,
    track,
    index,
    playing,
    move,
    toggle: () => {
      if (playing) {
        audio.current?.pause()
        return
      }
      failedCount.current = 0
      // A file that could not be read before may be available again.
      if (audio.current?.error) audio.current.load()
      play()
    },
    seek: (position: number) => {
      if (audio.current) audio.current.currentTime = position
      setTime((now) => ({ ...now, position }))
    },
    element: (
      <audio
        ref={audio}
        src={track && mediaLibrary?.url(track.id)}
        // With "metadata", the media player of the desktop app does not find out how long an Opus file is, and cannot
        // seek in it.
        preload="auto"
        onPlay={() => setPlaying(true)}
        // The element also pauses at the end of a file. That still counts as playing, since the next file starts.
        onPause={({ currentTarget }) => setPlaying(currentTarget.ended)}
        onLoadStart={() => setTime(START)}
        onTimeUpdate={({ currentTarget }) => {
          const { currentTime } = currentTarget
          setTime((now) => ({ ...now, position: currentTime }))
        }}
        onLoadedMetadata={({ currentTarget }) => {
          const { duration } = currentTarget
          failedCount.current = 0
          setTime((now) => ({ ...now, length: Number.isFinite(duration) ? duration : 0 }))
        }}
        onEnded={() => (library.length === 1 ? play() : move(1))}
        onError={({ currentTarget }) => {
          failedCount.current += 1
          if (failedCount.current < library.length) move(1)
          else currentTarget.pause()
        }}
      />
    ),
  }
}
