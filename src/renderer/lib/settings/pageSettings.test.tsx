/*
 * Tests the store of page settings together with the sending of its changes. A fake sink collects
 * the patches, and each stays under way until the test settles it, which makes the order of
 * requests and failures controllable. Memory and unconfirmed changes outlive a single test, so
 * every test takes new page ids. A restart is imitated in two ways: a storage event without a key
 * empties the cache, while resetting the modules also loses all other state in memory.
 */
import { act, renderHook } from '@testing-library/react'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { fillStorage } from '../../../../test/renderer/storage'
import { ApiError } from '../server/api'
import {
  pageSettingsKey,
  readStoredSettings,
  seedPageSettings,
  usePageSettingsStore,
  writeStoredSettings,
} from './pageSettings'
import { setPageSettingsSink } from './pageSettingsSync'
import { markAvailable, noteStatus } from '../server/serverStatus'

interface Settings {
  view: string
  size: number
}
/** Adds the defaults and limits the values, as every page type does. */
const load = (stored: unknown): Settings => {
  const settings = { view: 'table', size: 1, ...(stored as Partial<Settings> | undefined) }
  // A size of 50 from the server becomes 9, which shows that a record went through `load`.
  return { ...settings, size: Math.min(settings.size, 9) }
}

let pages = 0
/** The id of a page that no other test uses. */
const newPage = () => `page${++pages}`
/**
 * For "page1" this is "nuvra:tasks-settings:page1".
 */
const keyOf = (page: string) => pageSettingsKey('tasks', page)
const settingsOf = (page: string) => readStoredSettings(keyOf(page), load)
/** Clears the memory but not the storage, as a restart does. */
const restart = () => void dispatchEvent(new StorageEvent('storage'))

/**
 * After the modules were reset, the sink must be set in the newly loaded copy, which is passed as
 * `store`.
 */
function fakeServer(store = { setPageSettingsSink }) {
  const sent: { page: string; patch: Record<string, unknown>; settle: (error?: Error) => void }[] = []
  store.setPageSettingsSink(
    (page, patch) =>
      new Promise<void>((resolve, reject) => {
        sent.push({ page, patch, settle: (error) => (error ? reject(error) : resolve()) })
      }),
  )
  return sent
}
/**
 * The timer fires after the promise callbacks already queued, so the store has reacted to a
 * settled patch by then. `act` applies the renders that follow.
 */
const settled = () => act(async () => new Promise((resolve) => setTimeout(resolve)))

afterEach(() => {
  setPageSettingsSink(null)
  restart()
})

it('all components of a page share one record, which is stored and sent as a whole', () => {
  const sent = fakeServer()
  const page = newPage()
  const first = renderHook(() => usePageSettingsStore(keyOf(page), load))
  const second = renderHook(() => usePageSettingsStore(keyOf(page), load))
  act(() => first.result.current.update({ view: 'board' }))
  expect(second.result.current.settings).toEqual({ view: 'board', size: 1 })
  // The same object, not just an equal one: `useSyncExternalStore` needs a snapshot that stays
  // identical until a change.
  expect(second.result.current.settings).toBe(first.result.current.settings)
  // The function gets the latest shared record, including the change made through the first hook,
  // so the size goes from 1 to 2.
  act(() => second.result.current.update((now) => ({ ...now, size: now.size + 1 })))
  expect(JSON.parse(localStorage.getItem(keyOf(page)) ?? '')).toEqual({ view: 'board', size: 2 })
  // The patch has the whole record, including the size that the update did not mention.
  expect(sent[0]).toMatchObject({ page, patch: { tasks: { view: 'board', size: 1 } } })
})

it('settings from the server get defaults and limits, also before an update', () => {
  const page = newPage()
  // No component has passed a `load` function for this page yet, so the raw record is kept and
  // completed when it is first read.
  seedPageSettings(page, { tasks: { size: 50 } })
  const { result } = renderHook(() => usePageSettingsStore(keyOf(page), load))
  expect(result.current.settings).toEqual({ view: 'table', size: 9 })
  act(() => result.current.update({ view: 'board' }))
  expect(result.current.settings).toEqual({ view: 'board', size: 9 })
})

it('newer settings from the server are taken over, also after a reset, and null is ignored', () => {
  const [page, other] = [newPage(), newPage()]
  seedPageSettings(page, { tasks: { view: 'list' } })
  const own = settingsOf(page)
  seedPageSettings(page, { tasks: { view: 'list' } })
  // An equal record from the server must not replace the object, or components would render again
  // for nothing.
  expect(settingsOf(page)).toBe(own)
  seedPageSettings(page, { tasks: { view: 'board' } })
  expect(settingsOf(page).view).toBe('board')
  // The record came from the server before and is now missing there, which counts as a reset made
  // elsewhere.
  seedPageSettings(page, {})
  expect(settingsOf(page).view).toBe('table')
  localStorage.setItem(keyOf(other), JSON.stringify({ view: 'list' }))
  // Null is no record, and this page's settings never came from the server, so the stored ones
  // stay.
  seedPageSettings(other, { tasks: null })
  expect(settingsOf(other).view).toBe('list')
})

it('the storage is read again after another window has changed it', () => {
  const page = newPage()
  const { result } = renderHook(() => usePageSettingsStore(keyOf(page), load))
  localStorage.setItem(keyOf(page), JSON.stringify({ view: 'board' }))
  act(() => void dispatchEvent(new StorageEvent('storage', { key: keyOf(page) })))
  expect(result.current.settings.view).toBe('board')
  localStorage.clear()
  // The event has no key, as after clearing the whole storage, so every cached record is dropped.
  act(restart)
  expect(result.current.settings.view).toBe('table')
})

describe('patches to the server', () => {
  it('are sent one after the other for each page, in the order of the writes', async () => {
    const sent = fakeServer()
    const [page, other] = [newPage(), newPage()]
    writeStoredSettings(keyOf(page), { view: 'a' })
    writeStoredSettings(pageSettingsKey('example-data', page), { answered: true })
    writeStoredSettings(keyOf(page), { view: 'c' })
    writeStoredSettings(keyOf(other), { view: 'x' })
    // The second and third writes wait for the first, since they belong to the same page. The
    // other page has its own queue and is sent at once.
    expect(sent.map(({ patch }) => patch)).toEqual([{ tasks: { view: 'a' } }, { tasks: { view: 'x' } }])
    // A failed patch must not hold up those behind it.
    sent[0]?.settle(new Error('refused'))
    await settled()
    expect(sent[2]?.patch).toEqual({ 'example-data': { answered: true } })
    expect(sent).toHaveLength(3)
    sent[2]?.settle()
    await settled()
    expect(sent[3]?.patch).toEqual({ tasks: { view: 'c' } })
  })

  it('are only sent for the settings of pages', () => {
    const sent = fakeServer()
    writeStoredSettings('nuvra:something-else', { a: 1 })
    expect(sent).toHaveLength(0)
  })

  it('include a reset, which an older copy on the server must not undo', async () => {
    const page = newPage()
    let sent = fakeServer()
    writeStoredSettings(keyOf(page), { view: 'board' })
    // Until this patch is settled, the reset would wait behind it and `sent[1]` would be missing.
    sent[0]?.settle()
    await settled()
    const { result, unmount } = renderHook(() => usePageSettingsStore(keyOf(page), load))
    act(() => result.current.reset())
    expect(result.current.settings.view).toBe('table')
    // Null tells the server to remove the record. An empty patch would leave the old one in place.
    expect(sent[1]?.patch).toEqual({ tasks: null })
    // The reset fails, so it stays unconfirmed and has to win over the server's copy below.
    sent[1]?.settle(new Error('down'))
    await settled()
    unmount()
    restart()
    sent = fakeServer()
    // Seeding skips the server's record because a reset is pending, and then sends the reset again
    // to the new sink.
    seedPageSettings(page, { tasks: { view: 'board' } })
    expect(settingsOf(page).view).toBe('table')
    expect(sent[0]?.patch).toEqual({ tasks: null })
  })
})

describe('a change that the server has not confirmed', () => {
  /** Writes a change that fails with `error`, and then restarts. */
  async function failAndRestart(page: string, error: Error) {
    const sent = fakeServer()
    writeStoredSettings(keyOf(page), { view: 'mine', size: 1 })
    sent[0]?.settle(error)
    await settled()
    // The next imports create new modules with empty memory, so only what was written to local
    // storage is left of the change.
    vi.resetModules()
    const store = await import('./pageSettings')
    return {
      ...store,
      view: () => store.readStoredSettings(keyOf(page), load).view,
      sent: fakeServer(await import('./pageSettingsSync')),
    }
  }

  it('is kept over a restart and sent again, once', async () => {
    const page = newPage()
    const { seedPageSettings: seed, view, sent } = await failAndRestart(page, new TypeError('no network'))
    seed(page, { tasks: { view: 'older' } })
    // The change sent again by the first seed is still under way, so the second seed must not send
    // it twice.
    seed(page, { tasks: { view: 'older' } })
    expect(view()).toBe('mine')
    expect(sent.map(({ patch }) => patch)).toEqual([{ tasks: { view: 'mine', size: 1 } }])

    // Once confirmed, the change is no longer pending, so after another restart the server's
    // record wins.
    sent[0]?.settle()
    await settled()
    vi.resetModules()
    const next = await import('./pageSettings')
    next.seedPageSettings(page, { tasks: { view: 'newer' } })
    expect(next.readStoredSettings(keyOf(page), load).view).toBe('newer')
  })

  it.each([
    ['could not be stored here', null],
    ['cannot be read any more', '{"view'],
  ])('is replaced by the settings on the server if it %s', async (_, text) => {
    const page = newPage()
    if (text === null) fillStorage(keyOf(page))
    const { seedPageSettings: seed, view, sent } = await failAndRestart(page, new TypeError('no network'))
    vi.unstubAllGlobals()
    // The JSON is cut off, so the record of the unconfirmed change is lost and there is nothing to
    // send again.
    if (text !== null) localStorage.setItem(keyOf(page), text)
    seed(page, { tasks: { view: 'older' } })
    expect(view()).toBe('older')
    expect(sent).toHaveLength(0)
  })

  it('is dropped if its page has been deleted', async () => {
    const page = newPage()
    // Unlike a network error, a 404 ends the change: seeding the page afterwards sends nothing.
    const { seedPageSettings: seed, sent } = await failAndRestart(page, new ApiError(404, null))
    seed(page, {})
    expect(sent).toHaveLength(0)
  })

  it('is sent as soon as the server is back', async () => {
    const page = newPage()
    const sent = fakeServer()
    noteStatus(503, null)
    writeStoredSettings(keyOf(page), { view: 'mine' })
    sent[0]?.settle(new ApiError(503, null))
    await settled()
    markAvailable()
    // Unconfirmed changes of other pages, left by earlier tests, may reach the same sink.
    const own = sent.filter((each) => each.page === page)
    // The first is the failed attempt, the second the repeat, which needed neither a new write nor
    // a seed.
    expect(own.map(({ patch }) => patch)).toEqual(Array(2).fill({ tasks: { view: 'mine' } }))
  })
})
