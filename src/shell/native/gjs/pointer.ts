import Gdk from 'gi://Gdk?version=3.0'
import type Gtk from 'gi://Gtk?version=3.0'
import type WebKit2 from 'gi://WebKit2?version=4.1'
import { askForThumb } from './view.ts'

/** How close to the window's border a press resizes the window, in pixels. */
const BORDER = 6
/** How far the pointer must move before it drags the window, in pixels, so that a click does not move it. */
const THRESHOLD = 4
const { WindowEdge, WindowState } = Gdk
const EDGES = [
  [WindowEdge.NORTH_WEST, WindowEdge.NORTH, WindowEdge.NORTH_EAST],
  [WindowEdge.WEST, null, WindowEdge.EAST],
  [WindowEdge.SOUTH_WEST, WindowEdge.SOUTH, WindowEdge.SOUTH_EAST],
]
/** In the order of `Gdk.WindowEdge`. */
const CURSORS = ['nw', 'n', 'ne', 'w', 'e', 'sw', 's', 'se'].map((side) => `${side}-resize`)

/** Resizes the frameless window at its edges, and moves it when the web page reports a press on a drag handle. */
export function steerByPointer(view: WebKit2.WebView, window: Gtk.Window) {
  let press: [x: number, y: number, time: number] | null = null
  let onHandle = false
  let pageCursor: Gdk.Cursor | null = null
  let shown: Gdk.WindowEdge | null = null
  /** Whether the pointer is on the thumb of the scroll bar, which lies under the right edge of the window. */
  let onThumb = false
  /**
   * Whether the web page is still handling a press of the right button. WebKit would drop a release in the meantime,
   * and the next press with it, so the release waits.
   */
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

  /**
   * When a drag takes over the pointer, WebKit does not get the release and would take the next press for a second
   * button. This sends the missing release.
   */
  const endPress = () => {
    press = null
    view.event(Gdk.Event.new(Gdk.EventType.BUTTON_RELEASE))
  }
  view.connect('drag-end', endPress)

  view.connect('button-press-event', (_, rawEvent) => {
    const event = rawEvent as unknown as Gdk.Event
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
  view.connect('button-release-event', (_, rawEvent) => {
    press = null
    const event = rawEvent as unknown as Gdk.Event
    if (!opening || event.get_button()[1] !== 3) return false
    release = event.copy()
    return true
  })
  view.connect('motion-notify-event', (_, rawEvent) => {
    const event = rawEvent as unknown as Gdk.Event
    // After moving or resizing the window, the window manager keeps the release.
    if (!(event.get_state()[1] & Gdk.ModifierType.BUTTON1_MASK)) press = null
    if (!press) {
      const edge = edgeAt(event)
      const [, x, y] = event.get_coords()
      if (edge === WindowEdge.EAST) {
        askForThumb(view, x, y, (isOnThumb) => {
          onThumb = isOnThumb
          if (isOnThumb) showCursorOf(null)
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
    /** Call this when the web page reports that the current press is on a drag handle. */
    grabHandle() {
      onHandle = true
    },
    /** Call this when the web page has handled a press of the right button. */
    endOpening() {
      opening = false
      if (release) view.event(release)
      release = null
    },
  }
}
