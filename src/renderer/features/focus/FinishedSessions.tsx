import { useEffect, useEffectEvent } from 'react'
import { LIMITS } from '../../../shared/limits.ts'
import { logTime } from '@/features/tasks/data'
import { useMe } from '@/lib/server/account'
import { ApiError } from '@/lib/server/api'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { sessions } from './data'
import { dropFinished, finishedSessions, keepFinished, onFinished, type Finished } from './finished'

/** Being sent at this moment. */
const underway = new Set<string>()

/**
 * Brings sessions that are over to the server, and their time to their tasks: whenever one ends, after a sign-in, at
 * the start and when the network or the user is back. What fails is kept for the next of these occasions. Each is sent
 * under a key of its own, so that it counts once however often it is sent.
 */
export function FinishedSessions() {
  const { resolvePage } = useSpaces()
  const account = useMe().data?.id

  async function store({ pageId, session }: Finished) {
    // Its field has said that a longer one is not saved, and the hours must not be lost for it.
    const row = { ...session, title: session.title.slice(0, LIMITS.line) }
    try {
      await sessions.createOn.mutateAsync({ pageId, row, key: session.id })
    } catch (error) {
      // The server had it, and somebody has deleted it since, or its page is gone.
      const gone = resolvePage(pageId) ? [410] : [404, 410]
      if (!(error instanceof ApiError && gone.includes(error.status))) throw error
    }
  }

  async function send(finished: Finished) {
    const { id, taskId, taskPageId, focusMinutesLogged: minutes } = finished.session
    if (underway.has(id)) return
    underway.add(id)
    try {
      if (!finished.stored) await store(finished)
      keepFinished({ ...finished, stored: true })
      // A stopwatch may have run for a break alone.
      if (taskId && taskPageId && minutes > 0) {
        await logTime.mutateAsync({ pageId: taskPageId, taskId, minutes, key: id })
      }
      dropFinished(id)
    } catch {
      // It is kept.
    }
    underway.delete(id)
  }

  const sendAll = useEffectEvent(() => {
    for (const finished of finishedSessions()) {
      // Another account's wait for that account.
      const own = finished.account ? finished.account === account : resolvePage(finished.pageId)
      if (own) void send(finished)
    }
  })
  useEffect(() => {
    sendAll()
    return onFinished(() => sendAll())
  }, [account])
  return null
}
