import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { isTooLong, LIMITS } from '../../../../shared/limits.ts'
import { writeTyped } from '@/lib/input/writeTyped'
import { isClosing } from '@/lib/saveOnClose'
import { queryClient } from '@/lib/queryClient'
import { useRowIds } from '@/workspace/records/hooks'
import type { RowIds } from '@/workspace/records/ids'
import { mergeTexts } from '@/workspace/records/merge/mergeTexts'
import type { Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'
import { spacesKey } from '@/workspace/spaces/operations'
import { findPage, type Tree } from '@/workspace/spaces/tree'
import { useTabState, useTabStateAccess } from '@/workspace/tabState'

/** Typed text that is not saved yet. `over` is the stored text that it replaces. */
interface Draft {
  text: string
  over: string
}
type Drafts = Readonly<Record<string, Draft>>

const NONE: Drafts = {}

const keyOf = (name: string, id: string, part = '') => `${name}:draft:${id}${part}`

export interface DraftField {
  stored: string
  /** Saves the text when the field is left, if it has changed. */
  write?: (text: string) => void
  /** Calls `write` even if the text has not changed. */
  always?: boolean
  /** Also saves the text if the field unmounts without a blur event, as when a keyboard shortcut leaves the page. */
  saveOnUnmount?: boolean
  /**
   * The server's limit for the text, by default that of a line; null for no limit. A longer text is not saved and stays
   * in the field.
   */
  limit?: keyof typeof LIMITS | null | undefined
  /**
   * The text is an address or a choice, not prose. Its draft is dropped when the stored text changes, instead of being
   * merged, and it is not saved when the window closes.
   */
  exact?: boolean
  /** Like `exact`, for a number. Escape also discards what was typed. */
  number?: boolean
}

/** The props of a text field in a panel. */
export interface DraftProps {
  'data-draft'?: true
  'data-limit'?: number | undefined
  value: string
  /** A field with a restored draft takes the focus, so that leaving it saves the text. */
  autoFocus?: boolean | undefined
  onChange: (text: string) => void
  onCommit: () => void
  onCancel?: () => void
}

/** Whether a draft still changes the stored text. */
const isLive = ({ stored, exact, number }: DraftField, draft: Draft) =>
  exact || number
    ? draft.over === stored && draft.text !== stored
    : mergeTexts(stored, draft.over, draft.text) !== stored

/**
 * The props for the text fields of a row, such as those in its panel.
 *
 * Text that is not saved yet is stored with the tab, so it survives the panel. If another window has deleted the row,
 * the text is sent anyway: the server refuses it, and the user can still copy it. If somebody else has changed the same
 * text, both changes are merged when the field is left.
 *
 * `part` names a group of fields of a row that has many: only that group renders again while the user types.
 */
export function useDraft<Row extends RecordRow, Name extends string>(
  records: Records<Row>,
  pageId: string,
  id: string,
  fields: Readonly<Record<Name, DraftField>>,
  part?: string,
): Record<Name, DraftProps> {
  const { name } = records
  const firstId = useRowIds(records, pageId).key(id)
  const [storedDrafts, setStoredDrafts] = useTabState(keyOf(name, id, part), NONE)
  // Drafts from before the server gave the row its id.
  const [earlyDrafts, setEarlyDrafts] = useTabState(keyOf(name, firstId, part), NONE)
  /** The fields with a draft from the start: the user was typing there when the panel or the window closed. */
  const [restored] = useState(() => new Set(Object.keys({ ...earlyDrafts, ...storedDrafts })))
  const known = new Map(Object.entries<DraftField>(fields))
  const live = Object.entries({ ...earlyDrafts, ...storedDrafts }).filter(([field, draft]) => {
    const own = known.get(field)
    return own !== undefined && isLive(own, draft)
  })

  const settled = live.length === Object.keys(storedDrafts).length && (firstId === id || earlyDrafts === NONE)
  useLayoutEffect(() => {
    // While the window closes, drafts stay in the tab although their text is saved, so that the next start focuses
    // their field again.
    if (settled || isClosing()) return
    if (firstId !== id) setEarlyDrafts(NONE)
    setStoredDrafts(Object.fromEntries(live))
  })

  const drafts = new Map(live)
  const storeDraft = (field: string, draft: Draft | null) =>
    setStoredDrafts((now) => {
      const others = Object.entries(now).filter(([each]) => each !== field)
      return Object.fromEntries(draft ? [...others, [field, draft]] : others)
    })

  const props = Object.fromEntries(
    [...known].map(([field, own]): [string, DraftProps] => {
      const { stored, write, always = false, exact = false, number = false, limit = 'line' } = own
      const maxLength = write && limit ? LIMITS[limit] : undefined
      const draft = drafts.get(field)
      return [
        field,
        {
          // Marks fields that keep their draft when the window closes, since it may be half typed. Prose is saved
          // instead.
          ...((!write || exact || number) && { 'data-draft': true }),
          'data-limit': maxLength,
          value: draft?.text ?? stored,
          autoFocus: draft !== undefined || restored.has(field),
          onChange(text) {
            const over = draft?.over ?? stored
            storeDraft(field, text === over ? null : { text, over })
          },
          onCommit() {
            const text = draft ? mergeTexts(stored, draft.over, draft.text) : stored
            if (isTooLong(text, maxLength)) return
            if (!isClosing()) storeDraft(field, null)
            if (write && (always || text !== stored)) writeTyped(() => write(text))
          },
          ...(number && { onCancel: () => storeDraft(field, null) }),
        },
      ]
    }),
  ) as Record<Name, DraftProps>

  const saveBeforeUnmount = useEffectEvent(() => {
    const tree = queryClient.getQueryData<Tree>(spacesKey)
    const rows = queryClient.getQueryData(records.listQuery(pageId).queryKey)
    // The rows of a deleted page are still in the cache.
    const isDeleted = (tree && !findPage(tree, pageId)) || (rows && !rows.some((row) => row.id === id))
    for (const [field] of live)
      if (isDeleted || known.get(field)?.saveOnUnmount) props[field as Name].onCommit()
  })
  useEffect(() => () => saveBeforeUnmount(), [])
  return props
}

/** Returns a function that checks whether a row has text that is not saved yet. */
export function useDraftCheck(name: string, ids: RowIds): (id: string) => boolean {
  const tab = useTabStateAccess()
  return (id) => [id, ids.key(id)].some((each) => Object.keys(tab.get(keyOf(name, each)) ?? NONE).length > 0)
}
