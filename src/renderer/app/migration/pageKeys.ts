import { isRecord } from '@/lib/asRecord'
import { readText, writeText } from '@/lib/storage'
import { copyBannerImage, sessionOwner } from '@/workspace/banners'
import type { PageSettingsPatch } from '@/workspace/spaces/operations'

/** What is kept on this machine for each page, by the middle of its key. */
const PAGE_KEYS = [
  'tasks-settings',
  'habits-settings',
  'goals-settings',
  'calendar-settings',
  'notes-settings',
  'budget-settings',
  'bookshelf-settings',
  'focus-settings',
  'dashboard-settings',
  'example-data-settings',
  'calendar-fired',
]

type PageIds = Readonly<Record<string, string>>

const keyOf = (name: string, pageId: string) => `nuvra:${name}:${pageId}`

/** Parses a record in which other pages may be named; they are named by their new ids from here on. */
function parse(text: string | null, pages: PageIds): unknown {
  if (text === null) return undefined
  try {
    return JSON.parse(text, (key, value: unknown) =>
      /pageId$/i.test(key) && typeof value === 'string' && Object.hasOwn(pages, value) ? pages[value] : value,
    )
  } catch {
    return undefined
  }
}

/** Copies what lies under the pages' old ids to the new ones; answers who has a copied picture now. */
export function remapLocalKeys(pages: PageIds): string[] {
  const pictures: string[] = []
  for (const [localId, serverId] of Object.entries(pages)) {
    if (localId === serverId) continue
    for (const name of PAGE_KEYS) {
      const stored = readText(keyOf(name, localId))
      if (stored === null) continue
      const record = parse(stored, pages)
      writeText(keyOf(name, serverId), record === undefined ? stored : JSON.stringify(record))
    }
    // The page's banner, and the background of its focus sessions.
    for (const ownerOf of [String, sessionOwner]) {
      if (copyBannerImage(ownerOf(localId), ownerOf(serverId))) pictures.push(ownerOf(serverId))
    }
  }
  return pictures
}

/** A page's settings records as the server takes them. */
export function settingsOf(localId: string, pages: PageIds): PageSettingsPatch {
  const patch: PageSettingsPatch = {}
  for (const name of PAGE_KEYS) {
    if (!name.endsWith('-settings')) continue
    const record = parse(readText(keyOf(name, localId)), pages)
    if (isRecord(record)) patch[name.replace(/-settings$/, '')] = record
  }
  return patch
}
