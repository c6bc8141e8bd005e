import { findAccountId } from '@/lib/server/account'
import { seedPageSettings, type Merge } from '@/lib/settings/pageSettings'
import { sendAfter, pendingKeys } from '@/lib/settings/pageSettingsSync'
import { mergeRow } from '../records/merge/mergeRow'
import { CONFLICT_POLICY } from '../records/sending/conflictPolicy'
import type { Space } from '../types'
import { workspace } from './api'

/** What has been changed of one setting leaves the others as they are now, and so does an entry of a list or map. */
const merge: Merge = (now, before, after) => {
  const fields = Object.fromEntries(Object.keys(after).map((name) => [name, 'map' as const]))
  return { ...now, ...mergeRow<object>(now, before, after, fields, CONFLICT_POLICY.made) }
}

/** Reads the tree. Its pages' settings are taken over before anybody sees it. */
export function readTree(): Promise<Space[]> {
  const sending = pendingKeys()
  // Nothing is changed before it is known whose changes these are.
  const reading = Promise.all([workspace.listSpaces(), findAccountId()]).then(([tree]) => {
    for (const { id, settings } of tree.flatMap(({ pages }) => pages)) {
      if (settings) seedPageSettings(id, settings, { merge, sending })
    }
    return tree
  })
  sendAfter(reading)
  return reading
}
