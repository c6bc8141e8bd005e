/*
 * Tests how settings changed here are merged with those that arrive with the tree, and when they
 * are sent. No request is answered by itself: `deferred` queues it in `responses`, and `answer`
 * releases the oldest one and lets its effects settle, so each test decides the order of reads and
 * writes. A second start is played by resetting the modules and importing them again, after which
 * `connect` has to be called with the new instances.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { aPage, aSpace } from '../../../../test/renderer/render'
import { settle } from '../../../../test/renderer/heldServer'
import { pageSettingsKey, readStoredSettings, writeStoredSettings } from '@/lib/settings/pageSettings'
import { setPageSettingsSink } from '@/lib/settings/pageSettingsSync'
import type { Space } from '../types'
import { workspace } from './api'
import { readTree } from './readTree'

interface Settings {
  view: string
  size: number
  widths: Record<string, number>
  tags: { id: string }[]
  plan: { items: string[] } | null
}
const KEY = pageSettingsKey('tasks', '1')
const load = (stored: unknown): Settings => ({
  ...{ view: 'table', size: 1, widths: {}, tags: [], plan: null },
  ...(stored as Partial<Settings> | undefined),
})
const now = () => readStoredSettings(KEY, load)
const write = (patch: Partial<Settings>) => writeStoredSettings(KEY, { ...now(), ...patch })

/** The settings on the server, and the responses that it has yet to send. */
let server: Partial<Settings>
let responses: (() => void)[]
const deferred = <Result>(result: () => Result) =>
  new Promise<Result>((resolve) => responses.push(() => resolve(result())))
const answer = async () => {
  responses.shift()?.()
  await settle()
}

function connect(api: typeof workspace, setSink: typeof setPageSettingsSink) {
  vi.spyOn(api, 'listSpaces').mockImplementation(() => {
    // The tree is built when it is requested, not when the answer is released. A write that is
    // answered in between is therefore missing from it, which the second test relies on.
    const tree: Space[] = [aSpace('s', 'Home', [aPage('1', 'tasks', { settings: { tasks: server } })])]
    return deferred(() => tree)
  })
  // `server` changes only when the response is released, and then the whole record is replaced.
  setSink((_page, { tasks }) => deferred(() => (server = tasks as Settings)))
}

// Vitest runs the returned function after each test, so no sink is left for the next one.
beforeEach(() => {
  server = {}
  responses = []
  connect(workspace, setPageSettingsSink)
  return () => setPageSettingsSink(null)
})

it('holds a change back until newer settings have been read, and keeps both', async () => {
  void readTree()
  await answer()
  expect(now().view).toBe('table')

  server = { view: 'board', widths: { name: 300 }, tags: [{ id: 'home' }], plan: { items: ['Emma'] } }
  void readTree()
  write({ size: 2 })
  write({ widths: { due: 90 }, tags: [{ id: 'work' }], plan: { items: ['Persuasion'] } })
  // The one response is that of the read: neither write has reached the sink yet.
  expect(responses).toHaveLength(1)
  await answer()
  // `view` changed only on the server and `size` only here, so both changes stay. The map and the
  // lists were changed on both sides and keep the entries of both.
  const both = {
    view: 'board',
    size: 2,
    widths: { name: 300, due: 90 },
    tags: [{ id: 'home' }, { id: 'work' }],
    plan: { items: ['Emma', 'Persuasion'] },
  }
  expect(now()).toEqual(both)
  // Answering the read lets the merged settings be sent, which queues more responses, so this goes
  // on until none is left.
  while (responses.length > 0) await answer()
  expect(server).toEqual(both)
})

it('keeps a change when the tree was read before the server had it', async () => {
  write({ size: 2 })
  void readTree()
  await answer()
  await answer()
  expect([now().size, server.size]).toEqual([2, 2])
})

it('merges settings that an earlier start could not send into those that the server has now', async () => {
  void readTree()
  await answer()
  // `fetch` rejects with a TypeError when it cannot reach the server. The write stays pending for
  // the next start.
  setPageSettingsSink(() => Promise.reject(new TypeError('no network')))
  write({ size: 2, view: 'list' })
  await settle()
  server = { view: 'board', widths: { name: 300 } }

  // The imports below get new module state, while what was stored before remains, as after a
  // restart.
  vi.resetModules()
  const next = await import('./readTree')
  await (await import('@/lib/server/session')).setAccountId('u1')
  connect(
    (await import('./api')).workspace,
    (await import('@/lib/settings/pageSettingsSync')).setPageSettingsSink,
  )
  void next.readTree()
  while (responses.length > 0) await answer()
  // Both sides have changed `view`, and the value set here wins over 'board'. The widths changed
  // only on the server, so they are kept.
  const both = { view: 'list', size: 2, widths: { name: 300 } }
  expect(server).toMatchObject(both)
  expect((await import('@/lib/settings/pageSettings')).readStoredSettings(KEY, load)).toEqual({
    ...both,
    tags: [],
    plan: null,
  })
})

it('sends no settings before it is known whether a crash has made them outdated', async () => {
  write({ view: 'list' })
  vi.resetModules()
  // The mock's factory sets `restored` when the import below first loads the module, so it must
  // not be called earlier.
  let restored = () => {}
  vi.doMock('@/lib/storageCopy', () => ({
    copyValue: () => undefined,
    storageRestored: new Promise<void>((resolve) => (restored = resolve)),
  }))
  const next = await import('./readTree')
  vi.doUnmock('@/lib/storageCopy')
  await (await import('@/lib/server/session')).setAccountId('u1')
  // Discards the response to the write above, so that change is never confirmed and is still
  // pending at the second start.
  responses = []
  connect(
    (await import('./api')).workspace,
    (await import('@/lib/settings/pageSettingsSync')).setPageSettingsSink,
  )
  void next.readTree()
  await answer()
  // The tree has been answered, but the pending change must wait for `storageRestored` as well.
  expect(responses).toEqual([])
  restored()
  await settle()
  expect(responses).toHaveLength(1)
})
