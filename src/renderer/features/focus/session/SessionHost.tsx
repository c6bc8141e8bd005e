import type { ComponentType } from 'react'
import { lazyLayer } from '@/lib/lazyPage'
import { useFocusSession } from '../runningSession'

const SessionOverlay = lazyLayer(async () => (await import('./SessionOverlay')).SessionOverlay)

interface SessionHostProps {
  /** The window's own tabs, which say when one was chosen. */
  Tabs: ComponentType<{ onChosen: () => void }>
}

/** Shows the running session, whatever page is open. */
export function SessionHost(props: SessionHostProps) {
  const { session, minimized } = useFocusSession()
  return session && <SessionOverlay {...props} open={!minimized} />
}
