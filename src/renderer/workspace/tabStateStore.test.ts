/*
 * Drives the store through its public methods, with fake timers for the delayed write and real web
 * storage underneath. The storage plays the part of the windows: localStorage is shared by all of
 * them, while sessionStorage belongs to one. Creating another store therefore stands for loading
 * the same window again, and clearing sessionStorage before that stands for opening a new window.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createTabStateStore } from './tabStateStore'

const KEY = 'nuvra:tab-state'
const stored = () => JSON.parse(localStorage.getItem(KEY) ?? 'null') as unknown

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

it('notifies only the listeners of a value that has really changed', () => {
  const store = createTabStateStore()
  const notified: string[] = []
  store.subscribe('a', 'query', () => notified.push('a'))
  store.subscribe('b', 'query', () => notified.push('b'))
  const stop = store.subscribe('a', 'sort', () => notified.push('sort'))
  store.set('a', 'query', 'x')
  store.set('a', 'query', 'x')
  // The second 'x' is the same value by Object.is and notifies nobody. The function receives 'x'
  // and returns 'xy', which is the second notice for tab a.
  store.set('a', 'query', (text: string) => `${text}y`)
  stop()
  store.set('a', 'sort', 'name')
  expect([notified, store.get('a', 'query'), store.get('b', 'query')]).toEqual([['a', 'a'], 'xy', undefined])
})

it('stores several changes with one write, even while more follow, and at once when the window closes', () => {
  const store = createTabStateStore()
  for (let offset = 1; offset <= 4; offset++) {
    // The first change starts a timer of 400 ms, and later ones do not restart it. At 300 ms
    // nothing is stored yet; the advance to 400 ms writes the offset 4.
    expect(stored()).toBeNull()
    store.set('a', 'scroll', offset)
    vi.advanceTimersByTime(100)
  }
  expect(stored()).toEqual({ a: { scroll: 4 } })

  store.set('a', 'draft', 'half a sentence')
  store.flush()
  expect(createTabStateStore().get('a', 'draft')).toBe('half a sentence')
})

it('keeps the state of windows apart, and starts a new one with the state of the last one and the drafts of all', () => {
  const draft = { title: { text: 'Buy oat mil', over: 'Buy' } }
  const first = createTabStateStore()
  first.set('a', 'tasks:draft:1', {})
  first.flush()
  sessionStorage.clear()
  const second = createTabStateStore()
  second.set('b', 'tasks:draft:1', draft)
  second.flush()
  sessionStorage.clear()
  first.set('a', 'query', 'x')
  first.flush()
  // The first window has its own state again, so this is a reload: it keeps its empty draft and
  // does not take the one from the second window.
  expect(createTabStateStore().get('a', 'tasks:draft:1')).toEqual({})

  sessionStorage.clear()
  const third = createTabStateStore()
  // A new window lays the shared drafts over the state written last, so the draft of the second
  // window wins over the {} of tab a.
  expect([third.get('a', 'query'), third.get('a', 'tasks:draft:1')]).toEqual(['x', draft])
  third.set('a', 'tasks:draft:1', {})
  third.flush()
  sessionStorage.clear()
  expect(createTabStateStore().get('c', 'tasks:draft:1')).toBeUndefined()
})

it('removes the state of closed tabs', () => {
  localStorage.setItem(KEY, '{"a":{"query":"x"},"b":{"query":"y"}}')
  const store = createTabStateStore()
  store.prune(new Set(['b', 'c']))
  store.flush()
  expect(stored()).toEqual({ b: { query: 'y' } })
})

it('passes the drafts of a closed tab on to the next tab that shows them', () => {
  const store = createTabStateStore()
  const draft = { notes: { text: 'Two pairs of', over: '' } }
  store.set('a', 'tasks:draft:1', draft)
  // A draft key does not contain the tab, so any tab can take over the draft of the closed one.
  store.prune(new Set(['b']))
  expect(store.get('b', 'tasks:draft:1')).toEqual(draft)
  store.set('b', 'tasks:draft:1', {})
  expect(store.get('c', 'tasks:draft:1')).toBeUndefined()
})

it.each(['null', '42', 'not JSON', '[1]'])('starts empty when %s is stored', (text) => {
  localStorage.setItem(KEY, text)
  const store = createTabStateStore()
  store.set('a', 'query', 'x')
  store.flush()
  expect(stored()).toMatchObject({ a: { query: 'x' } })
})

it('shows the latest drafts when the browser restores a crashed window as it was before', () => {
  const [early, late] = ['Buy oat', 'Buy oat milk'].map((text) => ({ title: { text, over: 'Buy' } }))
  const store = createTabStateStore()
  store.set('a', 'tasks:draft:1', early)
  store.set('a', 'tasks:draft:2', early)
  vi.runAllTimers()
  // No flush has run, so this copy includes the mark of an open window, by which the next store
  // recognizes the crash.
  const restored = Object.entries(sessionStorage) as [string, string][]
  store.set('a', 'tasks:draft:1', late)
  store.set('a', 'tasks:draft:2', {})
  vi.runAllTimers()

  for (const [key, text] of restored) sessionStorage.setItem(key, text)
  // After a crash, flush leaves the mark in place. The second start must therefore also prefer the
  // shared drafts to the outdated ones.
  for (let start = 0; start < 2; start++) {
    const next = createTabStateStore()
    expect([next.get('a', 'tasks:draft:1'), next.get('a', 'tasks:draft:2')]).toEqual([late, undefined])
    next.flush()
  }
})
