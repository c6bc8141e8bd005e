/*
 * Copies the settings and the rows of one page to another page of the same type, each only if
 * asked for and known for that type. Settings are copied as stored text, rows through the records
 * of the type, and a failed write or row copy is reported as false to the caller.
 */
import { invalidateStoredSettings, pageSettingsKey } from '@/lib/settings/pageSettings'
import { readText, writeText } from '@/lib/storage'
import { pageType } from '@/workspace/pageTypes'
import { recordsOf } from './features'

export const canCopyData = (typeId: string): boolean => recordsOf(typeId) !== undefined
export const canCopySettings = (typeId: string): boolean => pageType(typeId) !== undefined

interface CopyParts {
  data: boolean
  settings: boolean
}

/** Copies everything that the server has not copied itself. Returns which parts were copied. */
export async function copyPageContents(
  typeId: string,
  fromPageId: string,
  toPageId: string,
  { data, settings }: CopyParts,
): Promise<CopyParts> {
  // False stands for a part that was not requested as well as for one that failed.
  return {
    settings: settings && canCopySettings(typeId) && copySettings(typeId, fromPageId, toPageId),
    data: data && canCopyData(typeId) && (await copyRows(typeId, fromPageId, toPageId)),
  }
}

function copySettings(typeId: string, fromPageId: string, toPageId: string): boolean {
  const stored = readText(pageSettingsKey(typeId, fromPageId))
  // Nothing stored means nothing to copy, which counts as success.
  if (stored === null) return true
  const key = pageSettingsKey(typeId, toPageId)
  if (!writeText(key, stored)) return false
  invalidateStoredSettings(key)
  return true
}

async function copyRows(typeId: string, fromPageId: string, toPageId: string): Promise<boolean> {
  try {
    const records = await recordsOf(typeId)?.()
    await records?.copy(fromPageId, toPageId)
    return true
  } catch {
    return false
  }
}
