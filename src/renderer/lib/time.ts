import { getSettings } from './settings/appSettings'

export const DAY_MINUTES = 24 * 60
/** The interval between the times in menus, to which drags snap as well. */
export const SNAP_MINUTES = 15

/**
 * Returns the times of day that a typed text can mean, in minutes since midnight, the more likely one first. On the
 * 24-hour clock, an hour with two digits has only one meaning.
 */
export function parseTimes(input: unknown, hour12 = getSettings().hour12): number[] {
  const text = (typeof input === 'string' || typeof input === 'number' ? String(input) : '')
    .trim()
    .toLowerCase()
  const marker = /([ap])\.?m\.?$/.exec(text)
  const digits = (marker ? text.slice(0, marker.index) : text).replace(/[^\d:.]/g, '').replace('.', ':')
  if (!digits) return []

  const parts = digits.split(':')
  const [hourText = '', minuteText = ''] =
    parts.length > 1 ? parts : digits.length < 3 ? [digits, ''] : [digits.slice(0, -2), digits.slice(-2)]
  const minutes = Number(minuteText)
  let hour = Number(hourText)
  if (Number.isNaN(hour) || Number.isNaN(minutes) || minutes > 59 || hour > 24) return []

  if (marker?.[1] === 'p') hour += hour < 12 ? 12 : 0
  else if (marker) hour = hour === 12 ? 0 : hour
  // "7" means seven in the evening, "07" seven in the morning.
  else if (hourText.length === 1 && hour >= 1 && hour <= 7) hour += 12
  const time = (hour % 24) * 60 + minutes
  const isExplicit = hour12 ? hourText.startsWith('0') : hourText.length > 1
  const isSure = marker || isExplicit || Number(hourText) < 1 || Number(hourText) > 12
  return isSure ? [time] : [time, (time + DAY_MINUTES / 2) % DAY_MINUTES]
}

/** Returns the time of day that a typed text means, in minutes since midnight, or null if it is not a time. */
export const parseTime = (input: unknown): number | null => parseTimes(input)[0] ?? null

/** Returns the time of day in minutes since midnight, given just that or a moment. */
export function minutesIn(value: number | string | null | undefined): number {
  if (typeof value === 'number') return value
  const time = /T(\d\d):(\d\d)/.exec(value ?? '')
  return time ? Number(time[1]) * 60 + Number(time[2]) : 0
}

/**
 * Formats a time of day for the user's clock. Components that must update when the setting changes pass `hour12`
 * themselves.
 */
export function formatTime(value: number | string | null | undefined, hour12 = getSettings().hour12): string {
  const minutes = minutesIn(value)
  const hour = Math.floor(minutes / 60) % 24
  const minute = String(minutes % 60).padStart(2, '0')
  if (!hour12) return `${String(hour).padStart(2, '0')}:${minute}`
  const shown = hour % 12 || 12
  const suffix = hour < 12 ? 'AM' : 'PM'
  return minute === '00' ? `${shown} ${suffix}` : `${shown}:${minute} ${suffix}`
}

/** "1h 30m", or an empty text for 0. */
export function shortDuration(minutes: number): string {
  if (minutes <= 0) return ''
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60]
  return [hours && `${hours}h`, rest && `${rest}m`].filter(Boolean).join(' ')
}
