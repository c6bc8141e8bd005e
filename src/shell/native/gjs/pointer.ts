import Gdk from 'gi://Gdk?version=3.0'
import type Gtk from 'gi://Gtk?version=3.0'
import type WebKit2 from 'gi://WebKit2?version=4.1'
import { askForThumb } from './view.ts'

/** How far from the window's border a press still resizes it. */
const BORDER = 6
/** How far a pressed pointer travels before it moves the window, so that clicks stay clicks. */
const THRESHOLD = 4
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
  let press: [x: number, y: number, time: number] | null = null
  let onHandle = false
  let pageCursor: Gdk.Cursor | null = null
  let shown: Gdk.WindowEdge | null = null
  /** The pointer is on the thumb of the scroll bar that lies under the right edge. */
  let onThumb = false
  /** The page has yet to answer a right press. WebKit drops a release that comes meanwhile, and the next press with it. */
  let opening = false
  let release: Gdk.Event | null = null

  const edgeAt = (event: Gdk.Event) => {
    const state = window.get_window()?.get_state() ?? 0
    if (state & (WindowState.MAXIMIZED | WindowState.FULLSCREEN)) return null
    const [, x, y] = event.get_coords()
    const [width, height] = window.get_size()
    const third = (at: number, size: number) => (at < BORDER ? 0 : at >= size - BORDER ? 2 : 1)
    return EDGES[third(y, height)]?.[third(x, width)] ?? null
  }
  const freeEdge = (edge: Gdk.WindowEdge | null) => (edge === WindowEdge.EAST && onThumb ? null : edge)

  const showCursorOf = (edge: Gdk.WindowEdge | null) => {
    if (edge === shown) return
    const surface = view.get_window()
    if (shown === null) pageCursor = surface?.get_cursor() ?? null
    shown = edge
    const name = edge === null ? undefined : CURSORS[edge]
    surface?.set_cursor(name ? Gdk.Cursor.new_from_name(view.get_display(), name) : pageCursor)
  }

  /** Whoever takes over a pressed pointer keeps its release, and WebKit takes the next press for one more button. */
  const endPress = () => {
    press = null
    view.event(Gdk.Event.new(Gdk.EventType.BUTTON_RELEASE))
  }
  view.connect('drag-end', endPress)

  view.connect('button-press-event', (_, given) => {
    const event = given as unknown as Gdk.Event
    const [, x, y] = event.get_root_coords()
    const time = event.get_time()
    onHandle = false
    press = event.get_button()[1] === 1 ? [x, y, time] : null
    opening = event.get_button()[1] === 3
    release = null
    const edge = press && freeEdge(edgeAt(event))
    if (edge === null) return false
    window.begin_resize_drag(edge, 1, x, y, time)
    return true
  })
  view.connect('button-release-event', (_, given) => {
    press = null
    const event = given as unknown as Gdk.Event
    if (!opening || event.get_button()[1] !== 3) return false
    release = event.copy()
    return true
  })
  view.connect('motion-notify-event', (_, given) => {
    const event = given as unknown as Gdk.Event
    // The window manager keeps the release of a button that it took over.
    if (!(event.get_state()[1] & Gdk.ModifierType.BUTTON1_MASK)) press = null
    if (!press) {
      const edge = edgeAt(event)
      const [, x, y] = event.get_coords()
      if (edge === WindowEdge.EAST) {
        askForThumb(view, x, y, (there) => {
          onThumb = there
          if (there) showCursorOf(null)
        })
      }
      const free = freeEdge(edge)
      showCursorOf(free)
      return free !== null
    }
    const [, x, y] = event.get_root_coords()
    if (!onHandle || Math.hypot(x - press[0], y - press[1]) < THRESHOLD) return false
    window.begin_move_drag(1, ...press)
    endPress()
    return true
  })

  return {
    /** The page says that the present press is on a handle. */
    grabHandle() {
      onHandle = true
    },
    /** The page has answered a right press. */
    endOpening() {
      opening = false
      if (release) view.event(release)
      release = null
    },
  }
}
