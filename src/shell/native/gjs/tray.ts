/*
 * Puts an icon with a menu into the desktop's tray over the session bus, and passes clicks, chosen
 * menu entries, tokens and visibility to the callbacks in `on`. Changes through `set` run strictly
 * one after another: the old icon is removed, then `add` builds the menu, exports the item, takes
 * a bus name and registers it with the watcher. The menu server is shared by successive icons and
 * outlives them.
 */
import GdkPixbuf from 'gi://GdkPixbuf?version=2.0'
import Gio from 'gi://Gio?version=2.0'
import GLib from 'gi://GLib?version=2.0'
import type { Server } from 'gi://Dbusmenu?version=0.4'
import type { TrayOptions } from '../protocol.ts'
import { call, listen, sessionBus } from './bus.ts'

const WATCHER = {
  name: 'org.kde.StatusNotifierWatcher',
  path: '/StatusNotifierWatcher',
  type: 'org.kde.StatusNotifierWatcher',
}
/**
 * The item's `Menu` property and the menu server must both use this path, or the tray would not
 * find the menu.
 */
const MENU = '/Menu'
/**
 * The names here must match the keys of the object in `add`. No change signals are declared, so a
 * new title or picture is shown by replacing the whole item.
 */
const ITEM = `
  <node><interface name="org.kde.StatusNotifierItem">
    <property name="Category" type="s" access="read"/>
    <property name="Id" type="s" access="read"/>
    <property name="Title" type="s" access="read"/>
    <property name="Status" type="s" access="read"/>
    <property name="IconPixmap" type="a(iiay)" access="read"/>
    <property name="ToolTip" type="(sa(iiay)ss)" access="read"/>
    <property name="ItemIsMenu" type="b" access="read"/>
    <property name="Menu" type="o" access="read"/>
    <method name="Activate"><arg type="i" direction="in"/><arg type="i" direction="in"/></method>
    <method name="ProvideXdgActivationToken"><arg type="s" direction="in"/></method>
  </interface></node>`

interface TrayReports {
  click(): void
  item(id: string): void
  token(token: string): void
  /** Whether a tray shows the icon now. */
  shown(isVisible: boolean): void
}

/** Manages the icon in the desktop's tray. */
export function createTray(on: TrayReports) {
  // Resolves to the function that removes the current icon, or to null if there is none.
  let icon: Promise<(() => void) | null> = Promise.resolve(null)

  async function add(options: TrayOptions) {
    const bus = sessionBus()
    // Guarantees four bytes per pixel, which `pixels` relies on.
    const picture = GdkPixbuf.Pixbuf.new_from_file(options.icon).add_alpha(false, 0, 0, 0)
    const item = Gio.DBusExportedObject.wrapJSObject(ITEM, {
      Category: 'ApplicationStatus',
      Id: 'nuvra',
      Title: options.tooltip,
      Status: 'Active',
      IconPixmap: [16, 32].map((size) => [size, size, pixels(picture, size)]),
      ToolTip: ['', [], options.tooltip, ''],
      ItemIsMenu: false,
      Menu: MENU,
      Activate: () => on.click(),
      ProvideXdgActivationToken: (token: string) => on.token(token),
    })
    // Comes before the export and the bus name. If the menu library is missing, `add` fails here
    // and leaves nothing on the bus to clean up.
    await showMenu(options.items, (id) => on.item(id))
    item.export(bus, '/StatusNotifierItem')

    // A tray removes an icon when its name disappears from the bus, so every icon has its own name.
    const name = `org.kde.StatusNotifierItem-${GLib.uuid_string_random()}`
    const owned = Gio.bus_own_name_on_connection(bus, name, Gio.BusNameOwnerFlags.NONE, null, null)
    // The tray may start after this process, or restart.
    const { NONE } = Gio.BusNameWatcherFlags
    const reportHidden = () => on.shown(false)
    const check = async () => on.shown(await isTrayVisible(bus))
    // Runs whenever the watcher appears, also if it was already there, because a restarted watcher
    // does not know the icon.
    const register = () =>
      void call(bus, WATCHER, 'RegisterStatusNotifierItem', new GLib.Variant('(s)', [name])).then(
        check,
        reportHidden,
      )
    const watched = Gio.bus_watch_name_on_connection(bus, WATCHER.name, NONE, register, reportHidden)
    // The watcher can run without a tray that shows its icons. Both signals only prompt a new
    // check, which asks for the current state.
    const stops = ['StatusNotifierHostRegistered', 'StatusNotifierHostUnregistered'].map((signal) =>
      listen(bus, WATCHER, signal, () => void check()),
    )
    return () => {
      for (const stop of stops) stop()
      Gio.bus_unwatch_name(watched)
      Gio.bus_unown_name(owned)
      item.unexport()
    }
  }

  return {
    /** Shows, replaces or removes the icon. */
    set(options: TrayOptions | null) {
      // Waiting for the previous change keeps two quick calls from leaving two icons. A failed
      // `add` becomes null, so the next change can still run.
      icon = icon.then((remove) => {
        remove?.()
        // Without a bus or the menu library, no icon can be shown.
        const none = () => {
          on.shown(false)
          return null
        }
        return options && add(options).catch(none)
      })
    },
  }
}

/** Some desktops keep a list of icons even while no tray shows them. */
async function isTrayVisible(bus: Gio.DBusConnection) {
  const properties = { ...WATCHER, type: 'org.freedesktop.DBus.Properties' }
  const wanted = new GLib.Variant('(ss)', [WATCHER.type, 'IsStatusNotifierHostRegistered'])
  // Only an explicit false counts as hidden. If the call fails, the list is empty, `isVisible` is
  // undefined and the result is true.
  const [isVisible] = await call(bus, properties, 'Get', wanted).catch(() => [])
  return isVisible !== false
}

/** Returns the pixels of a square picture in the order that trays expect: alpha, red, green, blue. */
function pixels(picture: GdkPixbuf.Pixbuf | null, size: number) {
  const scaled = picture?.scale_simple(size, size, GdkPixbuf.InterpType.HYPER)
  const rgba = scaled?.get_pixels() ?? new Uint8Array()
  const argb = new Uint8Array(rgba.length)
  // A pixel with red 10, green 20, blue 30 and alpha 255 becomes 255, 10, 20, 30. At size 16 there
  // are 16 × 16 × 4 = 1024 bytes, without padding between rows.
  for (let at = 0; at < rgba.length; at += 4) {
    argb.set([rgba[at + 3] ?? 0, rgba[at] ?? 0, rgba[at + 1] ?? 0, rgba[at + 2] ?? 0], at)
  }
  return argb
}

let server: Server | undefined

async function showMenu(items: TrayOptions['items'], onItem: (id: string) => void) {
  const { default: Dbusmenu } = await import('gi://Dbusmenu?version=0.4')
  const root = new Dbusmenu.Menuitem()
  for (const item of items) {
    const entry = new Dbusmenu.Menuitem()
    if (item === 'separator') entry.property_set('type', 'separator')
    else {
      entry.property_set('label', item.label)
      entry.connect('item-activated', () => onItem(item.id))
    }
    root.child_append(entry)
  }
  // Created once and then reused, since the path can hold only one menu. A later icon just
  // replaces the root.
  server ??= new Dbusmenu.Server({ dbus_object: MENU })
  server.set_root(root)
}
