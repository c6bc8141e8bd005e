/*
 * Turns the state of the autosave into a short status text, updated whenever the draft notifies
 * its subscribers. A failure comes first, so it is reported even on a locked page.
 */
import { Lock } from 'lucide-react'
import { useSyncExternalStore } from 'react'
import { clockOf } from '@/lib/wallClock'
import type { Autosave } from '@/workspace/writing/types'
import type { Note } from '../model'

/** Shows "Saved" only once the server has stored the text. */
export function SaveStatus({ draft, locked }: { draft: Autosave<Note>; locked: boolean }) {
  const { savedAt, failed } = useSyncExternalStore(draft.subscribe, draft.state)
  if (failed)
    return (
      <span role="alert" className="text-danger-text">
        Not saved yet
      </span>
    )
  if (locked) {
    return (
      <span className="flex items-center gap-1.5">
        <Lock className="size-3.5" />
        Locked
      </span>
    )
  }
  // Without a time there has been no save to report yet, so a hint is shown instead.
  return savedAt ? `Saved ${clockOf(savedAt)}` : 'Saves as you write'
}
