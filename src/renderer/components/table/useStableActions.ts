import { useLayoutEffect, useState } from 'react'

type Action = (...args: unknown[]) => unknown

function stableActions<Actions extends object>(first: Actions) {
  let latest = first as Record<string, unknown>
  const properties = Object.entries(first).map(([key, value]): [string, PropertyDescriptor] => [
    key,
    typeof value === 'function'
      ? { value: (...args: unknown[]) => (latest[key] as Action)(...args) }
      : { get: () => latest[key] },
  ])
  return {
    actions: Object.defineProperties({}, Object.fromEntries(properties)) as Actions,
    follow: (next: Actions) => {
      latest = next as Record<string, unknown>
    },
  }
}

/**
 * One object for as long as the table is there, whose functions always do what the latest given ones do. Rows get
 * this one: with a new set of functions at every change, a change of one row would draw all of them anew.
 */
export function useStableActions<Actions extends object>(given: Actions): Actions {
  const [{ actions, follow }] = useState(() => stableActions(given))
  useLayoutEffect(() => follow(given))
  return actions
}
