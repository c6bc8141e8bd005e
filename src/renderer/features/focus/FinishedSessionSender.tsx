import { useEffect, useEffectEvent } from 'react'
import { LIMITS } from '../../../shared/limits.ts'
import { logTime } from '@/features/tasks/data'
import { useMe } from '@/lib/server/account'
import { ApiError } from '@/lib/server/api'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { sessions } from './data'
import {
  removeFinished,
  finishedSessions,
  storeFinished,
  onSendingRequested,
  type Finished,
} from './finished'

/** The ids of the sessions that are being sent. */
const sendingIds = new Set<string>()

/**
 * Sends finished sessions to the server, and adds their time to their tasks: when a session ends, after a sign-in, at
 * the start, and when the window gets the focus or the network is back. What fails is sent again on the next of these
 * occasions. Each session has its own idempotency key, so it counts only once.
 */
export function FinishedSessionSender() {
  const { resolvePage } = useSpaces()
  const account = useMe().data?.id

  async function store({ pageId, session }: Finished) {
    // The server would refuse a session whose title is too long, and its logged time would be lost.
    const row = { ...session, title: session.title.slice(0, LIMITS.line) }
    try {
      await sessions.createOn.mutateAsync({ pageId, row, key: session.id })
    } catch (error) {
      // The session had been stored already but was deleted since, or its page was deleted.
      const deletedStatuses = resolvePage(pageId) ? [410] : [404, 410]
      if (!(error instanceof ApiError && deletedStatuses.includes(error.status))) throw error
    }
  }

  async function send(finished: Finished) {
    const { id, taskId, taskPageId, focusMinutesLogged: minutes } = finished.session
    if (sendingIds.has(id)) return
    sendingIds.add(id)
    try {
      if (!finished.stored) await store(finished)
      storeFinished({ ...finished, stored: true })
      // A session may have logged only a break.
      if (taskId && taskPageId && minutes > 0) {
        await logTime.mutateAsync({ pageId: taskPageId, taskId, minutes, key: id })
      }
      removeFinished(id)
    } catch {
      // The session stays on this device, and is sent again later.
    }
    sendingIds.delete(id)
  }

  const sendAll = useEffectEvent(() => {
    for (const finished of finishedSessions()) {
      // The sessions of other accounts wait until those sign in.
      const own = finished.account ? finished.account === account : resolvePage(finished.pageId)
      if (own) void send(finished)
    }
  })
  useEffect(() => {
    sendAll()
    return onSendingRequested(() => sendAll())
  }, [account])
  return null
}
