import { useAuth } from '@/lib/server/auth'
import { lazyLayer } from '@/lib/lazyPage'
import { useRefused } from '@/workspace/records/sending/refused'

const RefusedCard = lazyLayer(async () => (await import('./RefusedCard')).RefusedCard)

/** Says which changes were taken back, and offers to send them again before what was typed is gone. */
export function RefusedChanges() {
  const refused = useRefused()
  const { status } = useAuth()
  return (
    // As high as the page and without a width: the corner of the page, wherever that begins.
    <div className="relative">
      <RefusedCard open={refused.length > 0 && status === 'signed-in'} />
    </div>
  )
}
