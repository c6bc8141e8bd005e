import type { PageTypeId } from './types'

/** A page type that lacked its switch would keep in memory what its users write. */
type Switched = Exclude<PageTypeId, 'dashboard'> | 'spaces' | 'quickCapture'

/**
 * Which data modules talk to the server. Rows are kept per page, so a page has to exist on the server before any
 * row of it can: `spaces` is switched on before any other.
 */
const USE_REAL_API: Readonly<Record<Switched, boolean>> = {
  spaces: true,
  tasks: true,
  habits: true,
  goals: true,
  calendar: true,
  notes: true,
  quickCapture: true,
  budget: true,
  bookshelf: true,
  focus: true,
  trips: true,
}

/** The implementation that a data module uses; a feature without a switch stays in memory. */
export function pickProvider<T>(feature: string, { mock, api }: { mock: T; api: T }): T {
  const switches: Readonly<Record<string, boolean>> = USE_REAL_API
  return switches[feature] === true ? api : mock
}
