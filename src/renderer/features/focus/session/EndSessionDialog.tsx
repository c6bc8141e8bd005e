/*
 * Asks before the running session is ended, and says what will become of its time. The text rests
 * on creditOf and isWorthRecording, which also decide when the session is really ended, and the
 * tick keeps its minutes current while the dialog is open.
 */
import { ConfirmDialog } from '@/components/ui/layers/Dialog'
import { formatMinutes, isStopwatch, type FocusSession } from '../model'
import { creditOf, isWorthRecording } from '../phases'
import { useFocusSession, useFocusTick } from '../runningSession'
import { useUnrecordedReason } from './useUnrecordedReason'

function consequences(session: FocusSession, unrecordedReason: string | null, at: number): string {
  const credit = creditOf(session, at)
  if (!isWorthRecording(credit)) {
    return 'Nothing will be recorded — this session has not yet run for a full minute.'
  }
  const focus = `${formatMinutes(credit.focusMinutesLogged)} of focus will be`
  // With a reason, the minutes are mentioned only if a linked task still receives them.
  if (unrecordedReason)
    return session.taskId ? `${unrecordedReason} ${focus} added to the linked task.` : unrecordedReason
  const task = session.taskId ? ' and added to the linked task' : ''
  // A stopwatch has no remaining phases that could be dropped.
  const rest = isStopwatch(session.plan) ? '' : ' The rest of the plan is dropped.'
  return `${focus} recorded${task}.${rest}`
}

interface EndSessionDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  session: FocusSession
}

export function EndSessionDialog({ session, ...props }: EndSessionDialogProps) {
  const { end } = useFocusSession()
  return (
    <ConfirmDialog
      {...props}
      title="End this session?"
      description={consequences(session, useUnrecordedReason(), useFocusTick())}
      confirmLabel="End session"
      onConfirm={end}
      className="dark"
    />
  )
}
