import { minutesIn } from '@/lib/time'
import { wallClock } from '@/lib/wallClock'

/** Where the sun stands on a horizon, in per cent of the drawing. */
export interface SunPlace {
  left: number
  top: number
}

interface Sky {
  /** The place on wide drawings. */
  sun: SunPlace
  /** Strips under 640 px are read from the left, so the sun keeps to their right half. */
  narrowLeft: number
  night: boolean
}

export const MOON: SunPlace = { left: 80, top: 34 }

/** The sun rises at six and sets at eight in the evening; between them the moon is out. */
export function skyAt(moment: Date): Sky {
  const hours = minutesIn(wallClock(moment)) / 60
  const t = (hours - 6) / 14
  if (t < 0 || t > 1) return { sun: MOON, narrowLeft: MOON.left, night: true }
  return {
    sun: { left: 38 + 52 * t, top: 63 - 34 * Math.sin(Math.PI * t) },
    narrowLeft: 62 + 26 * t,
    night: false,
  }
}

/** A place of its own for every note, so that a wall of covers does not repeat. */
export function coverSun(id: string): SunPlace {
  let hash = 0
  for (const char of id) hash = (Math.imul(hash, 31) + (char.codePointAt(0) ?? 0)) >>> 0
  return { left: 55 + (hash % 26), top: 36 + ((hash >>> 8) % 15) }
}

/** The sun of a focus session sinks behind the hills as its phase runs, from 0 to 1. */
export function sessionSun(fraction: number): SunPlace {
  return { left: 84, top: 56 + 30 * Math.min(1, Math.max(0, fraction)) }
}
