import { findAccountId } from '@/lib/server/account'
import { seedPageSettings, type Carry } from '@/lib/settings/pageSettings'
import { sendAfter, unsentKeys } from '@/lib/settings/pageSettingsSync'
import { carryRow } from '../records/merge/carryRow'
import { MANNERS } from '../records/sending/origin'
import type { Space } from '../types'
import { workspace } from './api'

/** What has been changed of one setting leaves the others as they are now, and so does an entry of a list or map. */
const carry: Carry = (now, before, after) => {
  const fields = Object.fromEntries(Object.keys(after).map((name) => [name, 'map' as const]))
  return { ...now, ...carryRow<object>(now, before, after, fields, MANNERS.made) }
}

/** Reads the tree. Its pages' settings are taken over before anybody sees it. */
export function readTree(): Promise<Space[]> {
  const sending = unsentKeys()
  // Nothing is changed before it is known whose changes these are.
  const reading = Promise.all([workspace.listSpaces(), findAccountId()]).then(([tree]) => {
    for (const { id, settings } of tree.flatMap(({ pages }) => pages)) {
      if (settings) seedPageSettings(id, settings, { carry, sending })
    }
    return tree
  })
  sendAfter(reading)
  return reading
}
