import { expect, test, vi } from 'vitest'
import { createBridge, type BridgeLink } from './createBridge.ts'

function setUp(window = true) {
  const listeners = new Map<string, Set<(payload: unknown) => void>>()
  const request = vi.fn<BridgeLink['request']>(() => Promise.resolve(true))
  const subscribe: BridgeLink['subscribe'] = (event, handler) => {
    listeners.set(event, (listeners.get(event) ?? new Set()).add(handler))
    return () => void listeners.get(event)?.delete(handler)
  }
  const emit = (event: string, payload?: unknown) =>
    listeners.get(event)?.forEach((handler) => handler(payload))
  return { nuvra: createBridge({ request, subscribe }, { platform: 'linux', window }), request, emit }
}

test('has the group `window` only in a shell with a window', () => {
  const groups = ['auth', 'media', 'platform', 'reminders', 'system']
  expect(Object.keys(setUp(false).nuvra).sort()).toEqual(groups)
  expect(Object.keys(setUp().nuvra).sort()).toEqual([...groups, 'window'])
})

test('signing out without a token sends null in its place', async () => {
  const { nuvra, request } = setUp()
  await nuvra.auth.signOut()
  await nuvra.auth.signOut('r1')
  expect(request.mock.calls).toEqual([
    ['auth:sign-out', [null]],
    ['auth:sign-out', ['r1']],
  ])
})

test('every listener gets each event until it unsubscribes, with the payload as its only argument', () => {
  const { nuvra, emit } = setUp()
  const [first, second] = [vi.fn(), vi.fn()]
  const remove = nuvra.reminders.onFired(first)
  nuvra.reminders.onFired(second)
  emit('reminders:fired')
  remove()
  emit('reminders:fired', [{ key: 'a', at: 1 }])
  expect(first.mock.calls).toEqual([[[]]])
  expect(second.mock.calls).toEqual([[[]], [[{ key: 'a', at: 1 }]]])
})

test('builds audio addresses without asking the host', () => {
  const { nuvra, request } = setUp()
  expect([nuvra.media.url('mloyw3v281'), nuvra.media.url('a b/c')]).toEqual([
    'nuvra-audio://mloyw3v281',
    'nuvra-audio://a%20b%2Fc',
  ])
  expect(request).not.toHaveBeenCalled()
})
