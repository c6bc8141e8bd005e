/*
 * Turns the host's messages into actions on one web view and one window, and sends what happens
 * there back through `host.send`. `prepare` creates the view, and `open` then puts it into a
 * window. Until then, calls for the window do nothing, because `main` is still undefined. The tray
 * and the notifications are set up from the start, and `Gtk.main` keeps the process running until
 * something calls `Gtk.main_quit`.
 */
import GLib from 'gi://GLib?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'
import type WebKit2 from 'gi://WebKit2?version=4.1'
import type { WindowOptions } from '../../port.ts'
import { pickFiles } from './fileChooser.ts'
import { followDarkStyle } from './colors.ts'
import { HOME } from './files.ts'
import { connectHost } from './host.ts'
import { trimContextMenu } from './menu.ts'
import { guardNavigation } from './navigation.ts'
import { createNotifier, showPageNotices } from './notifications.ts'
import { steerByPointer } from './pointer.ts'
import { saveDownloads } from './downloads.ts'
import { readSecret, writeSecret } from './secrets.ts'
import { createTray } from './tray.ts'
import { reportWaking } from './waking.ts'
import { createView, emit, saveChanges } from './view.ts'
import { createWindow } from './window.ts'

// The desktop uses this name to find the menu entry of a window.
GLib.set_prgname('nuvra')
Gtk.init(null)
void followDarkStyle()

let view: WebKit2.WebView | undefined
let main: ReturnType<typeof openWindow> | undefined

/** After a click outside the window, the desktop only lets it come to the front with the token of that click. */
const takeToken = (token: string) => main?.window.set_startup_id(token)
const notify = createNotifier(takeToken)
const tray = createTray({
  click: () => host.send('trayClicked'),
  item: (id) => host.send('trayItemChosen', id),
  shown: (isVisible) => host.send('trayChanged', isVisible),
  token: takeToken,
})

/**
 * The callbacks above and below use `host` itself, so none of them may run before this assignment
 * is done.
 */
const host = connectHost({
  // The view exists before the window, so `main` is looked up anew at each report. The last branch
  // stands for 'rendered'.
  prepare(options) {
    view = createView(options, host, (report) => {
      if (report === 'drag') main?.grabHandle()
      else if (report === 'toggle') main?.toggleMaximized()
      else if (report === 'menu') main?.endOpening()
      else main?.showFirst()
    })
  },
  open: (options) => void (main = view && openWindow(view, options)),
  show: () => main?.show(),
  hide: () => main?.hide(),
  minimize: () => main?.minimize(),
  setMaximized: (on) => (on ? main?.window.maximize() : main?.window.unmaximize()),
  setFullScreen: (on) => (on ? main?.window.fullscreen() : main?.window.unfullscreen()),
  emit: (event, payload) => view && emit(view, event, payload),
  pickFiles: (request) => pickFiles(main?.window ?? null, request),
  notify: (id, title, body) =>
    notify({ title, body, icon: main?.icon ?? '', onClick: () => host.send('notificationClicked', id) }),
  setTray: (options) => tray.set(options),
  readSecret,
  writeSecret,
  // The window disappears at once, while the web page may still need up to two seconds to save.
  // Without a view there is nothing to save.
  quit() {
    main?.hide()
    if (view) saveChanges(view, () => Gtk.main_quit())
    else Gtk.main_quit()
  },
})
reportWaking(() => host.send('resumed'))
host.send('ready')
Gtk.main()

function openWindow(view: WebKit2.WebView, options: WindowOptions) {
  const main = createWindow(view, options, host)
  const { icon } = options
  guardNavigation(view, host)
  trimContextMenu(view)
  showPageNotices(view, notify, { icon, comeForward: main.show })
  saveDownloads(view, main.window)
  // Loading starts after the navigation guard and the download handler are attached, so that they
  // cover the first page too.
  view.load_uri(HOME)
  return { ...main, icon, ...steerByPointer(view, main.window) }
}
