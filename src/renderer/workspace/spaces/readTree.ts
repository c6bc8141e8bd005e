import { findAccountId } from '@/lib/server/account'
import { seedPageSettings, type Merge } from '@/lib/settings/pageSettings'
import { sendAfter, pendingKeys } from '@/lib/settings/pageSettingsSync'
import { storageRestored } from '@/lib/storageCopy'
import { mergeRow } from '../records/merge/mergeRow'
import { CONFLICT_POLICY } from '../records/sending/conflictPolicy'
import type { Space } from '../types'
import { workspace } from './api'

/** Merges only the settings that have changed, and of lists and maps only the entries that have changed. */
const merge: Merge = (now, before, after) => {
  const fields = Object.fromEntries(Object.keys(after).map((name) => [name, 'map' as const]))
  return { ...now, ...mergeRow<object>(now, before, after, fields, CONFLICT_POLICY.made) }
}

/** Reads the tree, and updates the settings of its pages before it resolves. */
export function readTree(): Promise<Space[]> {
  const sending = pendingKeys()
  // After a crash, changes that the server has confirmed may seem to be pending. They would be sent again.
  const complete = sending.size > 0 ? storageRestored : undefined
  // Changes are stored with the id of their account, so nothing may be changed before that is known.
  const reading = Promise.all([workspace.listSpaces(), findAccountId(), complete]).then(([tree]) => {
    for (const { id, settings } of tree.flatMap(({ pages }) => pages)) {
      if (settings) seedPageSettings(id, settings, { merge, sending })
    }
    return tree
  })
  sendAfter(reading)
  return reading
}
