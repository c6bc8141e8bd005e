import { ConfirmDialog } from '@/components/ui/dialog'
import { errorMessage } from '@/lib/api'
import { useAuth } from '@/lib/auth'
import { useAppStatus } from '@/lib/serverStatus'
import { dropRefused, retryRefused, useRefused } from '@/workspace/records/refused'

/** Says which changes were taken back, and offers to send them again before what was typed is gone. */
export function RefusedChanges() {
  const refused = useRefused()
  const { status } = useAuth()
  const down = useAppStatus() !== null
  const count = refused.length
  return (
    <ConfirmDialog
      open={count > 0 && status === 'signed-in' && !down}
      onOpenChange={dropRefused}
      title={count > 1 ? `${count} changes could not be saved` : 'Your change could not be saved'}
      description={errorMessage(refused.at(-1)?.reason, 'Could not reach the server. Check your connection.')}
      confirmLabel="Try again"
      destructive={false}
      onConfirm={retryRefused}
    />
  )
}
