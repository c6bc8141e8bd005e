declare global {
  var nuvraEmit: ((event: string) => void) | undefined
  var nuvraLeave: (() => Promise<void>) | undefined
  var nuvraOnThumb: ((x: number, y: number) => boolean) | undefined
  interface Window {
    webkit: { messageHandlers: { host: { postMessage(message: string): Promise<string> } } }
  }
}

/**
 * Runs in a world of its own, the only one that holds the way out of the page. It passes the bridge's messages on and
 * tells when there is something to see, when the window is to move and where a scroll bar is to be taken hold of. Sent as text, so it uses nothing from outside
 * itself.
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
  // A page that has something to save asks for a moment and says when it is done.
  globalThis.nuvraLeave = () =>
    new Promise((resolve) => {
      addEventListener('nuvra-saved', () => resolve(), { once: true })
      if (dispatchEvent(new Event('pagehide', { cancelable: true }))) resolve()
    })

  const look = () => {
    if (!document.body.innerText.trim()) return
    changes.disconnect()
    void send('drawn')
  }
  const changes = new MutationObserver(look)
  addEventListener('DOMContentLoaded', () => {
    changes.observe(document.body, { childList: true, subtree: true })
    look()
  })

  // GTK leaves it to each program to take back what was typed.
  addEventListener(
    'keydown',
    (event) => {
      const { target, ctrlKey, shiftKey, altKey } = event
      const key = event.key.toLowerCase()
      if (!ctrlKey || altKey || (key !== 'z' && key !== 'y')) return
      if (!(target instanceof Element && target.matches('input, textarea, [contenteditable]'))) return
      // The page comes first.
      setTimeout(() => {
        // There is no other way to a field's own history.
        // eslint-disable-next-line @typescript-eslint/no-deprecated
        if (!event.defaultPrevented) document.execCommand(key === 'y' || shiftKey ? 'redo' : 'undo')
      })
    },
    true,
  )

  // Scroll bars tell nobody where their thumb is.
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

  // Once the page has opened its menu, or none.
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
      // A fourth press in a row is a second double click.
      void send(event.detail % 2 === 0 ? 'toggle' : 'drag')
    },
    true,
  )
  // The page has its own answer to a double click on a handle, for shells that leave it to the page. By the time of the
  // event the window may have moved away under the pointer, so the press decides.
  addEventListener('dblclick', (event) => onHandle && event.stopImmediatePropagation(), true)
}
