import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { recordNotes } from '../../../../test/renderer/audio'
import { resetSettings, updateSettings } from '../settings/appSettings'
import { notifyUser } from './notify'

const shown = vi.fn()
let tones: readonly number[]
let ask: () => Promise<NotificationPermission>

function stubNotifications(permission: NotificationPermission) {
  const Notice = vi.fn(function (title: string, options: NotificationOptions) {
    shown(title, options)
  })
  vi.stubGlobal('Notification', Object.assign(Notice, { permission, requestPermission: () => ask() }))
}

beforeEach(() => {
  shown.mockClear()
  tones = recordNotes()
  stubNotifications('granted')
})
afterEach(resetSettings)

const notice = { title: 'Water the plants', body: 'Now', tag: 't' }

it.each([
  ['respects the master switch', { notifications: false }, false, 0],
  ['respects its own switch', { taskReminders: false }, false, 0],
  ['ignores other switches', { habitReminders: false, eventReminders: false }, true, 2],
  ['can be silent', { notificationSound: 'none' }, true, 0],
])('a reminder %s', (_, settings, visible, notes) => {
  updateSettings(settings)
  expect(notifyUser({ ...notice, source: 'taskReminders' })).toBe(visible)
  expect(shown).toHaveBeenCalledTimes(visible ? 1 : 0)
  expect(tones).toHaveLength(notes)
})

it('asks for permission at the first notification, which is shown once permission is granted', async () => {
  stubNotifications('default')
  ask = () => Promise.resolve('granted')
  expect(notifyUser(notice)).toBe(true)
  expect(shown).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(shown).toHaveBeenCalledWith('Water the plants', { body: 'Now', tag: 't' }))
})

it('still plays the sound if there are no notifications', () => {
  vi.stubGlobal('Notification', undefined)
  expect(notifyUser(notice)).toBe(false)
  expect(tones).toHaveLength(2)
})
