import WebKit2 from 'gi://WebKit2?version=4.1'
import type { Host } from './host.ts'

/** Asks the host about every navigation, and never opens a second window. */
export function guardNavigation(view: WebKit2.WebView, host: Host) {
  view.connect('decide-policy', (_, decision, type) => {
    if (type === WebKit2.PolicyDecisionType.RESPONSE) return false
    const action = (decision as unknown as WebKit2.NavigationPolicyDecision).get_navigation_action()
    const to = action.get_request().get_uri()
    // A file that the web page has created and offers as a download.
    if (/^(blob|data):/.test(to)) {
      decision.download()
      return true
    }
    const kind = type === WebKit2.PolicyDecisionType.NEW_WINDOW_ACTION ? 'new-window' : 'navigate'
    host.request('navigate', kind, view.get_uri(), to).then(
      (answer) => (answer === 'allow' ? decision.use() : decision.ignore()),
      () => decision.ignore(),
    )
    return true
  })
  // `window.open` triggers only this event, not "decide-policy".
  view.connect('create', (_, action) => {
    host.send('navigate', 'new-window', view.get_uri(), action.get_request().get_uri())
    return null as unknown as WebKit2.WebView
  })
}
