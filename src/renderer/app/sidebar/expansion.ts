/*
 * Keeps the user's choice for each space in a map that is read from storage once, at mount, and
 * written back after each change.
 */
import { useEffect, useState } from 'react'
import { asRecord } from '@/lib/asRecord'
import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:spaces-open'

/** Which spaces the user has opened or closed. For all others, the component that shows the space passes a default. */
export interface Expansion {
  isOpen: (spaceId: string, fallback: boolean) => boolean
  toggle: (spaceId: string, fallback: boolean) => void
  expand: (spaceId: string) => void
}

/**
 * Stored data can have any shape, so entries without a boolean value are dropped.
 */
const read = (): ReadonlyMap<string, boolean> =>
  new Map(
    Object.entries(asRecord(readJson(KEY))).filter(
      (entry): entry is [string, boolean] => typeof entry[1] === 'boolean',
    ),
  )

export function useExpansion(): Expansion {
  const [spaces, setSpaces] = useState(read)
  useEffect(() => void writeJson(KEY, Object.fromEntries(spaces)), [spaces])
  return {
    isOpen: (spaceId, fallback) => spaces.get(spaceId) ?? fallback,
    // With nothing stored and a fallback of true, the first toggle stores false. The map is copied
    // because React ignores a state update that returns the same object.
    toggle: (spaceId, fallback) =>
      setSpaces((now) => new Map(now).set(spaceId, !(now.get(spaceId) ?? fallback))),
    expand: (spaceId) => setSpaces((now) => new Map(now).set(spaceId, true)),
  }
}
