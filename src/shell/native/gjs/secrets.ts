import Gio from 'gi://Gio?version=2.0'

/** Reading is either quick or fails. Before writing, the user may have to unlock the key store. */
const READ_MS = 2_000
const WRITE_MS = 30_000

/** Both reject if the desktop has no key store, or if it does not respond in time. Null may mean that it is locked. */
export async function readSecret(name: string) {
  const { Secret, schema } = await keyStore()
  const found = await inTime(READ_MS, (limit, done) => Secret.password_lookup(schema, { name }, limit, done))
  return Secret.password_lookup_finish(found)
}

export async function writeSecret(name: string, value: string) {
  const { Secret, schema } = await keyStore()
  const stored = await inTime(WRITE_MS, (limit, done) =>
    Secret.password_store(schema, { name }, Secret.COLLECTION_DEFAULT, `Nuvra ${name}`, value, limit, done),
  )
  return Secret.password_store_finish(stored)
}

/** Loaded on first use, so that the window does not wait for the library, and opens even if it is missing. */
async function keyStore() {
  const { default: Secret } = await import('gi://Secret?version=1')
  const schema = Secret.Schema.new('Nuvra', Secret.SchemaFlags.NONE, {
    name: Secret.SchemaAttributeType.STRING,
  })
  return { Secret, schema }
}

async function inTime(
  ms: number,
  start: (limit: Gio.Cancellable, done: (source: unknown, result: Gio.AsyncResult) => void) => void,
) {
  const limit = new Gio.Cancellable()
  const timer = setTimeout(() => limit.cancel(), ms)
  const result = await new Promise<Gio.AsyncResult>((resolve) => start(limit, (_, result) => resolve(result)))
  clearTimeout(timer)
  return result
}
