import type { BridgeLink, createBridge as CreateBridge } from '../../../../bridge/createBridge.ts'

/**
 * Runs in the web page's own script world, before its scripts, and creates the object `nuvra` there. Messages are
 * events on a detached element that only this script and the isolated one know.
 *
 * The web view gets the source text of this function, so it must not use anything from outside itself.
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

  // Either of the two scripts may run first, so the element is passed now and again when the other script is ready.
  const passPort = () => dispatchEvent(new MouseEvent('nuvra-port', { relatedTarget: port }))
  addEventListener('nuvra-ready', passPort, { once: true })
  passPort()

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
