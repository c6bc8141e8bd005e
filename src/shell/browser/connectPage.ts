import type { EventName, Operation } from '../../bridge/contract.ts'
import type { createBridge as CreateBridge } from '../../bridge/createBridge.ts'
import type { createProver as CreateProver } from './proof.ts'

/** The messages that the web page sends to the host over the WebSocket, and those that it receives. */
export type FromPage =
  | { kind: 'call'; id: number; operation: Operation; args: unknown[] }
  | { kind: 'shown'; id: number; shown: boolean }
  | { kind: 'clicked'; id: number }
  | { kind: 'blocked' }

export type ToPage =
  | { kind: 'answer'; id: number; result?: unknown; error?: string }
  | { kind: 'event'; event: EventName; payload: unknown }
  | { kind: 'open'; address: string }
  | { kind: 'notify'; id: number; title: string; body: string }

interface Store {
  getItem(name: string): string | null
  setItem(name: string, text: string): void
}

/** The browser APIs that the script below uses. This code is type-checked for Node.js, which does not have them. */
interface Browser {
  open(address: string, target: string): { opener: unknown } | null
  focus(): void
  document: { currentScript: { src: string } }
  history: { replaceState(state: null, title: string, address: string): void }
  localStorage: Store
  sessionStorage: Store
  location: { hash: string; replace(address: string): void }
  reportError(error: unknown): void
  addEventListener(event: string, handler: () => void, options: { capture: boolean; once: boolean }): void
  Notification?: {
    new (title: string, options: { body: string }): { onclick: (() => void) | null }
    permission: 'default' | 'granted' | 'denied'
    requestPermission(): Promise<'default' | 'granted' | 'denied'>
  }
}

/**
 * Creates the object `nuvra` in a browser tab. The host may restart while the tab is open: requests then wait and are
 * sent again. Until then, another program may have the host's port, so nothing is sent before the host has proved who
 * it is.
 *
 * The browser gets the source text of this function, so it must not use anything from outside itself.
 */
export function connectPage(
  createBridge: typeof CreateBridge,
  createProver: typeof CreateProver,
  address: string,
  apiBase: string,
  platform: string,
): void {
  /** How long `waitForHost` waits for the host before it rejects. */
  const timeout = 10_000
  const page = globalThis as unknown as Browser & Omit<typeof globalThis, keyof Browser>
  const waiting = new Map<
    number,
    { text: string; resolve: (value: unknown) => void; reject: (e: Error) => void }
  >()
  const listeners = new Map<string, Set<(payload: unknown) => void>>()
  /** The connection to the host, set once the host has proved who it is. */
  let socket: WebSocket | undefined
  let waitingForHost: (() => void)[] = []
  let disconnectedAt = performance.now()
  let last = 0
  let hasAsked = false

  const send = (message: FromPage) => {
    if (socket?.readyState === 1) socket.send(JSON.stringify(message))
  }

  /**
   * Browsers only let a web page ask for this permission after a click. When a reminder is due, it is too late to ask.
   */
  function askForPermission() {
    if (hasAsked || page.Notification?.permission !== 'default') return
    hasAsked = true
    const ask = () => void page.Notification?.requestPermission()
    page.addEventListener('click', ask, { capture: true, once: true })
  }

  async function notify(id: number, title: string, body: string) {
    const { Notification } = page
    let shown = false
    if (Notification) {
      if (Notification.permission === 'default') await Notification.requestPermission()
      shown = Notification.permission === 'granted'
      if (shown) {
        new Notification(title, { body }).onclick = () => {
          page.focus()
          send({ kind: 'clicked', id })
        }
      }
    }
    send({ kind: 'shown', id, shown })
  }

  function receive(message: ToPage) {
    if (message.kind === 'answer') {
      const call = waiting.get(message.id)
      waiting.delete(message.id)
      if (message.error === undefined) call?.resolve(message.result)
      else call?.reject(new Error(message.error))
    } else if (message.kind === 'event') {
      for (const listener of [...(listeners.get(message.event) ?? [])]) {
        try {
          listener(message.payload)
        } catch (error) {
          page.reportError(error)
        }
      }
    } else if (message.kind === 'open') {
      // With "noopener", `open` would return null even if the browser has not blocked the tab.
      const tab = page.open(message.address, '_blank')
      if (tab) tab.opener = null
      else send({ kind: 'blocked' })
    } else {
      void notify(message.id, message.title, message.body)
    }
  }

  /**
   * Returns the key from the invitation, or the stored one. If local storage is full, the key is lost when the tab
   * closes, and if session storage is full as well, when the tab reloads.
   */
  function findKey() {
    const [, invited] = page.document.currentScript.src.split('#')
    if (invited) page.history.replaceState(null, '', `/${page.location.hash}`)
    let key = invited ?? null
    for (const store of ['localStorage', 'sessionStorage'] as const) {
      try {
        if (invited) page[store].setItem('nuvra-key', invited)
        key ??= page[store].getItem('nuvra-key')
      } catch {
        // The other storage may still work.
      }
    }
    return key
  }

  /** `isDirect` means that the host already had its port before this connection was opened. */
  function connect(prove: ReturnType<typeof CreateProver>, isDirect: boolean) {
    const number = crypto.randomUUID()
    const newSocket = new WebSocket(`${address}?number=${number}`)
    newSocket.onmessage = async (event) => {
      const proof = await prove(String(event.data), number).catch(() => null)
      // The connection may have closed in the meantime.
      if (!proof || newSocket.readyState !== 1) {
        newSocket.close()
        return
      }
      if (!isDirect) {
        // Another program may have had the port until now and may be relaying what the host sends. By now the host has
        // the port, so a new connection reaches the host itself.
        newSocket.onclose = null
        newSocket.close()
        connect(prove, true)
        return
      }
      newSocket.onmessage = (event) => receive(JSON.parse(String(event.data)) as ToPage)
      newSocket.send(proof)
      for (const { text } of waiting.values()) newSocket.send(text)
      socket = newSocket
      for (const resolve of waitingForHost) resolve()
      waitingForHost = []
    }
    newSocket.onclose = () => {
      if (socket === newSocket) disconnectedAt = performance.now()
      setTimeout(pollHost, 500, prove)
    }
  }

  /** Waits for the host with `fetch`: after failed WebSockets, browsers delay the next ones more and more. */
  function pollHost(prove: ReturnType<typeof CreateProver>) {
    fetch(address.replace('ws', 'http'), { credentials: 'omit' }).then(
      () => connect(prove, false),
      () => setTimeout(pollHost, 500, prove),
    )
  }
  const key = findKey()
  if (key) connect(createProver(key, `${address} ${apiBase}`), true)
  // This address tells the user how to get access.
  else page.location.replace('/?key=')

  Object.defineProperty(page, 'nuvra', {
    enumerable: true,
    value: createBridge(
      {
        request: (operation, args) =>
          new Promise((resolve, reject) => {
            const id = ++last
            const text = JSON.stringify({ kind: 'call', id, operation, args } satisfies FromPage)
            waiting.set(id, { text, resolve, reject })
            if (socket?.readyState === 1) socket.send(text)
            if (operation === 'reminders:set' && (args[0] as unknown[]).length > 0) askForPermission()
          }),
        subscribe: (event, handler) => {
          const own = (payload: unknown) => handler(payload)
          listeners.set(event, (listeners.get(event) ?? new Set()).add(own))
          return () => void listeners.get(event)?.delete(own)
        },
      },
      {
        platform,
        window: false,
        waitForHost: () =>
          socket?.readyState === 1
            ? undefined
            : new Promise((resolve, reject) => {
                waitingForHost.push(resolve)
                setTimeout(
                  reject,
                  disconnectedAt + timeout - performance.now(),
                  new TypeError('Nuvra is away.'),
                )
              }),
      },
    ),
  })
}
