import { useLayoutEffect, useRef } from 'react'
import { useTabState } from '@/workspace/tabState'

type Texts = Readonly<Record<string, string>>
type Typed<Stored> = { readonly [Name in keyof Stored]?: string | undefined }

const NOTHING = {}

function without<Stored extends Texts>(typed: Typed<Stored>, names: readonly string[]): Typed<Stored> {
  return Object.fromEntries(Object.entries(typed).filter(([name]) => !names.includes(name))) as Typed<Stored>
}

/**
 * The texts of a panel's fields. What is typed and not yet written stays in the tab, whatever happens to the panel.
 * A field whose stored value changes meanwhile (an undo, an edit elsewhere) takes that value; the others stay as they
 * were typed. Typing `undefined` goes back to the stored value.
 */
export function useDraft<Stored extends Texts>(
  key: string,
  stored: Stored,
): [texts: Stored, type: (texts: Typed<Stored>) => void] {
  const [typed, setTyped] = useTabState<Typed<Stored>>(key, NOTHING)
  const before = useRef(stored)
  useLayoutEffect(() => {
    const last = before.current
    before.current = stored
    const changed = Object.keys(stored).filter((name) => stored[name] !== last[name] && name in typed)
    if (changed.length > 0) setTyped((now) => without(now, changed))
  })

  const type = (texts: Typed<Stored>) =>
    setTyped((now) => {
      const next = { ...now, ...texts }
      // What reads as it is stored is no draft: it would come back as an old text after the next change.
      return without(
        next,
        Object.keys(next).filter((name) => next[name] === undefined || next[name] === stored[name]),
      )
    })
  return [{ ...stored, ...typed }, type]
}
