import { useEffect, useEffectEvent } from 'react'
import { LIMITS } from '../../../shared/limits.ts'
import { logTime } from '@/features/tasks/data'
import { useMe } from '@/lib/server/account'
import { ApiError, errorMessage } from '@/lib/server/api'
import { isRefusal } from '@/workspace/records/sending/errors'
import { isClosing } from '@/workspace/records/sending/outbox'
import { addRefused } from '@/workspace/records/sending/refused'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { sessions } from './data'
import {
  removeFinished,
  finishedSessions,
  requestSending,
  storeFinished,
  onSendingRequested,
  type Finished,
} from './finishedSessions'

const RETRY_MS = 30_000

/** The ids of the sessions that are being sent, or about which the user has yet to decide. */
const busyIds = new Set<string>()

/** Asks the user about a session that the server has refused. It stays on this device until the user has decided. */
function askAbout({ id, title }: Finished['session'], error: unknown) {
  addRefused({
    reason: errorMessage(error),
    retry() {
      busyIds.delete(id)
      requestSending()
    },
    removeFromScreen() {
      busyIds.delete(id)
      if (!isClosing()) removeFinished(id)
    },
    entry: {
      id: `session ${id}`,
      list: '[]',
      serialize: () => null,
      summary: () => ({ name: title ? `The focus session “${title}”` : 'A focus session', text: '' }),
    },
  })
}

/**
 * Sends finished sessions to the server, and adds their time to their tasks: when a session ends, after a sign-in, at
 * the start, and when the window gets the focus or the network is back. While the server does not respond, they are
 * sent again every 30 seconds. Each session has its own idempotency key, so it counts only once.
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
    if (busyIds.has(id)) return
    busyIds.add(id)
    try {
      if (!finished.stored) await store(finished)
      storeFinished({ ...finished, stored: true })
      // A session may have logged only a break.
      if (taskId && taskPageId && minutes > 0) {
        await logTime.mutateAsync({ pageId: taskPageId, taskId, minutes, key: id })
      }
      removeFinished(id)
    } catch (error) {
      if (isRefusal(error)) {
        askAbout(finished.session, error)
        return
      }
      setTimeout(requestSending, RETRY_MS)
    }
    busyIds.delete(id)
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
