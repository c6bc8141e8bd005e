/*
 * Tests the settings store against local storage and the root element. The store reads the storage
 * while its module is loaded, so tests of stored text load a new copy through `start`. The others
 * use the copy imported here, which is reset after each test.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { fillStorage } from '../../../../test/renderer/storage'
import {
  APP_SETTINGS_KEY,
  DEFAULT_SETTINGS,
  getSettings,
  resetSettings,
  startupRoute,
  subscribeSettings,
  updateSettings,
} from './appSettings'

const stored = () => JSON.parse(localStorage.getItem(APP_SETTINGS_KEY) ?? 'null') as unknown
/** Loads the module again, as after a restart, with this text in local storage. */
function start(text: string) {
  localStorage.setItem(APP_SETTINGS_KEY, text)
  // Otherwise the import would return the copy that is already loaded, with settings read from
  // earlier text.
  vi.resetModules()
  return import('./appSettings')
}
afterEach(resetSettings)

it('adds the defaults to stored settings, and keeps unknown fields', async () => {
  const store = await start('{"hour12":false,"later":1}')
  expect(store.getSettings()).toEqual({ ...DEFAULT_SETTINGS, hour12: false, later: 1 })
  store.updateSettings({ density: 'compact' })
  expect(stored()).toEqual({ ...DEFAULT_SETTINGS, hour12: false, later: 1, density: 'compact' })
})

it('uses the defaults if the stored text cannot be parsed, and does not overwrite it', async () => {
  expect((await start('{oops')).getSettings()).toEqual(DEFAULT_SETTINGS)
  expect(localStorage.getItem(APP_SETTINGS_KEY)).toBe('{oops')
})

it('removes an embedded picture at once, and accepts any other value in its place', async () => {
  expect((await start('{"avatar":"data:image/png;base64,AAAA"}')).getSettings().avatar).toBeNull()
  // Loading has already written the settings back, without waiting for an update.
  expect(stored()).toEqual(DEFAULT_SETTINGS)
  // An object becomes "[object Object]" as text, which is no data URL, so loading goes on and
  // keeps the other fields.
  expect((await start('{"avatar":{},"hour12":false}')).getSettings().hour12).toBe(false)
})

it('keeps changes in memory if nothing can be stored', () => {
  fillStorage()
  const seen = vi.fn()
  const stop = subscribeSettings(seen)
  updateSettings({ hour12: false })
  stop()
  expect(seen).toHaveBeenCalledWith(getSettings())
  expect(getSettings().hour12).toBe(false)
})

it('takes over the changes of another window, and writes only its own', () => {
  updateSettings({ density: 'compact' })
  localStorage.setItem(APP_SETTINGS_KEY, JSON.stringify({ ...getSettings(), dateFormat: 'iso' }))
  // A window gets no storage event for its own writes, so the test dispatches one.
  dispatchEvent(new StorageEvent('storage', { key: APP_SETTINGS_KEY }))
  expect(getSettings()).toMatchObject({ density: 'compact', dateFormat: 'iso' })
  localStorage.setItem(APP_SETTINGS_KEY, JSON.stringify({ ...getSettings(), dateFormat: 'dmy' }))
  // Before the storage event has arrived.
  updateSettings({ hour12: false })
  // Starting from memory instead of the storage would bring back "iso".
  expect(stored()).toMatchObject({ density: 'compact', dateFormat: 'dmy', hour12: false })
})

it('turns off animations by a class of the root element', () => {
  const { classList } = document.documentElement
  updateSettings({ motion: 'reduced' })
  expect(classList.contains('reduce-motion')).toBe(true)
  // "full" and "reduced" do not ask the system, so the result does not depend on the test
  // environment.
  updateSettings({ motion: 'full' })
  expect(classList.contains('reduce-motion')).toBe(false)
})

const page = (id: string, typeId: string) => ({ id, typeId })
/**
 * The first space has no page list, and of the two dashboards the first one found, page 2, is
 * opened.
 */
const spaces = [
  {},
  { pages: [page('1', 'tasks'), page('2', 'dashboard')] },
  { pages: [page('3', 'dashboard')] },
]
it.each([
  ['home', '/'],
  ['', '/'],
  [null, '/'],
  ['dashboard', '/p/2'],
  ['3', '/p/3'],
  ['gone', '/'],
])('the start view %j opens %s', (view, route) => {
  expect(startupRoute(view, spaces)).toBe(route)
  // Without spaces no page can be found, so even "dashboard" leads home.
  expect(startupRoute(view)).toBe('/')
})
