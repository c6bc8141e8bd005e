import { useLayoutEffect, type ComponentType } from 'react'
import { useMe } from '@/lib/server/account'
import { lazyLayer } from '@/lib/lazyPage'
import { useFocusSession } from '../runningSession'

const SessionOverlay = lazyLayer(async () => (await import('./SessionOverlay')).SessionOverlay)

interface SessionHostProps {
  /**
   * The tab bar of the window, which calls `onChosen` when the user picks a tab. It is passed in because features
   * cannot import it from `app`.
   */
  Tabs: ComponentType<{ onChosen: () => void }>
}

/** Shows the running session, whatever page is open. */
export function SessionHost(props: SessionHostProps) {
  const { session, minimized, endForeignSession } = useFocusSession()
  const { data: me, isPending } = useMe()
  const account = me?.id
  useLayoutEffect(() => {
    if (account) endForeignSession(account)
  }, [account, endForeignSession])
  // Until it is known who has signed in, the session may belong to another account.
  return session && !isPending && <SessionOverlay {...props} open={!minimized} />
}
