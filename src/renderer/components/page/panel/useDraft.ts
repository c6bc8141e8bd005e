import { useEffect, useEffectEvent, useLayoutEffect } from 'react'
import { writeTyped } from '@/lib/input/writeTyped'
import { queryClient } from '@/lib/queryClient'
import { useRowIds } from '@/workspace/records/hooks'
import type { RowIds } from '@/workspace/records/ids'
import type { Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'
import { useTabState, useTabStateAccess } from '@/workspace/tabState'

/** A text that is typed and not yet written, with the stored one that it was typed over. */
interface Draft {
  text: string
  over: string
}
type Drafts = Readonly<Record<string, Draft>>

const NONE: Drafts = {}

const keyOf = (name: string, id: string) => `${name}:draft:${id}`

interface DraftField {
  stored: string
  /** Takes the text when the field is left with another one than the stored. */
  write?: (text: string) => void
  /** Takes it also when it is the stored one. */
  always?: boolean
}

/** What a text field of a panel takes. */
export interface DraftProps {
  'data-draft'?: true
  value: string
  /** A field that comes back with a draft has the focus again, so that leaving it writes the text. */
  autoFocus?: boolean | undefined
  onChange: (text: string) => void
  onCommit: () => void
}

/**
 * The text fields of a row's panel. What is typed and not yet written stays in the tab, whatever happens to the panel.
 * When another window has deleted the row, it is written all the same: the user is told, and keeps it to try again.
 * A field whose stored value has changed meanwhile (an undo, an edit elsewhere) shows that value; the others stay as
 * they were typed.
 */
export function useDraft<Row extends RecordRow, Name extends string>(
  records: Records<Row>,
  pageId: string,
  id: string,
  fields: Readonly<Record<Name, DraftField>>,
): Record<Name, DraftProps> {
  const { name } = records
  const first = useRowIds(records, pageId).key(id)
  const [kept, setKept] = useTabState(keyOf(name, id), NONE)
  // Typed before the server had given the row its id.
  const [early, setEarly] = useTabState(keyOf(name, first), NONE)
  const known = Object.entries<DraftField>(fields)
  const storedOf = (field: string) => known.find(([each]) => each === field)?.[1].stored
  const live = Object.entries({ ...early, ...kept }).filter(
    ([field, { text, over }]) => over === storedOf(field) && text !== over,
  )

  const settled = live.length === Object.keys(kept).length && (first === id || early === NONE)
  useLayoutEffect(() => {
    if (settled) return
    if (first !== id) setEarly(NONE)
    setKept(Object.fromEntries(live))
  })

  const type = (field: string, text: string, over: string) =>
    setKept((now) => {
      const others = Object.entries(now).filter(([each]) => each !== field)
      return Object.fromEntries(text === over ? others : [...others, [field, { text, over }]])
    })
  const rescue = useEffectEvent(() => {
    const rows = queryClient.getQueryData(records.listQuery(pageId).queryKey)
    if (live.length === 0 || !rows || rows.some((row) => row.id === id)) return
    setKept(NONE)
    live.forEach(([field, { text }]) => known.find(([each]) => each === field)?.[1].write?.(text))
  })
  useEffect(() => () => rescue(), [])

  const drafts = new Map(live)
  return Object.fromEntries(
    known.map(([field, { stored, write, always = false }]): [string, DraftProps] => {
      const text = drafts.get(field)?.text ?? stored
      return [
        field,
        {
          'data-draft': true,
          value: text,
          autoFocus: text !== stored,
          onChange: (next) => type(field, next, stored),
          onCommit() {
            type(field, stored, stored)
            if (write && (always || text !== stored)) writeTyped(() => write(text))
          },
        },
      ]
    }),
  ) as Record<Name, DraftProps>
}

/** Tells whether a row has texts that are typed and not yet written. */
export function useDraftCheck(name: string, ids: RowIds): (id: string) => boolean {
  const tab = useTabStateAccess()
  return (id) => [id, ids.key(id)].some((each) => Object.keys(tab.get(keyOf(name, each)) ?? NONE).length > 0)
}
