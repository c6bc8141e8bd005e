/**
 * Both ends of the channel between the host and the window process. Each line is a JSON object that calls a function by
 * its name. A call with an id gets the response `{id, result}` or `{id, error}`; one without an id gets none.
 */
type Calls<T> = { [K in keyof T]: (...args: never[]) => unknown }

interface Message {
  id?: number
  method?: string
  args?: never[]
  result?: unknown
  error?: string
}

export interface Peer<Theirs extends Calls<Theirs>> {
  request<M extends keyof Theirs>(
    method: M,
    ...args: Parameters<Theirs[M]>
  ): Promise<Awaited<ReturnType<Theirs[M]>>>
  send<M extends keyof Theirs>(method: M, ...args: Parameters<Theirs[M]>): void
  receive: (line: string) => void
  /** Call this when the other process has ended. All pending calls reject. */
  end: () => void
}

export function createPeer<Theirs extends Calls<Theirs>, Mine extends Calls<Mine>>(
  mine: Mine,
  write: (line: string) => void,
): Peer<Theirs> {
  const waiting = new Map<number, { resolve: (value: never) => void; reject: (error: Error) => void }>()
  let last = 0
  let ended = false
  const send = (message: object) => {
    if (!ended) write(JSON.stringify(message) + '\n')
  }

  async function serve(id: number | undefined, method: string, args: never[]) {
    try {
      const result = await mine[method as keyof Mine](...args)
      if (id !== undefined) send({ id, result })
    } catch (error) {
      if (id === undefined) throw error
      send({ id, error: error instanceof Error ? error.message : String(error) })
    }
  }

  return {
    request: (method, ...args) =>
      new Promise((resolve, reject) => {
        if (ended) throw new Error('The window is gone.')
        waiting.set(++last, { resolve, reject })
        send({ id: last, method, args })
      }),
    send: (method, ...args) => send({ method, args }),
    receive(line) {
      const { id, method, args = [], result, error } = JSON.parse(line) as Message
      if (method !== undefined) return void serve(id, method, args)
      const call = waiting.get(id ?? 0)
      waiting.delete(id ?? 0)
      if (error === undefined) call?.resolve(result as never)
      else call?.reject(new Error(error))
    },
    end() {
      ended = true
      for (const call of waiting.values()) call.reject(new Error('The window is gone.'))
      waiting.clear()
    },
  }
}
