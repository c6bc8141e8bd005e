import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import WebKit2 from 'gi://WebKit2?version=4.1'
import type { WindowOptions } from '../../port.ts'
import type { Host } from './host.ts'

/** How long the window waits for visible content after the web page has loaded. Then it is shown anyway. */
const CONTENT_TIMEOUT_MS = 1000

export function createWindow(view: WebKit2.WebView, options: WindowOptions, host: Host) {
  const { width, height, minWidth, minHeight, background, icon, hidden } = options
  const window = new Gtk.Window({
    title: 'Nuvra',
    decorated: false,
    default_width: width,
    default_height: height,
  })
  window.set_icon_from_file(icon)
  const limits = new Gdk.Geometry()
  limits.min_width = minWidth
  limits.min_height = minHeight
  window.set_geometry_hints(null, limits, Gdk.WindowHints.MIN_SIZE)
  paintBackground(window, view, background)
  window.add(view)

  // Lays out the web page before the window is shown. Otherwise its viewport would be 0 by 0 at first.
  view.show()
  window.realize()
  view.size_allocate(new Gdk.Rectangle({ x: 0, y: 0, width, height }))

  let fullScreen = false
  let minimized = false
  const report = () =>
    host.send('stateChanged', {
      visible: window.visible && !minimized,
      maximized: window.is_maximized,
      fullScreen,
    })
  report()
  window.connect('notify::visible', report)
  window.connect('notify::is-maximized', () => {
    report()
    host.send('maximizedChanged', window.is_maximized)
  })
  const hasState = (state: Gdk.WindowState) => Boolean((window.get_window()?.get_state() ?? 0) & state)
  window.connect('window-state-event', () => {
    const now = hasState(Gdk.WindowState.FULLSCREEN)
    if (now === fullScreen) return false
    fullScreen = now
    report()
    return false
  })
  window.connect('delete-event', () => {
    host.send('closeRequested')
    return true
  })
  // The window was destroyed from outside. Without it, this process would only keep the next start from opening one.
  window.connect('destroy', () => Gtk.main_quit())

  let waiting = !hidden
  // The position of a hidden window, since the window manager forgets it.
  let place: [number, number] | null = null
  const restorePosition = () => place && window.move(...place)
  const hide = () => {
    if (window.visible) place = window.get_position()
    window.hide()
  }
  window.connect('notify::is-active', () => {
    if (!window.is_active || !minimized) return
    minimized = false
    report()
  })
  const iconify = () => {
    minimized = true
    window.iconify()
    report()
  }
  const show = () => {
    waiting = false
    // On Wayland only the user can restore a minimised window. A program can still show one that was hidden.
    if (minimized) hide()
    restorePosition()
    window.deiconify()
    window.show()
    restorePosition()
    place = null
    window.present()
  }
  const showFirst = () => {
    if (waiting) show()
  }
  view.connect('load-changed', (_, event) => {
    if (waiting && event === WebKit2.LoadEvent.FINISHED) setTimeout(showFirst, CONTENT_TIMEOUT_MS)
  })

  return {
    window,
    show,
    /** Call this when the web page has its first visible content. */
    showFirst,
    hide,
    minimize() {
      waiting = false
      iconify()
      if (window.visible) return
      restorePosition()
      window.show()
      const clock = window.get_frame_clock()
      if (!clock || hasState(Gdk.WindowState.ICONIFIED)) return
      // Wayland only minimises windows that have been painted.
      const paintHandler = clock.connect('after-paint', () => {
        clock.disconnect(paintHandler)
        iconify()
      })
    },
    toggleMaximized: () => (window.is_maximized ? window.unmaximize() : window.maximize()),
  }
}

/** Sets the background of the window and the web view. Both are painted before the web page and would flash white. */
function paintBackground(window: Gtk.Window, view: WebKit2.WebView, color: string) {
  const style = new Gtk.CssProvider()
  style.load_from_data(new TextEncoder().encode(`window { background: ${color} }`))
  window.get_style_context().add_provider(style, Gtk.STYLE_PROVIDER_PRIORITY_APPLICATION)
  const rgba = new Gdk.RGBA()
  rgba.parse(color)
  view.set_background_color(rgba)
}
