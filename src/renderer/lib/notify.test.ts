import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { resetSettings, updateSettings } from './appSettings'
import { notifyUser } from './notify'

const shown = vi.fn()
const tones: number[] = []
let ask: () => Promise<NotificationPermission>

function stubPage(permission: NotificationPermission) {
  const Notice = vi.fn(function (title: string, options: NotificationOptions) {
    shown(title, options)
  })
  vi.stubGlobal('Notification', Object.assign(Notice, { permission, requestPermission: () => ask() }))
}

const param = () => ({
  setValueAtTime: vi.fn(),
  linearRampToValueAtTime: vi.fn(),
  exponentialRampToValueAtTime: vi.fn(),
})
class FakeAudio {
  state = 'running'
  currentTime = 0
  destination = {}
  createGain = () => ({ gain: param(), connect: () => this })
  createOscillator = () => ({
    frequency: {
      set value(hz: number) {
        tones.push(hz)
      },
    },
    connect: (next: unknown) => next,
    start: vi.fn(),
    stop: vi.fn(),
  })
}

beforeEach(() => {
  shown.mockClear()
  tones.length = 0
  vi.stubGlobal('AudioContext', FakeAudio)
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
