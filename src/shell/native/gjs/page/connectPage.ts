declare global {
  var nuvraEmit: ((event: string) => void) | undefined
  var nuvraSave: (() => Promise<void>) | undefined
  var nuvraOnThumb: ((x: number, y: number) => boolean) | undefined
  interface Window {
    webkit: { messageHandlers: { host: { postMessage(message: string): Promise<string> } } }
  }
}

/**
 * Runs in an isolated script world, the only one that can send messages to the window process. It passes on the
 * messages of the bridge, and reports presses on drag handles, right clicks and the first visible content.
 *
 * The web view gets the source text of this function, so it must not use anything from outside itself.
 */
export function connectPage() {
  const host = window.webkit.messageHandlers.host
  const send = (kind: string, text = '') => host.postMessage(kind + ' ' + text)
  let port: EventTarget | null = null

  addEventListener(
    'nuvra-port',
    (event) => {
      event.stopImmediatePropagation()
      port = (event as MouseEvent).relatedTarget
      port?.addEventListener('call', (call) => {
        const { detail } = call as CustomEvent<string>
        void send('call', detail).then((answer) =>
          port?.dispatchEvent(new CustomEvent('answer', { detail: answer })),
        )
      })
    },
    { once: true },
  )
  dispatchEvent(new Event('nuvra-ready'))
  globalThis.nuvraEmit = (event) => port?.dispatchEvent(new CustomEvent('event', { detail: event }))
  // A web page with unsaved changes cancels "pagehide", and sends "nuvra-saved" when it has saved them.
  globalThis.nuvraSave = () =>
    new Promise((resolve) => {
      addEventListener('nuvra-saved', () => resolve(), { once: true })
      if (dispatchEvent(new Event('pagehide', { cancelable: true }))) resolve()
    })

  const reportContent = () => {
    if (!document.body.innerText.trim()) return
    changes.disconnect()
    void send('rendered')
  }
  const changes = new MutationObserver(reportContent)
  addEventListener('DOMContentLoaded', () => {
    changes.observe(document.body, { childList: true, subtree: true })
    reportContent()
  })

  // WebKit has no keys for undo and redo here: with GTK, every program has to handle them itself.
  addEventListener(
    'keydown',
    (event) => {
      const { target, ctrlKey, shiftKey, altKey } = event
      const key = event.key.toLowerCase()
      if (!ctrlKey || altKey || (key !== 'z' && key !== 'y')) return
      if (!(target instanceof Element && target.matches('input, textarea, [contenteditable]'))) return
      // The handlers of the web page run first and may prevent this.
      setTimeout(() => {
        // Nothing else can use the undo history of a text field.
        // eslint-disable-next-line @typescript-eslint/no-deprecated
        if (!event.defaultPrevented) document.execCommand(key === 'y' || shiftKey ? 'redo' : 'undo')
      })
    },
    true,
  )

  // No API says where the thumb of a scroll bar is, so its place is calculated.
  globalThis.nuvraOnThumb = (x, y) => {
    const box = document.elementFromPoint(x, y)
    if (!box) return false
    const { clientHeight: track, scrollHeight, scrollTop, clientLeft, clientTop, clientWidth } = box
    const { left, top } = box.getBoundingClientRect()
    if (scrollHeight <= track || x < left + clientLeft + clientWidth) return false
    const length = Math.max(track ** 2 / scrollHeight, 40)
    const start = top + clientTop + (scrollTop / (scrollHeight - track)) * (track - length)
    return y >= start && y < start + length
  }

  // Sent after the web page has handled the event and may have opened its own menu.
  addEventListener('contextmenu', () => setTimeout(() => void send('menu')), true)

  let onHandle = false
  addEventListener(
    'mousedown',
    (event) => {
      const { target } = event
      onHandle =
        event.button === 0 &&
        target instanceof Element &&
        getComputedStyle(target).getPropertyValue('--app-region').trim() === 'drag'
      if (!onHandle) return
      event.preventDefault()
      // Every second press in a row makes a double click.
      void send(event.detail % 2 === 0 ? 'toggle' : 'drag')
    },
    true,
  )
  // The web page would handle a double click on a drag handle as well, as it has to in other shells. When this event
  // arrives, the window may have moved away from the pointer, so the earlier press counts.
  addEventListener('dblclick', (event) => onHandle && event.stopImmediatePropagation(), true)
}
