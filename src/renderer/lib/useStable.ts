import { useLayoutEffect, useState } from 'react'

type Values = Record<string, unknown>
type Action = (...args: unknown[]) => unknown

function trackLatest(first: object) {
  let latest = first as Values
  return {
    update(next: object) {
      latest = next as Values
    },
    /** Returns the same values, with functions that always call the latest ones. */
    withLatestFunctions(given: object) {
      const before = latest
      // Until this render is committed, `given` has the latest functions.
      const now = () => (latest === before ? (given as Values) : latest)
      return Object.fromEntries(
        Object.entries(given).map(([key, value]) => [
          key,
          typeof value === 'function' ? (...args: unknown[]) => (now()[key] as Action)(...args) : value,
        ]),
      )
    },
  }
}

const isSame = (a: unknown, b: unknown) =>
  Object.is(a, b) || (typeof a === 'function' && typeof b === 'function')

/**
 * Returns the same object until one of its values changes. Functions don't count, since the returned ones always call
 * the latest ones. Rows get their context from here: with a new object at every render, a change to one row would
 * render all rows.
 */
export function useStable<Given extends object>(given: Given): Given {
  const [latest] = useState(() => trackLatest(given))
  const [cached, setCached] = useState(() => latest.withLatestFunctions(given))
  let result = cached
  if (Object.entries(given).some(([key, value]) => !isSame(value, cached[key]))) {
    result = latest.withLatestFunctions(given)
    setCached(result)
  }
  useLayoutEffect(() => latest.update(given))
  return result as Given
}
