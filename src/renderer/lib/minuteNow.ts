import { useEffect, useState } from 'react'

const REFRESH_MS = 20_000

/** The time of day, in minutes since midnight. */
export function minuteNow(): number {
  const now = new Date()
  return now.getHours() * 60 + now.getMinutes()
}

/** The time of day that goes on while a screen stays open. */
export function useMinuteNow(): number {
  const [minute, setMinute] = useState(minuteNow)
  useEffect(() => {
    const timer = setInterval(() => setMinute(minuteNow()), REFRESH_MS)
    return () => clearInterval(timer)
  }, [])
  return minute
}
