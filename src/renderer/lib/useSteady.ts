import { useLayoutEffect, useState } from 'react'

type Values = Record<string, unknown>
type Action = (...args: unknown[]) => unknown

function follow(first: object) {
  let latest = first as Values
  return {
    to(next: object) {
      latest = next as Values
    },
    /** The same values, with functions that always do what the latest ones do. */
    hold(given: object) {
      const before = latest
      // Until this drawing is done, the given ones are the latest.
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
 * The same object until one of its values changes; functions don't count, since they always do what the latest given
 * ones do. Rows get this one: with a new object at every change, a change of one row would draw all of them anew.
 */
export function useSteady<Given extends object>(given: Given): Given {
  const [latest] = useState(() => follow(given))
  const [held, setHeld] = useState(() => latest.hold(given))
  let steady = held
  if (Object.entries(given).some(([key, value]) => !isSame(value, held[key]))) {
    steady = latest.hold(given)
    setHeld(steady)
  }
  useLayoutEffect(() => latest.to(given))
  return steady as Given
}
