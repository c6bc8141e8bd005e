import Gio from 'gi://Gio?version=2.0'
import type GLib from 'gi://GLib?version=2.0'

/** An object on D-Bus: the name of its service, its path, and the interface to use. */
interface Remote {
  name: string
  path: string
  type: string
}

const TIMEOUT_MS = 5000

/** Keeps the connections from being garbage collected, which would close them and end their signals. */
const connections = new Map<Gio.BusType, Gio.DBusConnection>()

function connect(type: Gio.BusType) {
  const bus = connections.get(type) ?? Gio.bus_get_sync(type, null)
  connections.set(type, bus)
  return bus
}

/** Both throw if this machine has no such bus. */
export const sessionBus = () => connect(Gio.BusType.SESSION)
export const systemBus = () => connect(Gio.BusType.SYSTEM)

export async function call(bus: Gio.DBusConnection, remote: Remote, method: string, values: GLib.Variant) {
  const { name, path, type } = remote
  const { NONE } = Gio.DBusCallFlags
  const result = await new Promise<Gio.AsyncResult>((resolve) => {
    bus.call(name, path, type, method, values, null, NONE, TIMEOUT_MS, null, (_, result) => resolve(result))
  })
  return bus.call_finish(result).recursiveUnpack() as unknown[]
}

/** Returns a function that removes the listener. */
export function listen(
  bus: Gio.DBusConnection,
  { name, path, type }: Remote,
  signal: string,
  listener: (...values: never[]) => void,
) {
  const { NONE } = Gio.DBusSignalFlags
  const id = bus.signal_subscribe(name, type, signal, path, null, NONE, (...[, , , , , values]) => {
    listener(...(values.recursiveUnpack() as never[]))
  })
  return () => bus.signal_unsubscribe(id)
}
