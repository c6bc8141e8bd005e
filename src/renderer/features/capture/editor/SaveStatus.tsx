/*
 * Tells in a few words whether a draft is saved, from two snapshots that share one subscription. A
 * failure hides any saved time.
 */
import { useState, useSyncExternalStore } from 'react'
import { formatShortDay } from '@/lib/dates'
import type { Autosave } from '@/workspace/writing/types'
import { clockOf } from '@/lib/wallClock'
import type { Capture } from '../model'

/** Shows "Saved" only once the server has stored the text. */
export function SaveStatus({ draft }: { draft: Autosave<Capture> }) {
  const { savedAt, failed } = useSyncExternalStore(draft.subscribe, draft.state)
  const now = useSyncExternalStore(draft.subscribe, draft.row)
  const [opened] = useState(() => (draft.is(null) ? undefined : now))
  if (failed)
    return (
      <span role="alert" className="text-danger-text">
        Not saved yet
      </span>
    )
  if (savedAt) return `Saved ${clockOf(savedAt)}`
  // The capture date shows only while the row is still the same object as on the first render.
  if (!opened || opened !== now) return 'Saves as you write'
  const { createdAt } = opened
  return `Captured ${formatShortDay(createdAt)}, ${clockOf(new Date(createdAt))}`
}
