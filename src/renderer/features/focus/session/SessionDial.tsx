/*
 * Shows the current phase as a ring with a clock, above the buttons that control the session.
 * Nothing is counted here: on each tick the component renders again, and phaseAt derives the phase
 * and its times from the session. Whether the phase has an end decides the direction of the clock,
 * which button stands on the right, and whether a restart can ask for confirmation. The clock mode
 * belongs to the parent, which is told the next mode on a click.
 */
import { Coffee, EyeOff, Pause, Play, RotateCcw, SkipForward } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { ConfirmDialog } from '@/components/ui/layers/Dialog'
import { ProgressRing } from '@/components/ui/ProgressRing'
import { cx } from '@/lib/cx'
import { useMediaQuery } from '@/lib/useMediaQuery'
import { formatClock, formatMinutes, isStopwatch, type FocusSession } from '../model'
import { phaseAt, phasesOf } from '../phases'
import { useFocusSession, useFocusTick } from '../runningSession'

export type ClockMode = 'full' | 'minutes' | 'hidden'

/**
 * A click leads from full to minutes, then to hidden, and back to full. The hint describes what
 * the click will do, not the current state.
 */
const CLOCK_MODES: Readonly<Record<ClockMode, { next: ClockMode; hint: string }>> = {
  full: { next: 'minutes', hint: 'Hide the seconds' },
  minutes: { next: 'hidden', hint: 'Hide the clock' },
  hidden: { next: 'full', hint: 'Show the clock' },
}

interface SessionDialProps {
  session: FocusSession
  clockMode: ClockMode
  onClockMode: (mode: ClockMode) => void
}

/** The size of the ring in px, and the font size of its clock without and with hours. */
const SIZES = {
  full: { ring: 300, clock: 'text-session', longClock: 'text-[62px]' },
  low: { ring: 220, clock: 'text-[58px]', longClock: 'text-[44px]' },
  /** For phones in landscape. */
  lowest: { ring: 140, clock: 'text-[36px]', longClock: 'text-[28px]' },
}

/** The clock of the session, and its controls. */
export function SessionDial({ session, clockMode, onClockMode }: SessionDialProps) {
  const { running, pause, resume, skip, restart, takeBreak } = useFocusSession()
  const [confirmingRestart, setConfirmingRestart] = useState(false)
  // The limit lies just under 720, so that a height of exactly 720 px still gets the full size.
  const low = useMediaQuery('(max-height: 719.98px)')
  const lowest = useMediaQuery('(max-height: 479.98px)')
  // The lowest size has to be tested first, because a low window matches both queries: at 400 px
  // the ring is 140 px wide, at 600 px it is 220.
  const { ring, clock, longClock } = SIZES[lowest ? 'lowest' : low ? 'low' : 'full']
  const { plan, breaks } = session
  const phase = phaseAt(session, useFocusTick())
  const { kind, label, ink, cycle, cycles, fraction } = phase
  // A phase without an end counts up.
  const open = phase.remainingMs === Infinity
  // An open phase shows the time that has passed, since its remaining time is infinite and could
  // not be formatted.
  const ms = open ? phase.intoMs : phase.remainingMs
  // These are whole minutes, rounded down, for the font size and the restart. The minutes mode of
  // the clock rounds up instead: with 25:30 left this is 25 but the clock shows 26, and it shows 1
  // during the last minute of a countdown.
  const minutes = Math.floor(ms / 60_000)
  const hours = minutes >= 60
  // This changes only the label of the skip button. The session is ended by skip itself, once no
  // phase is left.
  const last = phase.index >= phasesOf(plan, breaks).length - 1
  const { next, hint } = CLOCK_MODES[clockMode]
  // A stopwatch has no total to show, so its second cycle is headed "Stretch 2", where a plan of
  // four cycles has "Cycle 2 of 4".
  const heading = isStopwatch(plan)
    ? cycle === 1
      ? 'Stopwatch'
      : `Stretch ${cycle}`
    : `Cycle ${cycle} of ${cycles}`

  // Restarting asks first only in an open phase that has run for at least a whole minute: at 59
  // seconds it restarts at once, at 60 it asks. A countdown restarts without a question. A break
  // can be taken only if the plan has a break length, and otherwise the tooltip gives the reason.
  return (
    <section
      aria-label="Clock"
      className={cx(
        'm-auto flex w-104.5 max-w-full flex-col items-center rounded-[32px] border border-white/8 px-4 shadow-dialog glass-session',
        low ? 'py-4' : 'pt-6.5 pb-7',
      )}
    >
      <p className="text-label font-medium tracking-wider text-soft-foreground uppercase">{heading}</p>
      <p className="mt-0.5 font-display text-dialog" style={{ color: ink }}>
        {label}
      </p>
      <div className={cx('relative grid place-items-center', low ? 'my-3' : 'mt-3.5 mb-5.5')}>
        <ProgressRing
          fraction={fraction}
          size={ring}
          thickness={7}
          ink={ink}
          track="rgb(255 255 255 / 0.1)"
          animate={false}
          label={`${label}, ${formatClock(ms)} ${open ? 'so far' : 'remaining'}`}
        />
        <button
          type="button"
          title={hint}
          aria-label={hint}
          onClick={() => onClockMode(next)}
          className={cx(
            'absolute rounded-dialog px-3 py-2 font-display tabular-nums focus-ring transition-colors',
            !running && 'text-muted-foreground',
            hours ? longClock : clock,
          )}
        >
          {clockMode === 'hidden' ? (
            <EyeOff className="size-8" />
          ) : clockMode === 'minutes' ? (
            Math.ceil(ms / 60_000)
          ) : (
            formatClock(ms)
          )}
        </button>
      </div>
      <div className="flex items-center gap-3.5">
        <RoundButton
          label={`Restart this ${label.toLowerCase()} phase`}
          onClick={() => (open && minutes > 0 ? setConfirmingRestart(true) : restart())}
        >
          <RotateCcw className="size-4.5" />
        </RoundButton>
        <button
          type="button"
          onClick={running ? pause : resume}
          className="flex h-12 min-w-29 items-center justify-center gap-2.5 rounded-pill bg-white px-6 text-card text-black focus-ring transition-colors hover:bg-white/90"
        >
          {running ? <Pause className="size-4.5 fill-current" /> : <Play className="size-4.5 fill-current" />}
          {running ? 'Pause' : 'Continue'}
        </button>
        {open ? (
          <RoundButton
            label="Take a break"
            title={
              plan.breakMinutes > 0
                ? `Take a ${plan.breakMinutes}-minute break now`
                : 'This session was started with no break length'
            }
            disabled={plan.breakMinutes === 0}
            onClick={takeBreak}
          >
            <Coffee className="size-4.5" />
          </RoundButton>
        ) : (
          <RoundButton
            label={last ? 'Finish session' : kind === 'break' ? 'Skip break' : 'Skip to break'}
            onClick={skip}
          >
            <SkipForward className="size-4.5" />
          </RoundButton>
        )}
      </div>
      <ConfirmDialog
        open={confirmingRestart}
        onOpenChange={setConfirmingRestart}
        title="Restart this focus phase?"
        description={`Its clock goes back to zero, and ${formatMinutes(minutes)} of focus will not be recorded.`}
        confirmLabel="Restart"
        onConfirm={restart}
        className="dark"
      />
    </section>
  )
}

interface RoundButtonProps {
  label: string
  title?: string
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

function RoundButton({ label, title = label, disabled = false, onClick, children }: RoundButtonProps) {
  // A button with aria-disabled still receives clicks, unlike one with the disabled attribute, so
  // the handler has to be left out as well.
  return (
    <button
      type="button"
      aria-label={label}
      title={title}
      // It can still be focused, since its tooltip says why it is disabled.
      aria-disabled={disabled || undefined}
      onClick={disabled ? undefined : onClick}
      className="grid size-11 place-items-center rounded-pill bg-white/9 focus-ring transition-colors hover:bg-white/16 aria-disabled:opacity-50 aria-disabled:hover:bg-white/9"
    >
      {children}
    </button>
  )
}
