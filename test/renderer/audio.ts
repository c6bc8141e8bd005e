import { vi } from 'vitest'

/** The notes heard since the last `listen`, in hertz. The page keeps its way to the speakers, so all tests share them. */
const notes: number[] = []

const gain = {
  setValueAtTime: () => undefined,
  linearRampToValueAtTime: () => undefined,
  exponentialRampToValueAtTime: () => undefined,
}

class FakeAudio {
  state = 'running'
  currentTime = 0
  destination = {}
  createGain = () => ({ gain, connect: () => this })
  createOscillator = () => ({
    frequency: {
      set value(hz: number) {
        notes.push(hz)
      },
    },
    connect: (next: unknown) => next,
    start: () => undefined,
    stop: () => undefined,
  })
}

export function listen(): readonly number[] {
  notes.length = 0
  vi.stubGlobal('AudioContext', FakeAudio)
  return notes
}
