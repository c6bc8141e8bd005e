type Store = 'localStorage' | 'sessionStorage'

/** Local storage that never throws: a full, blocked or broken store leaves the value in memory as the truth. */
export function readText(key: string, store: Store = 'localStorage'): string | null {
  try {
    return globalThis[store].getItem(key)
  } catch {
    return null
  }
}

/** Answers whether the text was stored. */
export function writeText(key: string, text: string, store: Store = 'localStorage'): boolean {
  try {
    globalThis[store].setItem(key, text)
    return true
  } catch {
    return false
  }
}

export function removeText(key: string, store: Store = 'localStorage'): void {
  try {
    globalThis[store].removeItem(key)
  } catch {
    // Nothing to remove where nothing can be kept.
  }
}

/** The names of all that is kept. */
export function storedKeys(): string[] {
  try {
    return Object.keys(localStorage)
  } catch {
    return []
  }
}

/** The parsed record under `key`; undefined when there is none or it cannot be read. */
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

/** What this window has kept for itself, before a reload or when it was open last; undefined in a new one. */
export const readOwnJson = (key: string): unknown => readJson(key, 'sessionStorage')

/** Keeps a record for this window, and for the next new one, which starts as the window used last. */
export function writeOwnJson(key: string, value: unknown): void {
  const text = JSON.stringify(value)
  writeText(key, text)
  if (!writeText(key, text, 'sessionStorage')) {
    // Better nothing of its own than something old.
    removeText(key, 'sessionStorage')
    return
  }
  // Everything together: of two windows, a new one would otherwise get the tabs of one and their state from the other.
  for (const own of Object.keys(sessionStorage)) {
    if (own !== key) writeText(own, readText(own, 'sessionStorage') ?? '')
  }
}

/** Removes a record from all windows. */
export function removeOwnJson(key: string): void {
  removeText(key)
  removeText(key, 'sessionStorage')
}

// What another window has removed for all, this one keeps no longer for itself.
addEventListener('storage', ({ key, newValue }) => {
  if (key !== null && newValue === null) removeText(key, 'sessionStorage')
})
