import { useAuth } from '@/lib/server/auth'
import { lazyLayer } from '@/lib/lazyPage'
import { useRefused } from '@/workspace/records/sending/refused'

const RefusedCard = lazyLayer(async () => (await import('./RefusedCard')).RefusedCard)

/** Shows refused changes until the user retries or discards them, so that no typed text is lost. */
export function RefusedChanges() {
  const refused = useRefused()
  const { status } = useAuth()
  return (
    <div aria-live="polite" className="shrink-0 pointer-coarse:in-data-keyboard:hidden">
      <RefusedCard open={refused.length > 0 && status === 'signed-in'} />
    </div>
  )
}
