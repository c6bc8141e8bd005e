import Gdk from 'gi://Gdk?version=3.0'
import type Gtk from 'gi://Gtk?version=3.0'
import type WebKit2 from 'gi://WebKit2?version=4.1'

/** How far from the window's border a press still resizes it. */
const BORDER = 6
const { WindowEdge, WindowState } = Gdk
const EDGES = [
  [WindowEdge.NORTH_WEST, WindowEdge.NORTH, WindowEdge.NORTH_EAST],
  [WindowEdge.WEST, null, WindowEdge.EAST],
  [WindowEdge.SOUTH_WEST, WindowEdge.SOUTH, WindowEdge.SOUTH_EAST],
]
/** In the order of `Gdk.WindowEdge`. */
const CURSORS = ['nw', 'n', 'ne', 'w', 'e', 'sw', 's', 'se'].map((side) => `${side}-resize`)

/** Resizes the frameless window at its edges, and moves it when the page reports a press on a drag handle. */
export function steerByPointer(view: WebKit2.WebView, window: Gtk.Window) {
  let press: [button: number, x: number, y: number, time: number] | null = null
  let pageCursor: Gdk.Cursor | null = null
  let shown: Gdk.WindowEdge | null = null

  const edgeAt = (event: Gdk.Event) => {
    const state = window.get_window()?.get_state() ?? 0
    if (state & (WindowState.MAXIMIZED | WindowState.FULLSCREEN)) return null
    const [, x, y] = event.get_coords()
    const [width, height] = window.get_size()
    const third = (at: number, size: number) => (at < BORDER ? 0 : at >= size - BORDER ? 2 : 1)
    return EDGES[third(y, height)]?.[third(x, width)] ?? null
  }

  view.connect('button-press-event', (_, given) => {
    const event = given as unknown as Gdk.Event
    const [, x, y] = event.get_root_coords()
    const [, button] = event.get_button()
    const edge = button === 1 ? edgeAt(event) : null
    if (edge === null) press = [button, x, y, event.get_time()]
    else window.begin_resize_drag(edge, button, x, y, event.get_time())
    return edge !== null
  })
  view.connect('button-release-event', () => {
    press = null
    return false
  })
  view.connect('motion-notify-event', (_, given) => {
    const event = given as unknown as Gdk.Event
    const edge = event.get_state()[1] & Gdk.ModifierType.BUTTON1_MASK ? null : edgeAt(event)
    if (edge === shown) return edge !== null
    const surface = view.get_window()
    if (shown === null) pageCursor = surface?.get_cursor() ?? null
    shown = edge
    const cursor =
      edge === null ? pageCursor : Gdk.Cursor.new_from_name(view.get_display(), CURSORS[edge] ?? 'default')
    surface?.set_cursor(cursor)
    return edge !== null
  })

  /** Moves the window with the pointer for as long as its button is down. */
  return function dragByPointer() {
    // A move that begins after the button is up would stick to the pointer until the next click.
    if (press) window.begin_move_drag(...press)
    press = null
  }
}
