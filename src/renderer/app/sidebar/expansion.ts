import { useEffect, useState } from 'react'
import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:spaces-open'

/** Which spaces the user has opened or closed. Whoever draws a space says how it stands until then. */
export interface Expansion {
  isOpen: (spaceId: string, fallback: boolean) => boolean
  toggle: (spaceId: string, fallback: boolean) => void
  expand: (spaceId: string) => void
}

function read(): ReadonlyMap<string, boolean> {
  const stored = readJson(KEY)
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return new Map()
  return new Map(
    Object.entries(stored).filter((entry): entry is [string, boolean] => typeof entry[1] === 'boolean'),
  )
}

export function useExpansion(): Expansion {
  const [spaces, setSpaces] = useState(read)
  useEffect(() => void writeJson(KEY, Object.fromEntries(spaces)), [spaces])
  return {
    isOpen: (spaceId, fallback) => spaces.get(spaceId) ?? fallback,
    toggle: (spaceId, fallback) =>
      setSpaces((now) => new Map(now).set(spaceId, !(now.get(spaceId) ?? fallback))),
    expand: (spaceId) => setSpaces((now) => new Map(now).set(spaceId, true)),
  }
}
