import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { listen } from '../../../../test/renderer/audio'
import { resetSettings, updateSettings } from '../settings/appSettings'
import { notifyUser } from './notify'

const shown = vi.fn()
let tones: readonly number[]
let ask: () => Promise<NotificationPermission>

function stubPage(permission: NotificationPermission) {
  const Notice = vi.fn(function (title: string, options: NotificationOptions) {
    shown(title, options)
  })
  vi.stubGlobal('Notification', Object.assign(Notice, { permission, requestPermission: () => ask() }))
}

beforeEach(() => {
  shown.mockClear()
  tones = listen()
  stubPage('granted')
})
afterEach(resetSettings)

const notice = { title: 'Water the plants', body: 'Now', tag: 't' }

it.each([
  ['the master switch', { notifications: false }, false, 0],
  ['its own switch', { taskReminders: false }, false, 0],
  ['no other switch', { habitReminders: false, eventReminders: false }, true, 2],
  ['a silent tone', { notificationSound: 'none' }, true, 0],
])('a reminder heeds %s', (_, settings, visible, notes) => {
  updateSettings(settings)
  expect(notifyUser({ ...notice, source: 'taskReminders' })).toBe(visible)
  expect(shown).toHaveBeenCalledTimes(visible ? 1 : 0)
  expect(tones).toHaveLength(notes)
})

it('asks for permission at the first notice, which waits for the answer', async () => {
  stubPage('default')
  ask = () => Promise.resolve('granted')
  expect(notifyUser(notice)).toBe(true)
  expect(shown).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(shown).toHaveBeenCalledWith('Water the plants', { body: 'Now', tag: 't' }))
})

it('still rings where there are no notices, and fails without a word where there is no sound', () => {
  vi.stubGlobal('Notification', undefined)
  expect(notifyUser(notice)).toBe(false)
  expect(tones).toHaveLength(2)
})
