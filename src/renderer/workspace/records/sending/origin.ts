import type { Precedence } from '../merge/carryRow'

/** What a change does where others have been at work since it was made. */
interface Manner extends Precedence {
  /** Rows that it removes go also when they have written into them. */
  clears: boolean
  /** When they have deleted the row, the user hears of it; otherwise only of what was written into it. */
  reports: boolean
}

/** Where a sending comes from. */
export type Origin = 'made' | 'retried' | 'resumed' | 'turned'

export const MANNERS: Readonly<Record<Origin, Manner>> = {
  /** Somebody makes it at this moment. */
  made: { wins: true, adds: true, clears: true, reports: true },
  /** It was refused, and the user has it sent again. */
  retried: { wins: false, adds: true, clears: false, reports: true },
  /** An earlier page has left it behind. */
  resumed: { wins: false, adds: true, clears: false, reports: false },
  /** It is undone or redone. */
  turned: { wins: false, adds: false, clears: true, reports: false },
}
