/*
 * Turns the minute from `useMinuteNow` into a distance from the top: minute 90 at 48 px an hour
 * gives 72 px.
 */
import { useMinuteNow } from '@/lib/minuteNow'

/** A line at the current time. */
export function NowLine({ hourHeight }: { hourHeight: number }) {
  const minute = useMinuteNow()
  return (
    <div
      className="pointer-events-none absolute inset-x-0 z-3 h-px bg-danger before:absolute before:-top-[3px] before:-left-[3px] before:size-[7px] before:rounded-pill before:bg-danger"
      style={{ top: (minute / 60) * hourHeight }}
    />
  )
}
