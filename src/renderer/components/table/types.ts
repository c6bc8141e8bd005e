import type { ReactNode } from 'react'
import type { LIMITS } from '../../../shared/limits.ts'

/** One rule of an ordered sort; later rules decide only between rows that all earlier ones find equal. */
export interface SortRule {
  field: string
  dir: 'asc' | 'desc'
}

/**
 * How a cell's editor was closed: its field was left, Enter or Tab ended the work on its row, its panel was dismissed, or
 * something was picked there.
 */
export type CellExit = 'left' | 'entered' | 'dismissed' | 'picked'

/** What an in-cell editor needs to know of one field. `Patch` is the change that a commit hands to the page. */
export interface FieldSpec<Row extends object, Patch extends object = Partial<Row>> {
  read: (row: Row) => string
  write: (text: string, row: Row) => Patch
  /** Whether the patch changes the row; by default some key of it differs, null and missing counting as equal. */
  changed?: ((patch: Patch, row: Row) => boolean) | undefined
  /** What the server takes of the text, by default a line; null for as much as you like. */
  limit?: keyof typeof LIMITS | null | undefined
  inputMode?: 'numeric' | 'decimal' | undefined
  /** Applied to every change of the text; may go back to the one before it. */
  sanitise?: ((text: string, before: string) => string) | undefined
  placeholder?: string | undefined
  /** Shown behind the text while there is any. */
  suffix?: string | undefined
  align?: 'tabular' | undefined
  /** What also stands before the name in its cell, so that it does not jump when the cell opens. */
  before?: ReactNode
}
