import GLib from 'gi://GLib?version=2.0'
import type WebKit2 from 'gi://WebKit2?version=4.1'
import { call, listen, sessionBus } from './bus.ts'

const SERVICE = {
  name: 'org.freedesktop.Notifications',
  path: '/org/freedesktop/Notifications',
  type: 'org.freedesktop.Notifications',
}

interface Notice {
  title: string
  body: string
  icon: string
  /** Replaces the visible notification with the same tag. */
  tag?: string | null
  onClick: () => void
}

/**
 * Shows notifications through the desktop's own service. `onToken` receives the token of a click, without which the
 * desktop does not let the window come to the front.
 */
export function createNotifier(onToken: (token: string) => void) {
  /** The click handler of each notification, by its number in the service. */
  const clicks = new Map<number, () => void>()
  const tags = new Map<string, number>()
  let listening = false

  /** Rejects if the desktop has no such service. */
  return async function notify({ title, body, icon, tag, onClick }: Notice) {
    const bus = sessionBus()
    if (!listening) {
      listening = true
      listen(bus, SERVICE, 'ActivationToken', (_: number, token: string) => onToken(token))
      listen(bus, SERVICE, 'ActionInvoked', (number: number) => {
        clicks.get(number)?.()
        clicks.delete(number)
      })
    }
    const notice = new GLib.Variant('(susssasa{sv}i)', [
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
    const [number] = (await call(bus, SERVICE, 'Notify', notice)) as [number]
    clicks.set(number, onClick)
    if (tag) tags.set(tag, number)
  }
}

/** Shows the notifications of the web page in the same way as those of the host. */
export function showPageNotices(
  view: WebKit2.WebView,
  notify: ReturnType<typeof createNotifier>,
  { icon, comeForward }: { icon: string; comeForward: () => void },
) {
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
