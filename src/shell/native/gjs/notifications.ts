import Gio from 'gi://Gio?version=2.0'
import GLib from 'gi://GLib?version=2.0'
import type WebKit2 from 'gi://WebKit2?version=4.1'

const NAME = 'org.freedesktop.Notifications'
const PATH = '/org/freedesktop/Notifications'

interface Notice {
  title: string
  body: string
  icon: string
  /** Takes the place of the notice on screen with the same tag. */
  tag?: string | null
  onClick: () => void
}

let bus: Gio.DBusConnection | undefined
/** What a click on each notice does, by the service's number. */
const clicks = new Map<number, () => void>()
const tags = new Map<string, number>()

/** Shows a notice by the desktop's own service; fails when there is none. */
export async function notify({ title, body, icon, tag, onClick }: Notice) {
  const session = (bus ??= connect())
  const values = new GLib.Variant('(susssasa{sv}i)', [
    'Nuvra',
    (tag && tags.get(tag)) || 0,
    icon,
    title,
    // The body is markup, the title is not.
    GLib.markup_escape_text(body, -1),
    ['default', 'Open'],
    { 'desktop-entry': new GLib.Variant('s', 'nuvra') },
    -1,
  ])
  const result = await new Promise<Gio.AsyncResult>((resolve) => {
    const { NONE } = Gio.DBusCallFlags
    session.call(NAME, PATH, NAME, 'Notify', values, null, NONE, 5000, null, (_, result) => resolve(result))
  })
  const [number] = session.call_finish(result).deepUnpack() as [number]
  clicks.set(number, onClick)
  if (tag) tags.set(tag, number)
}

function connect() {
  const session = Gio.bus_get_sync(Gio.BusType.SESSION, null)
  const { NONE } = Gio.DBusSignalFlags
  session.signal_subscribe(NAME, NAME, 'ActionInvoked', PATH, null, NONE, (...[, , , , , values]) => {
    const [number] = values.deepUnpack() as [number]
    clicks.get(number)?.()
    clicks.delete(number)
  })
  return session
}

/** The page's own notices look and act like the host's. */
export function showPageNotices(view: WebKit2.WebView, icon: string, comeForward: () => void) {
  view.connect('show-notification', (_, notice) => {
    const onClick = () => {
      comeForward()
      notice.clicked()
    }
    const [title, body, tag] = [notice.get_title(), notice.get_body(), notice.get_tag()]
    notify({ title, body, tag, icon, onClick }).catch(() => notice.close())
    return true
  })
}
