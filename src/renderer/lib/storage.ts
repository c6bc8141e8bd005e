import { copyValue } from './storageCopy'

type Store = 'localStorage' | 'sessionStorage'

/**
 * Reads a text from local storage. No function of this file throws: if the storage is full, blocked or broken, callers
 * continue with their values in memory.
 */
export function readText(key: string, store: Store = 'localStorage'): string | null {
  try {
    return globalThis[store].getItem(key)
  } catch {
    return null
  }
}

/** Returns whether the text was stored. */
export function writeText(key: string, text: string, store: Store = 'localStorage'): boolean {
  try {
    globalThis[store].setItem(key, text)
    if (store === 'localStorage') copyValue(key, text)
    return true
  } catch {
    return false
  }
}

export function removeText(key: string, store: Store = 'localStorage'): void {
  try {
    const isStored = globalThis[store].getItem(key) !== null
    globalThis[store].removeItem(key)
    if (isStored && store === 'localStorage') copyValue(key, null)
  } catch {
    // Without storage there is nothing to remove.
  }
}

/** The keys of everything in local storage. */
export function storedKeys(): string[] {
  try {
    return Object.keys(localStorage)
  } catch {
    return []
  }
}

/** Returns the parsed value, or undefined if there is none or it cannot be parsed. */
export function readJson(key: string, store?: Store): unknown {
  const text = readText(key, store)
  if (text === null) return undefined
  try {
    return JSON.parse(text) as unknown
  } catch {
    return undefined
  }
}

export function writeJson(key: string, value: unknown): boolean {
  return writeText(key, JSON.stringify(value))
}

/**
 * Reads a value that this window has stored for itself, before a reload or when it was last open. Undefined in a new
 * window.
 */
export const readOwnJson = (key: string): unknown => readJson(key, 'sessionStorage')

/** Stores a value for this window. New windows start with the values of the window that was used last. */
export function writeOwnJson(key: string, value: unknown): void {
  const text = JSON.stringify(value)
  writeText(key, text)
  if (!writeText(key, text, 'sessionStorage')) {
    // No value is better than an outdated one.
    removeText(key, 'sessionStorage')
    return
  }
  // Stores all values of this window again. A new window could otherwise get the tabs of one window and the state of
  // another.
  for (const own of Object.keys(sessionStorage)) {
    if (own !== key) writeText(own, readText(own, 'sessionStorage') ?? '')
  }
}

/** Removes a value from all windows. */
export function removeOwnJson(key: string): void {
  removeText(key)
  removeText(key, 'sessionStorage')
}

// When another window removes a value from all windows, this one has to remove its own copy.
addEventListener('storage', ({ key, newValue }) => {
  if (key !== null && newValue === null) removeText(key, 'sessionStorage')
})
