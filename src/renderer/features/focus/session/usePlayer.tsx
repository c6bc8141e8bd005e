import { mediaLibrary, type PickedFile } from '@platform'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { clamp01 } from '@/lib/percent'

const START = { position: 0, length: 0 }

/** Plays files in their order and in a circle, once the user has begun it. `element` belongs into the tree. */
export function usePlayer(library: readonly PickedFile[], volume: number) {
  const audio = useRef<HTMLAudioElement>(null)
  const [chosen, setChosen] = useState(0)
  const [playing, setPlaying] = useState(false)
  const [time, setTime] = useState(START)
  /** Files in a row that could not be played. */
  const failed = useRef(0)
  const index = Math.min(chosen, library.length - 1)
  const track = library[index]

  // Whether it plays, the element tells: the desktop can stop it as well. A file that cannot be played reports that too.
  const play = () => void audio.current?.play().catch(() => undefined)
  const move = (step: 1 | -1) => setChosen((index + step + library.length) % library.length)

  const goOn = useEffectEvent(() => {
    if (playing) play()
  })
  useEffect(() => goOn(), [track?.id])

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
      failed.current = 0
      // What could not be read before may be there again.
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
        // With its "metadata" alone the desktop's player never learns how long an Opus file is, and cannot seek in it.
        preload="auto"
        onPlay={() => setPlaying(true)}
        // It also stops at the end of every file.
        onPause={({ currentTarget }) => setPlaying(currentTarget.ended)}
        onLoadStart={() => setTime(START)}
        onTimeUpdate={({ currentTarget }) => {
          const { currentTime } = currentTarget
          setTime((now) => ({ ...now, position: currentTime }))
        }}
        onLoadedMetadata={({ currentTarget }) => {
          const { duration } = currentTarget
          failed.current = 0
          setTime((now) => ({ ...now, length: Number.isFinite(duration) ? duration : 0 }))
        }}
        onEnded={() => (library.length === 1 ? play() : move(1))}
        onError={({ currentTarget }) => {
          failed.current += 1
          if (failed.current < library.length) move(1)
          else currentTarget.pause()
        }}
      />
    ),
  }
}
