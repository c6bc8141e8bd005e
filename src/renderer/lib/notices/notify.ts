import { getSettings } from '../settings/appSettings'

interface Note {
  hz: number
  /** When the note starts, in seconds after the start of the tone. */
  at: number
  for: number
}

interface Timbre {
  wave: OscillatorType
  /** Raises the volume at the start of a note. */
  rise: (gain: AudioParam, start: number) => void
}

/** The notes of each notification sound. "none" has no entry. */
const TONES: Readonly<Record<string, readonly Note[]>> = {
  chime: [
    { hz: 880, at: 0, for: 0.18 },
    { hz: 1318.5, at: 0.12, for: 0.28 },
  ],
  ping: [{ hz: 1046.5, at: 0, for: 0.12 }],
  marimba: [
    { hz: 523.25, at: 0, for: 0.16 },
    { hz: 659.25, at: 0.09, for: 0.16 },
    { hz: 783.99, at: 0.18, for: 0.3 },
  ],
}

let context: AudioContext | undefined
/** Exponential ramps cannot reach 0. */
export const SILENCE = 0.0001

/** Plays a tone. Does nothing if sound is not available. */
export function playTone(tone: readonly Note[], { wave, rise }: Timbre): void {
  try {
    const audio = (context ??= new AudioContext())
    if (audio.state === 'suspended') audio.resume().catch(() => undefined)
    for (const note of tone) {
      const start = audio.currentTime + note.at
      const end = start + note.for
      const sound = audio.createOscillator()
      const volume = audio.createGain()
      sound.type = wave
      sound.frequency.value = note.hz
      rise(volume.gain, start)
      volume.gain.exponentialRampToValueAtTime(SILENCE, end)
      sound.connect(volume).connect(audio.destination)
      sound.start(start)
      sound.stop(end + 0.02)
    }
  } catch {
    // Everything that has a sound is also shown.
  }
}

function rise(gain: AudioParam, start: number) {
  gain.setValueAtTime(0, start)
  gain.linearRampToValueAtTime(0.25, start + 0.01)
}

/** Plays the sound that the user has chosen for reminders. */
export function playNotificationSound(): void {
  const soundId = getSettings().notificationSound
  const tone = Object.hasOwn(TONES, soundId) ? TONES[soundId] : undefined
  if (tone) playTone(tone, { wave: 'sine', rise })
}

interface Notice {
  title: string
  body: string
  /** A notification replaces a visible one with the same tag. */
  tag: string
  /** The app setting that governs this kind of reminder. */
  source?: 'taskReminders' | 'eventReminders' | 'habitReminders' | undefined
}

/**
 * Shows a desktop notification and plays its sound. Returns false if the settings forbid it or notifications are not
 * available, but not if the user has denied the permission.
 */
export function notifyUser({ title, body, tag, source }: Notice): boolean {
  const settings = getSettings()
  if (!settings.notifications || (source && !settings[source])) return false
  playNotificationSound()
  try {
    if (!('Notification' in globalThis)) return false
    const show = () => new Notification(title, { body, tag })
    if (Notification.permission === 'granted') show()
    else if (Notification.permission === 'default') {
      Notification.requestPermission()
        .then((answer) => answer === 'granted' && show())
        .catch(() => undefined)
    }
    return true
  } catch {
    return false
  }
}
