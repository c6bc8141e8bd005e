import { TriangleAlert } from 'lucide-react'
import { useLayoutEffect, type ComponentType } from 'react'
import { Button } from '@/components/ui/Button'
import { ErrorBoundary } from '@/lib/ErrorBoundary'
import { useMe } from '@/lib/server/account'
import { lazyLayer } from '@/lib/lazyPage'
import { useFocusSession } from '../runningSession'

const WindowAlert = lazyLayer(async () => (await import('@/components/ui/window/WindowAlert')).WindowAlert)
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
  const { session, minimized, setMinimized, endForeignSession } = useFocusSession()
  const { data: me, isPending } = useMe()
  const account = me?.id
  useLayoutEffect(() => {
    if (account) endForeignSession(account)
  }, [account, endForeignSession])
  // Until it is known who has signed in, the session may belong to another account.
  if (!session || isPending) return null
  return (
    <ErrorBoundary
      resetKey={String(minimized)}
      fallback={(retry) =>
        !minimized && (
          <WindowAlert
            open
            icon={TriangleAlert}
            title="The focus session can’t be shown"
            text="An error got in the way. The session is still running."
          >
            <div className="flex flex-wrap justify-center gap-2.5">
              <Button onClick={retry}>Try again</Button>
              <Button variant="secondary" onClick={() => setMinimized(true)}>
                Back to the page
              </Button>
            </div>
          </WindowAlert>
        )
      }
    >
      <SessionOverlay {...props} open={!minimized} />
    </ErrorBoundary>
  )
}
