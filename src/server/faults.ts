import type { App } from './context.ts'
import { Refusal, refusal } from './errors.ts'

/** What tests may make go wrong, at any time while the server runs. It exists only where tests pass it in. */
export interface Faults {
  /** Milliseconds before each request is taken up. */
  delay?: number | undefined
  /** The status to refuse a request with, or nothing to let it through. */
  refuse?: ((method: string, path: string) => number | undefined) | undefined
  /** The message of a server in maintenance. */
  maintenance?: string | undefined
}

export function addFaults(app: App, faults: Faults) {
  app.addHook('onRequest', async ({ method, url }) => {
    if (faults.delay) await new Promise((resolve) => setTimeout(resolve, faults.delay))
    if (faults.maintenance !== undefined) {
      throw new Refusal(503, { code: 'maintenance', detail: faults.maintenance })
    }
    const status = faults.refuse?.(method, url.split('?')[0] ?? url)
    if (status) throw refusal(status, 'Refused by the test.')
  })
}
