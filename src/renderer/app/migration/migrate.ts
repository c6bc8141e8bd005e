import { FIRST_PAGES } from '@samples/pages'
import { readJson, readText, writeJson, writeText } from '@/lib/storage'
import { clearBannerImage } from '@/workspace/banners'
import type { PagePatch, WorkspaceOperations } from '@/workspace/spaces/operations'
import type { Page, Space } from '@/workspace/types'
import { migrateCaptures } from './captures'
import { MIGRATED_KEY, readLocalSpaces, type LocalPage, type LocalSpace } from './local'
import { remapLocalKeys, settingsOf } from './pageKeys'
import { isEmpty, storageFullError, readRecord, pruneRecord, writeRecord } from './record'
import { copyRows, holdsOnlyExamples } from './rows'

export interface MigrationResult {
  spaces: number
  pages: number
  /** Includes the captures. */
  rows: number
}

export interface MigrationProgress {
  label: string
  done: number
  total: number
}

interface MigrationOptions {
  workspace: WorkspaceOperations
  onProgress: (progress: MigrationProgress) => void
}

/**
 * Copies the workspace that older versions stored on this machine to the account, and deletes nothing here. If a
 * request fails or the window closes, the next call continues where this one has stopped.
 */
export async function migrateLocalWorkspace({
  workspace,
  onProgress,
}: MigrationOptions): Promise<MigrationResult> {
  const spaces = readLocalSpaces()
  const pages = spaces.flatMap((space) => space.pages)
  const total = spaces.length + 2 * pages.length
  let done = 0
  const report = (label: string) => onProgress({ label, done: ++done, total })

  let record = readRecord()
  const save = () => writeRecord(record)
  const tree = isEmpty(record) ? [] : await workspace.listSpaces()
  if (!isEmpty(record)) record = pruneRecord(record, tree)

  /**
   * Creates a space or page that has no id on the server yet, unless `find` returns it: then it was created earlier,
   * but the response was lost. Returns whether it was created now.
   */
  async function ensureCreated<Created extends { id: string }>(
    ids: Record<string, string>,
    { id, extras }: { id: string; extras: boolean },
    find: () => Created | undefined,
    create: () => Promise<Created>,
  ): Promise<boolean> {
    if (Object.hasOwn(ids, id)) return false
    const lost = record.making === id ? find() : undefined
    record.making = id
    if (!lost) save()
    ids[id] = (lost ?? (await create())).id
    if (extras) record.pending.push(id)
    record.making = null
    save()
    return !lost
  }

  /** Sends the fields that cannot be set when a space or page is created. */
  async function complete(id: string, send: () => Promise<unknown>) {
    if (!record.pending.includes(id)) return
    await send()
    record.pending = record.pending.filter((other) => other !== id)
    save()
  }

  for (const space of spaces) {
    await ensureCreated(
      record.spaces,
      { id: space.id, extras: space.favorite },
      () => lostSpace(tree, space, Object.values(record.spaces)),
      () => workspace.createSpace({ name: space.name }),
    )
    const serverId = record.spaces[space.id] ?? ''
    await complete(space.id, () => workspace.updateSpace(serverId, { favorite: true }))
    report(`Space “${space.name}”`)
  }

  const newPages = new Set<string>()
  for (const page of pages) {
    const spaceId = record.spaces[page.spaceId] ?? ''
    const extras = extrasOf(page)
    const isNew = await ensureCreated(
      record.pages,
      { id: page.id, extras: Object.keys(extras).length > 0 },
      () => lostPage(tree, spaceId, page, Object.values(record.pages)),
      async () => {
        const created = await workspace.createPage(spaceId, { typeId: page.typeId, name: page.name })
        if (!created) throw new Error(`The space of “${page.name}” is gone`)
        return created
      },
    )
    if (isNew) newPages.add(page.id)
    await complete(page.id, () => workspace.updatePage(record.pages[page.id] ?? '', extras))
    report(`Page “${page.name}”`)
  }

  let rows = 0
  for (const { id, typeId, name } of pages) {
    const serverId = record.pages[id] ?? ''
    if (!Object.hasOwn(record.rows, id)) {
      record.rows[id] = await copyRows({ typeId, serverId, isNew: newPages.has(id) })
      save()
    }
    rows += record.rows[id] ?? 0
    report(`Rows on “${name}”`)
  }

  rows += await migrateCaptures(record.captures, save)
  const pictures = remapLocalKeys(record.pages)
  for (const { id } of pages) {
    const settings = settingsOf(id, record.pages)
    if (Object.keys(settings).length > 0) {
      await workspace.patchPageSettings(record.pages[id] ?? '', settings)
    }
  }

  const now = await workspace.listSpaces()
  remapRecents(record.pages, now)
  await dropUntouchedSeed(workspace, now, Object.values(record.spaces))
  markMigrated(pictures)
  return { spaces: spaces.length, pages: pages.length, rows }
}

function extrasOf({ icon, banner, favorite, locked }: LocalPage): PagePatch {
  return {
    ...(icon && { icon }),
    ...(banner && { banner }),
    ...(favorite && { favorite }),
    ...(locked && { locked }),
  }
}

/** Finds a space that was created although the response was lost. It must still be empty. */
function lostSpace(tree: readonly Space[], { name }: LocalSpace, known: readonly string[]) {
  return tree.findLast(
    (space) =>
      space.name === (name.trim() ? name : 'New space') &&
      space.pages.length === 0 &&
      !space.isDefault &&
      !known.includes(space.id),
  )
}

function lostPage(
  tree: readonly Space[],
  spaceId: string,
  { typeId }: LocalPage,
  known: readonly string[],
): Page | undefined {
  const pages = tree.find(({ id }) => id === spaceId)?.pages ?? []
  return pages.findLast((page) => page.typeId === typeId && !known.includes(page.id))
}

function remapRecents(pages: Readonly<Record<string, string>>, tree: readonly Space[]) {
  const KEY = 'nuvra:recents'
  const recents = readJson(KEY)
  if (!Array.isArray(recents)) return
  const existing = new Set(tree.flatMap((space) => space.pages.map(({ id }) => id)))
  writeJson(
    KEY,
    (recents as string[]).map((id) => pages[id] ?? id).filter((id) => !id || existing.has(id)),
  )
}

/** Deletes the space with examples that every new account starts with, unless the user has changed anything in it. */
async function dropUntouchedSeed(
  workspace: WorkspaceOperations,
  tree: readonly Space[],
  migrated: readonly string[],
) {
  for (const space of tree) {
    if (!space.isDefault || space.favorite || migrated.includes(space.id)) continue
    let untouched = true
    for (const page of space.pages) {
      untouched &&= isUntouched(page) && (await holdsOnlyExamples(page.typeId, page.id))
    }
    if (untouched) await workspace.deleteSpace(space.id)
  }
}

function isUntouched({ typeId, name, favorite, locked, icon, banner, settings }: Page): boolean {
  const first = FIRST_PAGES.find((page) => page.typeId === typeId)
  // The pages of the oldest accounts started without an icon colour.
  const firstIcon = !icon || (!icon.id && icon.color === first?.color)
  return (
    name === first?.name &&
    firstIcon &&
    !favorite &&
    !locked &&
    !banner &&
    Object.keys(settings ?? {}).length === 0
  )
}

/**
 * Without this mark, the migration would start again. If local storage is full, copied pictures are deleted to make
 * room for it; the originals stay.
 */
function markMigrated(pictures: string[]) {
  const marked = () => writeText(MIGRATED_KEY, new Date().toISOString()) && readText(MIGRATED_KEY) !== null
  while (!marked()) {
    const owner = pictures.pop()
    if (owner === undefined) throw storageFullError()
    clearBannerImage(owner)
  }
}
