import type { BridgeLink, createBridge as CreateBridge } from '../../../../bridge/object.ts'

/**
 * Runs in the page's own world before any of its scripts, and puts the object `nuvra` there. Messages pass through
 * events of one detached element that only the two scripts know. Sent as text, so it uses nothing from outside itself.
 */
export function installBridge(createBridge: typeof CreateBridge, platform: string) {
  const { parse, stringify } = JSON
  const port = document.createElement('i')
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>()
  const listeners = new Map<string, Set<(payload: unknown) => void>>()
  let last = 0

  const request: BridgeLink['request'] = (operation, args) =>
    new Promise((resolve, reject) => {
      waiting.set(++last, { resolve, reject })
      port.dispatchEvent(new CustomEvent('call', { detail: stringify({ id: last, operation, args }) }))
    })
  const subscribe: BridgeLink['subscribe'] = (event, handler) => {
    const own = (payload: unknown) => handler(payload)
    listeners.set(event, (listeners.get(event) ?? new Set()).add(own))
    return () => void listeners.get(event)?.delete(own)
  }

  port.addEventListener('answer', (event) => {
    const { id, result, error } = parse((event as CustomEvent<string>).detail) as BridgeAnswer
    const call = waiting.get(id)
    waiting.delete(id)
    if (error === undefined) call?.resolve(result)
    else call?.reject(new Error(error))
  })
  port.addEventListener('event', (event) => {
    const { name, payload } = parse((event as CustomEvent<string>).detail) as BridgeEvent
    for (const listener of [...(listeners.get(name) ?? [])]) {
      try {
        listener(payload)
      } catch (error) {
        reportError(error)
      }
    }
  })

  // Which of the two worlds starts first is not fixed; giving the element twice serves both orders.
  const give = () => dispatchEvent(new MouseEvent('nuvra-port', { relatedTarget: port }))
  addEventListener('nuvra-ready', give, { once: true })
  give()

  Object.defineProperty(window, 'nuvra', {
    value: createBridge({ request, subscribe }, { platform, window: true }),
    enumerable: true,
  })
}

interface BridgeAnswer {
  id: number
  result?: unknown
  error?: string
}

interface BridgeEvent {
  name: string
  payload: unknown
}
