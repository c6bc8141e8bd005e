import { localDay, localTime } from '../../shared/days.ts'
import { getSettings } from './settings/appSettings'

/** The user's clock: it shows the time zone that is chosen in the settings, or else that of the machine. */

const MINUTE = 60_000

interface Zone {
  name: string | null
  /** Null for the time zone of the machine, and for an unknown one. */
  format: Intl.DateTimeFormat | null
}

let zone: Zone = { name: null, format: null }

function formatOf(timeZone: string | null): Intl.DateTimeFormat | null {
  try {
    // The Swedish format is "2026-03-09 14:05".
    return timeZone
      ? new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'short' })
      : null
  } catch {
    return null
  }
}

function chosenZone(): Zone['format'] {
  const { timeZone } = getSettings()
  if (timeZone !== zone.name) zone = { name: timeZone, format: formatOf(timeZone) }
  return zone.format
}

/** Returns what the user's clock shows at an instant: "2026-03-09T14:05". */
export function wallClock(instant: Date): string {
  const format = Number.isNaN(instant.getTime()) ? null : chosenZone()
  return format
    ? format.format(instant).replace(' ', 'T')
    : `${localDay(instant)}T${instant.toTimeString().slice(0, 5)}`
}

/** "14:05" */
export const clockOf = (instant: Date): string => wallClock(instant).slice(11)

/** The offset of the user's clock from UTC at an instant, in minutes. */
export const zoneOffset = (time: number): number =>
  Math.ceil((Date.parse(`${wallClock(new Date(time))}Z`) - time) / MINUTE)

/** Returns when the user's clock shows a minute of a day, in epoch milliseconds. */
export function instantOf(day: string, minute: number): number {
  if (!chosenZone()) return localTime(day, minute).getTime()
  const shown = Date.parse(day) + minute * MINUTE
  const near = shown - zoneOffset(shown) * MINUTE
  return shown - zoneOffset(near) * MINUTE
}
