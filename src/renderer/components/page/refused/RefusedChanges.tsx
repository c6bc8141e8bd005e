import { useAuth } from '@/lib/server/auth'
import { lazyLayer } from '@/lib/lazyPage'
import { useNoRoom } from '@/workspace/records/sending/noRoom'
import { useRefused } from '@/workspace/records/sending/refused'

const RefusedCard = lazyLayer(async () => (await import('./RefusedCard')).RefusedCard)
const NoRoomCard = lazyLayer(async () => (await import('./NoRoomCard')).NoRoomCard)

/** Shows refused changes until the user retries or discards them, so that no typed text is lost. */
export function RefusedChanges() {
  const refused = useRefused()
  const hasNoRoom = useNoRoom()
  const isSignedIn = useAuth().status === 'signed-in'
  return (
    <div aria-live="polite" className="shrink-0 pointer-coarse:in-data-keyboard:hidden">
      <NoRoomCard open={hasNoRoom && isSignedIn} />
      <RefusedCard open={refused.length > 0 && isSignedIn} />
    </div>
  )
}
