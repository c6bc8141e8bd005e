import type { Precedence } from '../merge/mergeRow'

/** What a change does where others have been at work since it was made. */
interface ConflictPolicy extends Precedence {
  /** Rows that it removes go also when they have written into them. */
  clears: boolean
  /** When they have deleted the row, the user hears of it; otherwise only of what was written into it. */
  reports: boolean
}

/** Where a sending comes from. */
export type Origin = 'made' | 'retried' | 'resumed' | 'undone'

export const CONFLICT_POLICY: Readonly<Record<Origin, ConflictPolicy>> = {
  /** Somebody makes it at this moment. */
  made: { wins: true, adds: true, clears: true, reports: true },
  /** It was refused, and the user has it sent again. */
  retried: { wins: false, adds: true, clears: false, reports: true },
  /** An earlier window has left it in the outbox. */
  resumed: { wins: false, adds: true, clears: false, reports: false },
  /** It is undone or redone. */
  undone: { wins: false, adds: false, clears: true, reports: false },
}
