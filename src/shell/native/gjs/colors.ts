import GLib from 'gi://GLib?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'
import { call, listen, sessionBus } from './bus.ts'

const SETTINGS = {
  name: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
  type: 'org.freedesktop.portal.Settings',
}
const [GROUP, KEY] = ['org.freedesktop.appearance', 'color-scheme']
const DARK = 1

/** Lets the page and the dialogs follow the desktop's dark style, which GTK 3 does not know by itself. */
export async function followDarkStyle() {
  const apply = (scheme: unknown) => {
    const settings = Gtk.Settings.get_default()
    if (scheme === DARK) settings?.set_property('gtk-application-prefer-dark-theme', true)
    else settings?.reset_property('gtk-application-prefer-dark-theme')
  }
  try {
    const bus = sessionBus()
    listen(bus, SETTINGS, 'SettingChanged', (group: string, key: string, scheme: unknown) => {
      if (group === GROUP && key === KEY) apply(scheme)
    })
    const [scheme] = await call(bus, SETTINGS, 'Read', new GLib.Variant('(ss)', [GROUP, KEY]))
    apply(scheme)
  } catch {
    // The desktop has no such setting; what GTK itself says holds.
  }
}
