import type { Operation, Operations } from '../bridge/contract.ts'

/** The host's handler for each request of the web page. The arguments may be anything, so every handler checks them. */
type Requests = {
  [O in Operation]: (...args: unknown[]) => Operations[O]['result'] | Promise<Operations[O]['result']>
}

/** The handlers of one group, such as `Group<'auth'>`. */
export type Group<Name extends string> = Pick<Requests, Extract<Operation, `${Name}:${string}`>>

export async function handleRequest(requests: Requests, operation: string, args: unknown): Promise<unknown> {
  if (!Object.hasOwn(requests, operation)) throw new Error('There is no such request.')
  return requests[operation as Operation](...(Array.isArray(args) ? (args as unknown[]) : []))
}
