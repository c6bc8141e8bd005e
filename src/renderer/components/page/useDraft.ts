import { useLayoutEffect } from 'react'
import type { RowIds } from '@/workspace/records/ids'
import { useTabState, useTabStateAccess } from '@/workspace/tabState'

type Texts = Readonly<Record<string, string>>

/** A text that is typed and not yet written, with the stored one that it was typed over. */
interface Draft {
  text: string
  over: string
}
type Drafts = Readonly<Record<string, Draft>>

const NONE: Drafts = {}

const keyOf = (name: string, id: string) => `${name}:draft:${id}`

/**
 * The texts of a panel's fields. What is typed and not yet written stays in the tab, whatever happens to the panel.
 * A field whose stored value has changed meanwhile (an undo, an edit elsewhere) shows that value; the others stay as
 * they were typed. Typing `undefined` goes back to the stored value.
 */
export function useDraft<Stored extends Texts>(
  /** The kind of row: "tasks". */
  name: string,
  id: string,
  ids: RowIds,
  stored: Stored,
): [texts: Stored, type: (texts: { readonly [Name in keyof Stored]?: string | undefined }) => void] {
  const first = ids.key(id)
  const [kept, setKept] = useTabState(keyOf(name, id), NONE)
  // Typed before the server had given the row its id.
  const [early, setEarly] = useTabState(keyOf(name, first), NONE)
  const drafts = { ...early, ...kept }
  const live = Object.entries(drafts).filter(
    ([field, { text, over }]) => over === stored[field] && text !== over,
  )

  const settled = live.length === Object.keys(kept).length && (first === id || early === NONE)
  useLayoutEffect(() => {
    if (settled) return
    if (first !== id) setEarly(NONE)
    setKept(Object.fromEntries(live))
  })

  const texts = { ...stored, ...Object.fromEntries(live.map(([field, { text }]) => [field, text])) }
  const type = (typed: { readonly [Name in keyof Stored]?: string | undefined }) =>
    setKept((now) => {
      const next = new Map(Object.entries(now))
      for (const [field, text] of Object.entries(typed)) {
        const over = stored[field]
        if (text === undefined || over === undefined || text === over) next.delete(field)
        else next.set(field, { text, over })
      }
      return Object.fromEntries(next)
    })
  return [texts, type]
}

/** Tells whether a row has texts that are typed and not yet written. */
export function useDraftCheck(name: string, ids: RowIds): (id: string) => boolean {
  const tab = useTabStateAccess()
  return (id) => [id, ids.key(id)].some((each) => Object.keys(tab.get(keyOf(name, each)) ?? NONE).length > 0)
}
