import { useAuth } from '@/lib/auth'
import { lazyLayer } from '@/lib/lazyPage'
import { useAppStatus } from '@/lib/serverStatus'
import { useRefused } from '@/workspace/records/refused'

const RefusedDialog = lazyLayer(async () => (await import('./RefusedDialog')).RefusedDialog)

/** Says which changes were taken back, and offers to send them again before what was typed is gone. */
export function RefusedChanges() {
  const refused = useRefused()
  const { status } = useAuth()
  const down = useAppStatus() !== null
  return <RefusedDialog open={refused.length > 0 && status === 'signed-in' && !down} />
}
