import { useQueryClient } from '@tanstack/react-query'
import { CloudOff, FileWarning, RefreshCw, Wrench } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { Button } from '@/components/ui/Button'
import { fetchFromServer } from '@/lib/server/api'
import { useAuth } from '@/lib/server/auth'
import { lazyLayer } from '@/lib/lazyPage'
import { markAvailable, noteStatus, useAppStatus } from '@/lib/server/serverStatus'

const WindowAlert = lazyLayer(async () => (await import('@/components/ui/window/WindowAlert')).WindowAlert)

/** How often to check whether the server is back. */
export const POLL_MS = 30_000

/** Checks whether the server is back. If it is still down, its latest message is shown. */
async function serverIsBack(): Promise<boolean> {
  const response = await fetchFromServer('/api/status/').catch(() => null)
  if (!response || response.ok) return response !== null
  noteStatus(response.status, await response.json().catch(() => null))
  return false
}

const DOWN = {
  icon: CloudOff,
  title: 'Nuvra can’t reach its server',
  text: 'Something went wrong on our side. Your data is safe. We are on it, and this page will check again by itself.',
}
const MAINTENANCE = {
  icon: Wrench,
  title: 'Nuvra is taking a short break',
  text: 'We are making a few improvements. Your data is safe. Please try again in a few minutes.',
}

/** The text comes from the host. */
const DATA_FAULT = { icon: FileWarning, title: 'Nuvra can’t open your data', text: '' }

/** Covers the window while the server is down or cannot open its data. */
export function UnavailableScreen() {
  const serverStatus = useAppStatus()
  const { status, recheck } = useAuth()
  const queries = useQueryClient()
  const [checking, setChecking] = useState(false)

  const dataFault = serverStatus !== null && !serverStatus.maintenance && serverStatus.message !== null

  const check = async () => {
    setChecking(true)
    if (dataFault) {
      // The host tries to open the data again each time it serves the window's document.
      location.reload()
      return
    }
    if (await serverIsBack()) {
      // If a session has been stored in the meantime, it is restored first. The sign-in screen would appear for a
      // moment otherwise.
      if (status === 'signed-out') await recheck()
      markAvailable()
      void queries.invalidateQueries()
    }
    setChecking(false)
  }
  const poll = useEffectEvent(() => void check())

  useEffect(() => {
    // The data is only opened when the user asks for it: the user may be replacing it with a backup right now.
    if (!serverStatus || dataFault) return
    const timer = setInterval(() => poll(), POLL_MS)
    return () => clearInterval(timer)
  }, [serverStatus, dataFault, status])

  if (!serverStatus) return null
  const { icon, title, text } = serverStatus.maintenance ? MAINTENANCE : dataFault ? DATA_FAULT : DOWN
  return (
    <WindowAlert open icon={icon} title={title} text={serverStatus.message ?? text}>
      <Button disabled={checking} onClick={() => void check()}>
        <RefreshCw className={checking ? 'animate-spin' : undefined} />
        {checking ? 'Checking…' : 'Try again'}
      </Button>
    </WindowAlert>
  )
}
