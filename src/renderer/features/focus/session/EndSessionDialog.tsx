import { ConfirmDialog } from '@/components/ui/layers/Dialog'
import { formatMinutes, isStopwatch, type FocusSession } from '../model'
import { creditOf, isWorthKeeping } from '../phases'
import { useFocusSession, useFocusTick } from '../runningSession'
import { useUnrecorded } from './useUnrecorded'

function consequences(session: FocusSession, unrecorded: string | null, at: number): string {
  const credit = creditOf(session, at)
  if (!isWorthKeeping(credit)) {
    return 'Nothing will be recorded — this session has not yet run for a full minute.'
  }
  const focus = `${formatMinutes(credit.focusMinutesLogged)} of focus will be`
  if (unrecorded) return session.taskId ? `${unrecorded} ${focus} added to the linked task.` : unrecorded
  const task = session.taskId ? ' and added to the linked task' : ''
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
      description={consequences(session, useUnrecorded(), useFocusTick())}
      confirmLabel="End session"
      onConfirm={end}
      className="dark"
    />
  )
}
