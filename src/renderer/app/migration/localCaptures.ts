import { emptyCapture, type Capture } from '@/features/capture/model'
import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:mock:quick-capture'
const HOUR = 3_600_000

function examples(): Capture[] {
  const now = Date.now()
  const example = (id: string, hoursAgo: number, fields: Partial<Capture>) =>
    emptyCapture({ id, createdAt: new Date(now - hoursAgo * HOUR).toISOString(), isSample: true, ...fields })
  return [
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
}

/**
 * Returns the captures that older versions stored on this machine. If the inbox was never opened, these are its
 * examples.
 */
export function readLocalCaptures(): Capture[] {
  const stored = readJson(KEY)
  if (Array.isArray(stored)) return stored as Capture[]
  const captures = examples()
  // Stored, so that the next attempt finds the same captures.
  writeJson(KEY, captures)
  return captures
}
