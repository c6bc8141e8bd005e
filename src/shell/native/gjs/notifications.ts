import Gio from 'gi://Gio?version=2.0'
import GLib from 'gi://GLib?version=2.0'

const NAME = 'org.freedesktop.Notifications'
const PATH = '/org/freedesktop/Notifications'

/** Shows notices by the desktop's own service, which also reports the clicks on them. */
export function createNotifier(onClick: (id: number) => void) {
  let bus: Gio.DBusConnection | undefined
  /** Our id of each notice, by the service's. */
  const shown = new Map<number, number>()

  const connect = () => {
    const session = Gio.bus_get_sync(Gio.BusType.SESSION, null)
    const { NONE } = Gio.DBusSignalFlags
    session.signal_subscribe(NAME, NAME, 'ActionInvoked', PATH, null, NONE, (...[, , , , , values]) => {
      const [number] = values.deepUnpack() as [number]
      const id = shown.get(number)
      shown.delete(number)
      if (id !== undefined) onClick(id)
    })
    return session
  }

  return async (id: number, title: string, body: string, icon: string) => {
    const session = (bus ??= connect())
    const hints = { 'desktop-entry': new GLib.Variant('s', 'nuvra') }
    const values = new GLib.Variant('(susssasa{sv}i)', [
      'Nuvra',
      0,
      icon,
      title,
      // The body is markup, the title is not.
      GLib.markup_escape_text(body, -1),
      ['default', 'Open'],
      hints,
      -1,
    ])
    const result = await new Promise<Gio.AsyncResult>((resolve) => {
      const { NONE } = Gio.DBusCallFlags
      session.call(NAME, PATH, NAME, 'Notify', values, null, NONE, 5000, null, (_, result) => resolve(result))
    })
    const [number] = session.call_finish(result).deepUnpack() as [number]
    shown.set(number, id)
    return true
  }
}
