/*
 * Implements the capture provider on one stored array, with a short delay in most calls. Each
 * change reads the whole array, edits it and writes it back with no `await` in between, so two
 * calls in the same window can't overwrite each other's change.
 */
import { randomId } from '@/lib/ids'
import { readJson, writeJson } from '@/lib/storage'
import type { CaptureProvider } from './data'
import { emptyCapture, type Capture } from './model'

const KEY = 'nuvra:mock:quick-capture'
const DELAY = 90
const NOW = Date.now()
const HOUR = 3_600_000

/**
 * An `hoursAgo` of 0.1 gives a time 360,000 ms, or six minutes, before the module was loaded.
 */
const example = (id: string, hoursAgo: number, fields: Partial<Capture>) =>
  emptyCapture({ id, createdAt: new Date(NOW - hoursAgo * HOUR).toISOString(), isSample: true, ...fields })

const seed = (): Capture[] => [
  example('qc-1', 0.1, {
    title: 'Call the dentist about Thursday',
    body: 'The appointment clashes with the school concert. Ask for a slot in the morning.',
  }),
  example('qc-2', 3, { body: 'the podcast Mira mentioned, something about tides' }),
  example('qc-3', 20, { body: 'Plan the garden on paper before buying a single plant.' }),
  example('qc-4', 48, { body: 'Lisbon?' }),
  example('qc-5', 144, {
    title: 'Descale the kettle',
    body: 'There is citric acid in the cupboard under the sink. Twenty minutes, then rinse twice.',
    triagedTo: { pageId: 'tasks', pageName: 'Tasks' },
  }),
]

/**
 * The examples are written only if no array is stored. An empty array counts as stored, so they
 * don't return after the last capture is deleted.
 */
function read(): Capture[] {
  const stored = readJson(KEY)
  if (Array.isArray(stored)) return stored as Capture[]
  const examples = seed()
  writeJson(KEY, examples)
  return examples
}

const write = (captures: readonly Capture[]) => void writeJson(KEY, captures)
const wait = () => new Promise((resolve) => setTimeout(resolve, DELAY))

/** The captures of this machine, as one text. */
export const localCaptures: CaptureProvider = {
  async listCaptures() {
    await wait()
    // Newest first: an older `a` gives 1 - 0, which puts it after `b`.
    return read().sort((a, b) => Number(a.createdAt < b.createdAt) - Number(a.createdAt > b.createdAt))
  },
  async createCapture(capture) {
    await wait()
    // Replaces the id that came with the capture, so callers must go on with the returned one.
    const stored = { ...capture, id: randomId('c-') }
    write([stored, ...read()])
    return stored
  },
  async updateCapture(id, patch) {
    await wait()
    const captures = read().map((capture) => (capture.id === id ? { ...capture, ...patch } : capture))
    const changed = captures.find((capture) => capture.id === id)
    if (changed) write(captures)
    // An unknown id writes nothing and gives null.
    return changed ?? null
  },
  async deleteCapture(id) {
    await wait()
    write(read().filter((capture) => capture.id !== id))
    return id
  },
  isAllSample() {
    const captures = read()
    return Promise.resolve(captures.length > 0 && captures.every(({ isSample }) => isSample))
  },
}
