import { isRecord } from '@/lib/asRecord'
import { readText, writeText } from '@/lib/storage'
import { copyBannerImage, sessionOwner } from '@/workspace/banners'
import type { PageSettingsPatch } from '@/workspace/spaces/operations'

/** The middle part of each storage key that exists per page. */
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

/** Parses a stored record, and replaces the ids of other pages in it by their new ones. */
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

/**
 * Copies everything that is stored under the old ids of pages to their new ids. Returns the owner ids of the copied
 * pictures.
 */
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

/** Returns the settings of a page in the form that the server expects. */
export function settingsOf(localId: string, pages: PageIds): PageSettingsPatch {
  const patch: PageSettingsPatch = {}
  for (const name of PAGE_KEYS) {
    if (!name.endsWith('-settings')) continue
    const record = parse(readText(keyOf(name, localId)), pages)
    if (isRecord(record)) patch[name.replace(/-settings$/, '')] = record
  }
  return patch
}
