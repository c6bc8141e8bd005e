/** What a change does where others have been at work since it was made. */
interface Manner {
  /** What it writes counts more than what they have written; otherwise only what they left alone changes. */
  wins: boolean
  /** Rows that it removes go also when they have written into them. */
  clears: boolean
  /** When they have deleted the row, the user hears of it and decides about the words; otherwise they go with it. */
  reports: boolean
}

/** Where a sending comes from. */
export type Origin = 'made' | 'retried' | 'resumed' | 'turned'

export const MANNERS: Readonly<Record<Origin, Manner>> = {
  /** Somebody makes it at this moment. */
  made: { wins: true, clears: true, reports: true },
  /** It was refused, and the user has it sent again. */
  retried: { wins: false, clears: false, reports: true },
  /** An earlier page has left it behind. */
  resumed: { wins: false, clears: false, reports: false },
  /** It is undone or redone. */
  turned: { wins: false, clears: true, reports: false },
}
