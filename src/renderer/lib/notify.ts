import { getSettings } from './appSettings'

interface Tone {
  hz: number
  /** Seconds after the tone begins. */
  at: number
  for: number
}

/** "none" has no entry. */
const TONES: Readonly<Record<string, readonly Tone[]>> = {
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

/** Plays a reminder tone; where there is no sound to be had, nothing happens. */
export function playNotificationSound(soundId = getSettings().notificationSound): void {
  const tone = Object.hasOwn(TONES, soundId) ? TONES[soundId] : undefined
  if (!tone) return
  try {
    const audio = (context ??= new AudioContext())
    if (audio.state === 'suspended') audio.resume().catch(() => undefined)
    for (const note of tone) {
      const start = audio.currentTime + note.at
      const end = start + note.for
      const wave = audio.createOscillator()
      const volume = audio.createGain()
      wave.frequency.value = note.hz
      volume.gain.setValueAtTime(0, start)
      volume.gain.linearRampToValueAtTime(0.25, start + 0.01)
      volume.gain.exponentialRampToValueAtTime(0.0001, end)
      wave.connect(volume).connect(audio.destination)
      wave.start(start)
      wave.stop(end + 0.02)
    }
  } catch {
    // A reminder without its tone is still a reminder.
  }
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
