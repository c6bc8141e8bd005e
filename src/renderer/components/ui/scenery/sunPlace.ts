import { minutesIn } from '@/lib/time'
import { wallClock } from '@/lib/wallClock'

/** The position of the sun, in per cent of the drawing. */
export interface SunPlace {
  left: number
  top: number
}

interface Sky {
  /** The position on wide drawings. */
  sun: SunPlace
  /** `left` on drawings under 640 px wide. Their text begins at the left, so the sun stays in the right half. */
  narrowLeft: number
  night: boolean
}

export const MOON: SunPlace = { left: 80, top: 34 }

/** The sun is up from 6:00 to 20:00. At night there is a moon. */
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

/** A sun position that depends on `id`, so that the covers of several notes differ. */
export function coverSun(id: string): SunPlace {
  let hash = 0
  for (const char of id) hash = (Math.imul(hash, 31) + (char.codePointAt(0) ?? 0)) >>> 0
  return { left: 55 + (hash % 26), top: 36 + ((hash >>> 8) % 15) }
}

/** The sun of a focus session. It sets while `fraction`, the finished share of the phase, goes from 0 to 1. */
export function sessionSun(fraction: number): SunPlace {
  return { left: 84, top: 56 + 30 * Math.min(1, Math.max(0, fraction)) }
}
