import type { Precedence } from '../merge/mergeRow'

/** How a change is applied when others have changed the rows since it was made. */
interface ConflictPolicy extends Precedence {
  /** Whether a deletion also deletes rows that others have written in since. */
  deletesEdited: boolean
  /** Whether the user is told when others have deleted the edited row. If false, only lost typed text is reported. */
  reportsDeletion: boolean
}

/** Why a change is sent. */
export type Origin = 'made' | 'retried' | 'resumed' | 'undone'

export const CONFLICT_POLICY: Readonly<Record<Origin, ConflictPolicy>> = {
  /** The user is making the change right now. */
  made: { wins: true, adds: true, deletesEdited: true, reportsDeletion: true },
  /** The change has failed before, and is sent again. */
  retried: { wins: false, adds: true, deletesEdited: false, reportsDeletion: true },
  /** An earlier window has left the change in the outbox. */
  resumed: { wins: false, adds: true, deletesEdited: false, reportsDeletion: false },
  /** The change is an undo or a redo. */
  undone: { wins: false, adds: false, deletesEdited: true, reportsDeletion: false },
}
