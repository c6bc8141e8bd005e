import { vi } from 'vitest'

/**
 * The notes that were played since the last call of `recordNotes`, in hertz. The application creates its audio output
 * only once, so all tests share this list.
 */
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

export function recordNotes(): readonly number[] {
  notes.length = 0
  vi.stubGlobal('AudioContext', FakeAudio)
  return notes
}
