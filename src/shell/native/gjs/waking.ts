import { listen, systemBus } from './bus.ts'

const MANAGER = {
  name: 'org.freedesktop.login1',
  path: '/org/freedesktop/login1',
  type: 'org.freedesktop.login1.Manager',
}

/** Calls `onWake` when the machine wakes from sleep. */
export function reportWaking(onWake: () => void) {
  try {
    listen(systemBus(), MANAGER, 'PrepareForSleep', (fallsAsleep: boolean) => {
      if (!fallsAsleep) onWake()
    })
  } catch {
    // Some systems have no such bus. Reminders that were missed then wait for the next tick of the host's timer.
  }
}
