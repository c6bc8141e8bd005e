import { playTone, SILENCE } from '@/lib/notices/notify'

const LOW = 587.33
const HIGH = 880

/**
 * Plays two notes when the phase changes: upwards before a break, downwards before work and at the end of the session.
 */
export function playChime(direction: 'up' | 'down', volume: number): void {
  if (volume <= 0) return
  const [first, second] = direction === 'up' ? [LOW, HIGH] : [HIGH, LOW]
  const notes = [
    { hz: first, at: 0, for: 0.18 },
    { hz: second, at: 0.16, for: 0.34 },
  ]
  playTone(notes, {
    wave: 'triangle',
    rise(gain, start) {
      gain.setValueAtTime(SILENCE, start)
      gain.exponentialRampToValueAtTime(Math.max(SILENCE, volume * 0.3), start + 0.02)
    },
  })
}
