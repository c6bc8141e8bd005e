import { pageSettingsKey, invalidateStoredSettings } from '@/lib/pageSettings'
import { readText, writeText } from '@/lib/storage'

type CopyRows = (fromPageId: string, toPageId: string) => Promise<void>

interface Copier {
  settingsKey: (pageId: string) => string
  /** Loads the page type's row copy on first use; null for a type without rows of its own. */
  copyData: (() => Promise<CopyRows>) | null
}

const copier = (type: string, copyData: Copier['copyData']): Copier => ({
  settingsKey: (pageId) => pageSettingsKey(type, pageId),
  copyData,
})

/** How this machine copies a page of each type, for what the server did not copy itself. */
export const COPIERS: Readonly<Record<string, Copier | undefined>> = {
  tasks: copier('tasks', async () => (await import('@/features/tasks/data')).copyTasksData),
  habits: copier('habits', async () => (await import('@/features/habits/data')).copyHabitsData),
  goals: copier('goals', async () => (await import('@/features/goals/data')).copyGoalsData),
  calendar: copier('calendar', async () => (await import('@/features/calendar/data')).copyEventsData),
  notes: copier('notes', async () => (await import('@/features/notes/data')).copyNotesData),
  budget: copier('budget', async () => (await import('@/features/budget/data')).copyTransactionsData),
  bookshelf: copier('bookshelf', async () => (await import('@/features/bookshelf/data')).copyBooksData),
  focus: copier('focus', async () => (await import('@/features/focus/data')).copySessionsData),
  dashboard: copier('dashboard', null),
  // Trips have no rows yet.
  trips: copier('trips', null),
}

export const canCopyData = (typeId: string): boolean => Boolean(COPIERS[typeId]?.copyData)
export const canCopySettings = (typeId: string): boolean => COPIERS[typeId] !== undefined

export interface CopyParts {
  data: boolean
  settings: boolean
}

/** Copies what is asked for and answers what came across. */
export async function copyPageContents(
  typeId: string,
  fromPageId: string,
  toPageId: string,
  { data, settings }: CopyParts,
): Promise<CopyParts> {
  const known = COPIERS[typeId]
  if (!known) return { data: false, settings: false }
  const settingsCopied = settings && copySettings(known.settingsKey(fromPageId), known.settingsKey(toPageId))
  const dataCopied = data && known.copyData !== null && (await copyRows(known.copyData, fromPageId, toPageId))
  return { data: dataCopied, settings: settingsCopied }
}

function copySettings(fromKey: string, toKey: string): boolean {
  const stored = readText(fromKey)
  if (stored === null) return true
  if (!writeText(toKey, stored)) return false
  invalidateStoredSettings(toKey)
  return true
}

async function copyRows(
  load: () => Promise<CopyRows>,
  fromPageId: string,
  toPageId: string,
): Promise<boolean> {
  try {
    const copy = await load()
    await copy(fromPageId, toPageId)
    return true
  } catch {
    return false
  }
}
