import type { App } from './context.ts'
import { Refusal, refusal } from './errors.ts'

/** Failures that tests can cause. They may change this object while the server runs. */
export interface Faults {
  /** The milliseconds by which each request is delayed. */
  delay?: number | undefined
  /** Returns the status with which to refuse a request, or undefined to let it through. */
  refuse?: ((method: string, path: string) => number | undefined) | undefined
  /** If set, the server reports maintenance, with this message. */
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
