import { useEffect, useState } from 'react'

const REFRESH_MS = 20_000

export function minuteNow(): number {
  const now = new Date()
  return now.getHours() * 60 + now.getMinutes()
}

/** Where the day stands. */
export function NowLine({ hourHeight }: { hourHeight: number }) {
  const [minute, setMinute] = useState(minuteNow)
  useEffect(() => {
    const timer = setInterval(() => setMinute(minuteNow()), REFRESH_MS)
    return () => clearInterval(timer)
  }, [])
  return (
    <div
      data-now
      className="pointer-events-none absolute inset-x-0 z-3 h-px bg-danger before:absolute before:-top-[3px] before:-left-[3px] before:size-[7px] before:rounded-pill before:bg-danger"
      style={{ top: (minute / 60) * hourHeight }}
    />
  )
}
