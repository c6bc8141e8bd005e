/*
 * Plays two windows by loading the module twice over common fake locks, each slowed on a different
 * change.
 */
import { expect, test, vi } from 'vitest'
import { fakeLocks } from '../../../../../test/renderer/locks'

test('when two windows want to take over the same changes at the same moment, one of them gets all', async () => {
  fakeLocks()
  const { locks } = navigator
  /** The browser handles the requests of this window for the change with this id after those of the other window. */
  const slowFor = (changeId: string) => ({
    query: () => locks.query(),
    async request(name: string, ...rest: [LockGrantedCallback<unknown>]) {
      if (name.endsWith(changeId)) await new Promise((resolve) => setTimeout(resolve, 20))
      return locks.request(name, ...rest)
    },
  })
  const openWindow = async () => {
    // Without this, both imports would share one window id and one set of taken changes.
    vi.resetModules()
    return import('./windows')
  }
  const windows = [await openWindow(), await openWindow()]
  const taken = windows.map(({ takeOver }, index) => {
    // `takeOver` reads `navigator.locks` before it first waits, so each call keeps its own slowed
    // locks.
    vi.spyOn(navigator, 'locks', 'get').mockReturnValue(
      slowFor(['create', 'edit'][index] ?? '') as LockManager,
    )
    return takeOver([{ id: 'create' }, { id: 'edit' }])
  })
  // If the windows took changes side by side, each would win the one it is not slowed on: [1, 1].
  expect((await Promise.all(taken)).map(({ size }) => size)).toEqual([2, 0])
})
