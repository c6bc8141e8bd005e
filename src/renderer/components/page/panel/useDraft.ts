import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { isTooLong, LIMITS } from '../../../../shared/limits.ts'
import { writeTyped } from '@/lib/input/writeTyped'
import { isClosing } from '@/lib/leaving'
import { queryClient } from '@/lib/queryClient'
import { useRowIds } from '@/workspace/records/hooks'
import type { RowIds } from '@/workspace/records/ids'
import { mergeTexts } from '@/workspace/records/merge/mergeTexts'
import type { Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'
import { spacesKey } from '@/workspace/spaces/operations'
import { findPage, type Tree } from '@/workspace/spaces/tree'
import { useTabState, useTabStateAccess } from '@/workspace/tabState'

/** A text that is typed and not yet written, with the stored one that it was typed over. */
interface Draft {
  text: string
  over: string
}
type Drafts = Readonly<Record<string, Draft>>

const NONE: Drafts = {}

const keyOf = (name: string, id: string, part = '') => `${name}:draft:${id}${part}`

export interface DraftField {
  stored: string
  /** Takes the text when the field is left with another one than the stored. */
  write?: (text: string) => void
  /** Takes it also when it is the stored one. */
  always?: boolean
  /** Takes it also when the field goes without being left, as with a page that a key leaves. */
  hasty?: boolean
  /** What the server takes of it, by default a line; null for as much as you like. A longer text waits in the field. */
  limit?: keyof typeof LIMITS | null | undefined
  /** No words but an address or a choice, which gives way when the stored one changes, and is not written half typed. */
  exact?: boolean
  /** So does a number, and Escape gives up what was typed. */
  number?: boolean
}

/** What a text field of a panel takes. */
export interface DraftProps {
  'data-draft'?: true
  'data-limit'?: number | undefined
  value: string
  /** A field that comes back with a draft has the focus again, so that leaving it writes the text. */
  autoFocus?: boolean | undefined
  onChange: (text: string) => void
  onCommit: () => void
  onGiveUp?: () => void
}

/** Whether a draft still says something that the stored text does not. */
const isLive = ({ stored, exact, number }: DraftField, draft: Draft) =>
  exact || number
    ? draft.over === stored && draft.text !== stored
    : mergeTexts(stored, draft.over, draft.text) !== stored

/**
 * The text fields of a row, such as those of its panel. What is typed and not yet written stays in the tab, whatever
 * happens to the panel. When another window has deleted the row, it is written all the same: the user is told, and keeps
 * it to try again. What somebody else has written into the same text meanwhile is joined once the field is left.
 *
 * Where a row has many fields, those of each `part` are drawn alone while somebody types.
 */
export function useDraft<Row extends RecordRow, Name extends string>(
  records: Records<Row>,
  pageId: string,
  id: string,
  fields: Readonly<Record<Name, DraftField>>,
  part?: string,
): Record<Name, DraftProps> {
  const { name } = records
  const first = useRowIds(records, pageId).key(id)
  const [kept, setKept] = useTabState(keyOf(name, id, part), NONE)
  // Typed before the server had given the row its id.
  const [early, setEarly] = useTabState(keyOf(name, first, part), NONE)
  /** Where somebody was typing as the window closed. */
  const [begun] = useState(() => new Set(Object.keys({ ...early, ...kept })))
  const known = new Map(Object.entries<DraftField>(fields))
  const live = Object.entries({ ...early, ...kept }).filter(([field, draft]) => {
    const own = known.get(field)
    return own !== undefined && isLive(own, draft)
  })

  const settled = live.length === Object.keys(kept).length && (first === id || early === NONE)
  useLayoutEffect(() => {
    // What the closing window has written stays in the tab as well, so that the next start goes on in its field.
    if (settled || isClosing()) return
    if (first !== id) setEarly(NONE)
    setKept(Object.fromEntries(live))
  })

  const drafts = new Map(live)
  const keep = (field: string, draft: Draft | null) =>
    setKept((now) => {
      const others = Object.entries(now).filter(([each]) => each !== field)
      return Object.fromEntries(draft ? [...others, [field, draft]] : others)
    })

  const props = Object.fromEntries(
    [...known].map(([field, own]): [string, DraftProps] => {
      const { stored, write, always = false, exact = false, number = false, limit = 'line' } = own
      const most = write && limit ? LIMITS[limit] : undefined
      const draft = drafts.get(field)
      return [
        field,
        {
          // Words are written as the window goes: the tab that keeps drafts is lost where another window is closed later.
          ...((!write || exact || number) && { 'data-draft': true }),
          'data-limit': most,
          value: draft?.text ?? stored,
          autoFocus: draft !== undefined || begun.has(field),
          onChange(text) {
            const over = draft?.over ?? stored
            keep(field, text === over ? null : { text, over })
          },
          onCommit() {
            const text = draft ? mergeTexts(stored, draft.over, draft.text) : stored
            if (isTooLong(text, most)) return
            if (!isClosing()) keep(field, null)
            if (write && (always || text !== stored)) writeTyped(() => write(text))
          },
          ...(number && { onGiveUp: () => keep(field, null) }),
        },
      ]
    }),
  ) as Record<Name, DraftProps>

  const rescue = useEffectEvent(() => {
    const tree = queryClient.getQueryData<Tree>(spacesKey)
    const rows = queryClient.getQueryData(records.listQuery(pageId).queryKey)
    // The rows of a page that is gone are still known.
    const isDeleted = (tree && !findPage(tree, pageId)) || (rows && !rows.some((row) => row.id === id))
    for (const [field] of live) if (isDeleted || known.get(field)?.hasty) props[field as Name].onCommit()
  })
  useEffect(() => () => rescue(), [])
  return props
}

/** Tells whether a row has texts that are typed and not yet written. */
export function useDraftCheck(name: string, ids: RowIds): (id: string) => boolean {
  const tab = useTabStateAccess()
  return (id) => [id, ids.key(id)].some((each) => Object.keys(tab.get(keyOf(name, each)) ?? NONE).length > 0)
}
