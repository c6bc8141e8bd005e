import Gio from 'gi://Gio?version=2.0'
import type GLib from 'gi://GLib?version=2.0'

/** One object of a service on D-Bus: the service's name, the object's path and the interface spoken to. */
export interface Remote {
  name: string
  path: string
  type: string
}

const TIMEOUT_MS = 5000

/** Fails where there is no bus. */
export const sessionBus = () => Gio.bus_get_sync(Gio.BusType.SESSION, null)
export const systemBus = () => Gio.bus_get_sync(Gio.BusType.SYSTEM, null)

export async function call(bus: Gio.DBusConnection, remote: Remote, method: string, values: GLib.Variant) {
  const { name, path, type } = remote
  const { NONE } = Gio.DBusCallFlags
  const result = await new Promise<Gio.AsyncResult>((resolve) => {
    bus.call(name, path, type, method, values, null, NONE, TIMEOUT_MS, null, (_, result) => resolve(result))
  })
  return bus.call_finish(result).recursiveUnpack() as unknown[]
}

export function listen(
  bus: Gio.DBusConnection,
  { name, path, type }: Remote,
  signal: string,
  react: (...values: never[]) => void,
) {
  const { NONE } = Gio.DBusSignalFlags
  bus.signal_subscribe(name, type, signal, path, null, NONE, (...[, , , , , values]) => {
    react(...(values.recursiveUnpack() as never[]))
  })
}
