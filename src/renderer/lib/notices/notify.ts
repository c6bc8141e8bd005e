import { getSettings } from '../settings/appSettings'

interface Note {
  hz: number
  /** Seconds after the tone begins. */
  at: number
  for: number
}

interface Timbre {
  wave: OscillatorType
  /** Brings a note up to its loudness. */
  rise: (gain: AudioParam, start: number) => void
}

/** "none" has no entry. */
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
/** Exponential curves never reach nothing. */
export const SILENCE = 0.0001

/** Where there is no sound to be had, nothing happens. */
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
    // Whatever it was to announce shows as well.
  }
}

function rise(gain: AudioParam, start: number) {
  gain.setValueAtTime(0, start)
  gain.linearRampToValueAtTime(0.25, start + 0.01)
}

/** The tone of reminders. */
export function playNotificationSound(): void {
  const soundId = getSettings().notificationSound
  const tone = Object.hasOwn(TONES, soundId) ? TONES[soundId] : undefined
  if (tone) playTone(tone, { wave: 'sine', rise })
}

interface Notice {
  title: string
  body: string
  /** A notice replaces the one on screen with the same tag. */
  tag: string
  /** The app setting that governs this kind of reminder. */
  source?: 'taskReminders' | 'eventReminders' | 'habitReminders' | undefined
}

/** Shows a desktop notice with its tone; false when the settings silence it or there is no way to show it. */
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
