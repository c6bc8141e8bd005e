/*
 * Tests the queue of large responses without a server. `request` hands `waitForTurn` a bare event
 * emitter as the raw response and notes in `begun` when its turn comes. Time is faked, so the
 * limit of a turn passes without real waiting.
 */
import { EventEmitter } from 'node:events'
import type { FastifyReply, FastifyRequest } from 'fastify'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTurns } from './turns.ts'

const MB = 2 ** 20

let waitForTurn: ReturnType<typeof createTurns>
/** The responses whose turn has come, in order. */
let begun: string[]

beforeEach(() => {
  vi.useFakeTimers()
  waitForTurn = createTurns()
  begun = []
})
afterEach(() => void vi.useRealTimers())

/** Requests a response. Returns a function that ends it. */
async function request(name: string, accountId: string, size: number) {
  const raw = Object.assign(new EventEmitter(), { closed: false })
  void waitForTurn({ accountId } as FastifyRequest, { raw } as unknown as FastifyReply, () => size).then(
    () => begun.push(name),
    () => undefined,
  )
  // Lets pending promise callbacks run, so that `begun` is up to date when a test reads it.
  await vi.advanceTimersByTimeAsync(0)
  return async () => {
    // A response still waiting has no `close` listener yet, so only this flag shows that its
    // client has gone.
    raw.closed = true
    raw.emit('close')
    await vi.advanceTimersByTimeAsync(0)
  }
}

test('large responses of one account wait for each other, small ones and other accounts do not', async () => {
  const end = await request('first', 'ada', 5 * MB)
  const leave = await request('second', 'ada', 5 * MB)
  await request('third', 'ada', 5 * MB)
  await request('small', 'ada', 1000)
  await request('other', 'bo', 5 * MB)
  expect(begun).toEqual(['first', 'small', 'other'])
  // The client does not wait for the second response any more, so it is never built.
  await leave()
  expect(begun).toEqual(['first', 'small', 'other'])
  await end()
  expect(begun).toEqual(['first', 'small', 'other', 'third'])
})

test('a client that stops reading does not keep other requests waiting for good', async () => {
  await request('first', 'ada', 5 * MB)
  await request('second', 'ada', 5 * MB)
  // One second short of the 10,000 ms limit: the first turn, never closed, still blocks the
  // second.
  await vi.advanceTimersByTimeAsync(9_000)
  expect(begun).toEqual(['first'])
  await vi.advanceTimersByTimeAsync(1000)
  expect(begun).toEqual(['first', 'second'])
})
