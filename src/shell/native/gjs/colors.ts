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

/** Applies the desktop's dark style to the web page and the dialogs, since GTK 3 does not do so by itself. */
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
    // The desktop has no such setting, so that of GTK is used.
  }
}
