import Gio from 'gi://Gio?version=2.0'
import GLib from 'gi://GLib?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'

const NAME = 'org.freedesktop.portal.Desktop'
const PATH = '/org/freedesktop/portal/desktop'
const SETTINGS = 'org.freedesktop.portal.Settings'
const [GROUP, KEY] = ['org.freedesktop.appearance', 'color-scheme']

/** Lets the page and the dialogs follow the desktop's dark style, which GTK 3 does not know by itself. */
export function followDarkStyle() {
  const settings = Gtk.Settings.get_default()
  const apply = (scheme: unknown) => {
    if (scheme === 1) settings?.set_property('gtk-application-prefer-dark-theme', true)
    else settings?.reset_property('gtk-application-prefer-dark-theme')
  }
  Gio.bus_get(Gio.BusType.SESSION, null, (_, opened) => {
    try {
      const bus = Gio.bus_get_finish(opened)
      const { NONE } = Gio.DBusSignalFlags
      bus.signal_subscribe(NAME, SETTINGS, 'SettingChanged', PATH, GROUP, NONE, (...[, , , , , values]) => {
        const [, key, scheme] = values.recursiveUnpack() as [string, string, unknown]
        if (key === KEY) apply(scheme)
      })
      const question = new GLib.Variant('(ss)', [GROUP, KEY])
      bus.call(
        NAME,
        PATH,
        SETTINGS,
        'Read',
        question,
        null,
        Gio.DBusCallFlags.NONE,
        -1,
        null,
        (_, answer) => {
          try {
            apply((bus.call_finish(answer).recursiveUnpack() as [unknown])[0])
          } catch {
            // The desktop has no such setting.
          }
        },
      )
    } catch {
      // Without a session bus there is no desktop to follow.
    }
  })
}
