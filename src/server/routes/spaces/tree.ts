/*
 * Builds the tree of an account's spaces, with their pages and page settings, from three tables.
 * `list` runs one query for each table and joins the rows in memory, and `space` picks its result
 * from that list. `page` reads a single page with its own statements. Both ways end in `toPage`,
 * so a page has the same form wherever it is returned.
 */
import type { Database } from '../../store/database.ts'

export interface PageResponse {
  id: string
  typeId: string
  name: string
  settings: Record<string, unknown>
  favorite: boolean
  locked: boolean
  banner: unknown
  icon: unknown
}

export interface SpaceResponse {
  id: string
  name: string
  favorite: boolean
  isDefault: boolean
  pages: PageResponse[]
}

/**
 * The stored form of a page: flags are 0 or 1, and `banner` and `icon` are JSON texts.
 */
interface PageRow {
  id: string
  spaceId: string
  typeId: string
  name: string
  favorite: number
  locked: number
  banner: string
  icon: string
}

interface SpaceRow {
  id: string
  name: string
  favorite: number
  isDefault: number
}

/**
 * A page can have several of these, each with the JSON of one feature.
 */
interface SettingsRow {
  pageId: string
  feature: string
  record: string
}

const PAGE =
  'SELECT id, space_id AS spaceId, type_id AS typeId, name, favorite, locked, banner, icon FROM pages'
const SETTINGS = 'SELECT page_id AS pageId, feature, record FROM page_settings'

/** Reads the spaces and pages of an account in the form that the client expects. */
export function createTree(db: Database) {
  const spaces = db.prepare(
    'SELECT id, name, favorite, is_default AS isDefault FROM spaces WHERE account_id = ? ORDER BY position',
  )
  const pages = db.prepare(`${PAGE} WHERE account_id = ? ORDER BY position`)
  const page = db.prepare(`${PAGE} WHERE account_id = ? AND id = ?`)
  const settings = db.prepare(`${SETTINGS} WHERE page_id IN (SELECT id FROM pages WHERE account_id = ?)`)
  // Counts only the settings, in bytes rather than characters. Names, banners and icons are left
  // out, so the size is approximate. Without any settings the sum is null, which `size` turns into
  // 0.
  const size = db
    .prepare(
      `SELECT sum(octet_length(record)) FROM page_settings
       WHERE page_id IN (SELECT id FROM pages WHERE account_id = ?)`,
    )
    .pluck()
  const settingsOfPage = db.prepare(`${SETTINGS} WHERE page_id = ?`)

  // The stored texts have to be valid JSON: a single one that cannot be parsed makes the whole
  // `list` throw.
  function toPage(row: PageRow, settings: SettingsRow[]): PageResponse {
    return {
      id: row.id,
      typeId: row.typeId,
      name: row.name,
      settings: Object.fromEntries(settings.map(({ feature, record }) => [feature, JSON.parse(record)])),
      favorite: row.favorite === 1,
      locked: row.locked === 1,
      banner: JSON.parse(row.banner),
      icon: JSON.parse(row.icon),
    }
  }

  function list(accountId: string): SpaceResponse[] {
    // Grouping first avoids a query for each page. The pages are sorted by position across the
    // whole account, and stay sorted within each group.
    const settingsOf = groupBy(settings.all(accountId) as SettingsRow[], ({ pageId }) => pageId)
    const pagesOf = groupBy(pages.all(accountId) as PageRow[], ({ spaceId }) => spaceId)
    return (spaces.all(accountId) as SpaceRow[]).map(({ id, name, favorite, isDefault }) => ({
      id,
      name,
      favorite: favorite === 1,
      isDefault: isDefault === 1,
      pages: (pagesOf.get(id) ?? []).map((row) => toPage(row, settingsOf.get(row.id) ?? [])),
    }))
  }

  return {
    list,
    /** Returns the approximate size of an account's tree in bytes. */
    size: (accountId: string) => (size.get(accountId) as number | null) ?? 0,
    // Builds the whole list to find one space. The result is undefined if the account has no space
    // with this id.
    space: (accountId: string, id: string) => list(accountId).find((space) => space.id === id),
    page(accountId: string, id: string) {
      // The account is checked only here. The settings are read by page id alone, so they may be
      // read only once a row was found.
      const row = page.get(accountId, id) as PageRow | undefined
      return row && toPage(row, settingsOfPage.all(id) as SettingsRow[])
    },
  }
}

/**
 * Rows keep their order within a group. A key without rows has no entry, so callers fall back to
 * an empty list.
 */
function groupBy<T>(rows: T[], keyOf: (row: T) => string) {
  const groups = new Map<string, T[]>()
  for (const row of rows) {
    const group = groups.get(keyOf(row))
    if (group) group.push(row)
    else groups.set(keyOf(row), [row])
  }
  return groups
}
