import GLib from 'gi://GLib?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'
import type { OpenOptions } from '../protocol.ts'
import { pickFiles } from './choosing.ts'
import { followDarkStyle } from './colors.ts'
import { HOME } from './files.ts'
import { connectHost } from './host.ts'
import { trimContextMenu } from './menu.ts'
import { guardNavigation } from './navigation.ts'
import { createNotifier, showPageNotices } from './notifications.ts'
import { steerByPointer } from './pointer.ts'
import { saveDownloads } from './saving.ts'
import { readSecret, writeSecret } from './secrets.ts'
import { createTray } from './tray.ts'
import { reportWaking } from './waking.ts'
import { createView, emit } from './view.ts'
import { createWindow } from './window.ts'

// The desktop matches windows to their entry by this name.
GLib.set_prgname('nuvra')
Gtk.init(null)
void followDarkStyle()

let main: ReturnType<typeof openWindow> | undefined
/** Desktops let a window come forward after a click elsewhere only with the token that came with the click. */
const takeToken = (token: string) => main?.window.widget.set_startup_id(token)
const notify = createNotifier(takeToken)
const tray = createTray({
  click: () => host.tell('trayClicked'),
  item: (id) => host.tell('trayItemChosen', id),
  token: takeToken,
})

const host = connectHost({
  open: (options) => void (main = openWindow(options)),
  show: () => main?.window.show(),
  hide: () => main?.window.hide(),
  minimize: () => main?.window.widget.iconify(),
  setMaximized: (on) => (on ? main?.window.widget.maximize() : main?.window.widget.unmaximize()),
  setFullScreen: (on) => (on ? main?.window.widget.fullscreen() : main?.window.widget.unfullscreen()),
  emit: (event, payload) => main && emit(main.view, event, payload),
  pickFiles: (request) => pickFiles(main?.window.widget ?? null, request),
  notify: (id, title, body) =>
    notify({ title, body, icon: main?.icon ?? '', onClick: () => host.tell('notificationClicked', id) }),
  setTray: (look) => tray.set(look),
  readSecret,
  writeSecret,
  quit: () => Gtk.main_quit(),
})
reportWaking(() => host.tell('resumed'))
host.tell('ready')
Gtk.main()

function openWindow(options: OpenOptions) {
  const view = createView(options, host, (report) => {
    if (report === 'drag') pointer.drag()
    else if (report === 'toggle') window.toggleMaximized()
    else window.showFirst()
  })
  const window = createWindow(view, options, host)
  const pointer = steerByPointer(view, window)
  guardNavigation(view, host)
  trimContextMenu(view)
  showPageNotices(view, notify, { icon: options.icon, comeForward: window.show })
  saveDownloads(view, window.widget)
  view.load_uri(HOME)
  return { view, window, icon: options.icon }
}
