import { useQueryClient } from '@tanstack/react-query'
import { CloudOff, FileWarning, RefreshCw, Wrench } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { Button } from '@/components/ui/Button'
import { fetchFromServer } from '@/lib/server/api'
import { useAuth } from '@/lib/server/auth'
import { lazyLayer } from '@/lib/lazyPage'
import { markAvailable, noteStatus, useAppStatus } from '@/lib/server/serverStatus'

const WindowAlert = lazyLayer(async () => (await import('@/components/ui/window/WindowAlert')).WindowAlert)

/** How often the server is asked whether it is back. */
export const POLL_MS = 30_000

/** Whether the server answers again. */
async function serverIsBack(): Promise<boolean> {
  const reply = await fetchFromServer('/api/status/').catch(() => null)
  if (!reply || reply.ok) return reply !== null
  noteStatus(reply.status, await reply.json().catch(() => null))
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

/** Its text is the host's. */
const DATA_FAULT = { icon: FileWarning, title: 'Nuvra can’t open your data', text: '' }

/** Covers everything while the server says that it is down. */
export function UnavailableScreen() {
  const record = useAppStatus()
  const { status, recheck } = useAuth()
  const queries = useQueryClient()
  const [checking, setChecking] = useState(false)

  const dataFault = record !== null && !record.maintenance && record.message !== null

  const check = async () => {
    setChecking(true)
    if (dataFault) {
      // The host opens the data anew for every page that it gives out.
      location.reload()
      return
    }
    if (await serverIsBack()) {
      // A session stored in the meantime takes effect before the sign-in screen could show.
      if (status === 'signed-out') await recheck()
      markAvailable()
      void queries.invalidateQueries()
    }
    setChecking(false)
  }
  const poll = useEffectEvent(() => void check())

  useEffect(() => {
    // Data is opened only when its owner says so, who may be in the middle of putting a backup in its place.
    if (!record || dataFault) return
    const timer = setInterval(() => poll(), POLL_MS)
    return () => clearInterval(timer)
  }, [record, dataFault, status])

  if (!record) return null
  const { icon, title, text } = record.maintenance ? MAINTENANCE : dataFault ? DATA_FAULT : DOWN
  return (
    <WindowAlert open icon={icon} title={title} text={record.message ?? text}>
      <Button disabled={checking} onClick={() => void check()}>
        <RefreshCw className={checking ? 'animate-spin' : undefined} />
        {checking ? 'Checking…' : 'Try again'}
      </Button>
    </WindowAlert>
  )
}
