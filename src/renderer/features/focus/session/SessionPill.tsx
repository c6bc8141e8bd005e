/*
 * Shows a button with a live clock while a session exists and is minimized, and brings the session
 * screen back on a click. The outer component decides whether there is anything to show. The inner
 * one reads the tick, so the tick hook runs only while the button is on screen.
 */
import { Pause } from 'lucide-react'
import { cx } from '@/lib/cx'
import { formatClock, type FocusSession } from '../model'
import { phaseAt } from '../phases'
import { useFocusSession, useFocusTick } from '../runningSession'
import { useUnrecordedReason } from './useUnrecordedReason'

/** The button that stands for the running session while it is minimized. */
export function SessionPill() {
  const { session, minimized } = useFocusSession()
  return session && minimized && <Pill session={session} />
}

function Pill({ session }: { session: FocusSession }) {
  const { setMinimized } = useFocusSession()
  const unrecordedReason = useUnrecordedReason()
  const { kind, label, intoMs, remainingMs } = phaseAt(session, useFocusTick())
  // A phase without an end has Infinity left, which no clock can show. The clock then counts up
  // from `intoMs`, and the tooltip says "so far" instead of "left".
  const open = remainingMs === Infinity
  const clock = formatClock(open ? intoMs : remainingMs)
  return (
    <button
      type="button"
      data-session-pill
      title={`${label} — ${clock} ${open ? 'so far' : 'left'}. ${unrecordedReason ? `${unrecordedReason} ` : ''}Click to return to the session.`}
      onClick={() => setMinimized(false)}
      className={cx(
        'mx-1.5 flex h-6 shrink-0 items-center gap-1.5 rounded-pill border px-2.5 text-label font-medium focus-ring',
        kind === 'break'
          ? 'border-border-strong bg-fill-2 text-soft-foreground'
          : 'border-active-edge bg-active-fill text-primary-strong',
      )}
    >
      {session.pausedAt && <Pause aria-label="Paused" className="size-3 fill-current" />}
      <span className="font-display tabular-nums">{clock}</span>
      <span className="max-md:sr-only">{label}</span>
    </button>
  )
}
