import { emptySheet, nextSheetName, type Sheet } from '../../model'
import { copyOf } from '../blocks/blockEdits'

/** The sheets of a note after an edit, and the id of the active one. */
interface SheetEdit {
  sheets: Sheet[]
  active: string
}

export function addSheet(sheets: readonly Sheet[]): SheetEdit {
  const sheet = emptySheet(nextSheetName(sheets))
  return { sheets: [...sheets, sheet], active: sheet.id }
}

/**
 * When the active sheet is deleted, its left neighbour becomes active, or else the new first sheet. The only sheet of a
 * note cannot be deleted.
 */
export function removeSheet(sheets: readonly Sheet[], id: string, active: string): SheetEdit {
  const at = sheets.findIndex((sheet) => sheet.id === id)
  if (at < 0 || sheets.length < 2) return { sheets: [...sheets], active }
  const remaining = sheets.toSpliced(at, 1)
  return {
    sheets: remaining,
    active: active === id ? (remaining[Math.max(at - 1, 0)]?.id ?? active) : active,
  }
}

export function duplicateSheet(sheets: readonly Sheet[], id: string): SheetEdit {
  const at = sheets.findIndex((sheet) => sheet.id === id)
  const sheet = sheets[at]
  if (!sheet) return { sheets: [...sheets], active: id }
  const copy = emptySheet(`${sheet.name} (copy)`, sheet.blocks.map(copyOf))
  return { sheets: sheets.toSpliced(at + 1, 0, copy), active: copy.id }
}

/** A blank name is ignored. */
export const renameSheet = (sheets: readonly Sheet[], id: string, name: string): Sheet[] =>
  sheets.map((sheet) => (sheet.id === id && name.trim() ? { ...sheet, name: name.trim() } : sheet))
