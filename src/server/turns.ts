import type { FastifyReply, FastifyRequest } from 'fastify'
import { refusal } from './errors.ts'

/** In bytes. Smaller responses never wait. */
const LARGE = 2 ** 20
/** How long a response can keep the next one waiting, in milliseconds: its client may have stopped reading. */
const MAX_TURN = 10_000

/** Resolves when the response has been sent, its client has gone, or its time is over. */
function endOfTurn({ raw }: FastifyReply) {
  return new Promise<void>((resolve) => {
    if (raw.closed) {
      resolve()
      return
    }
    const timer = setTimeout(resolve, MAX_TURN).unref()
    raw.once('close', () => {
      clearTimeout(timer)
      resolve()
    })
  })
}

export type WaitForTurn = ReturnType<typeof createTurns>

/**
 * Returns a function to call before a response is built that may be large. Large responses of one account are built and
 * sent one after the other, since all of them together might not fit into the memory. `sizeOf` returns the approximate
 * size in bytes. It is only called if another response is being sent. Rejects if the client has gone while it waited,
 * so that no response is built for it.
 */
export function createTurns() {
  /** The last turn of each account. */
  const turns = new Map<string, Promise<void>>()

  return async ({ accountId }: FastifyRequest, reply: FastifyReply, sizeOf: () => number): Promise<void> => {
    const previous = turns.get(accountId)
    if (previous && sizeOf() < LARGE) return
    const turn = (previous ?? Promise.resolve()).then(() => endOfTurn(reply))
    turns.set(accountId, turn)
    void turn.then(() => {
      if (turns.get(accountId) === turn) turns.delete(accountId)
    })
    await previous
    if (reply.raw.closed) throw refusal(499, 'The client has closed the connection.')
  }
}
