import Gio from 'gi://Gio?version=2.0'

const LOGIN = 'org.freedesktop.login1'

/** Tells when the machine wakes from sleep. */
export function reportWaking(onWake: () => void) {
  Gio.bus_get(Gio.BusType.SYSTEM, null, (_, result) => {
    try {
      const bus = Gio.bus_get_finish(result)
      const { NONE } = Gio.DBusSignalFlags
      const path = '/org/freedesktop/login1'
      bus.signal_subscribe(
        LOGIN,
        `${LOGIN}.Manager`,
        'PrepareForSleep',
        path,
        null,
        NONE,
        (...[, , , , , values]) => {
          const [falling] = values.deepUnpack() as [boolean]
          if (!falling) onWake()
        },
      )
    } catch {
      // Some systems have no such bus; reminders then wait for the next minute's look.
    }
  })
}
