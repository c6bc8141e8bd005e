import type { ReactNode } from 'react'
import type { LIMITS } from '../../../shared/limits.ts'

/** One rule of a sort. Later rules only compare rows that are equal by all earlier ones. */
export interface SortRule {
  field: string
  dir: 'asc' | 'desc'
}

/**
 * How a cell's editor was closed:
 * - `left`: by blur, by Escape, or by Shift+Tab from the first cell
 * - `entered`: by Enter, or by Tab from the last cell
 * - `dismissed`: its popover was closed with Escape or by a click outside
 * - `picked`: by choosing a day or an option
 */
export type CellExit = 'left' | 'entered' | 'dismissed' | 'picked'

/** How a cell's editor reads and writes one field. `Patch` is what it passes to `onCommit`. */
export interface FieldSpec<Row extends object, Patch extends object = Partial<Row>> {
  read: (row: Row) => string
  write: (text: string, row: Row) => Patch
  /** Whether the patch changes the row. By default every key is compared; null and undefined are equal. */
  changed?: ((patch: Patch, row: Row) => boolean) | undefined
  /** The length limit of the text, by default that of a line; null for no limit. */
  limit?: keyof typeof LIMITS | null | undefined
  inputMode?: 'numeric' | 'decimal' | undefined
  /** Runs at every change of the text and returns the text to show, such as `before` to reject the change. */
  sanitise?: ((text: string, before: string) => string) | undefined
  placeholder?: string | undefined
  /** Shown after the text, unless the field is empty. */
  suffix?: string | undefined
  align?: 'tabular' | undefined
  /** Shown before the input, as in the cell, so that the text does not move when the editor opens. */
  before?: ReactNode
}
