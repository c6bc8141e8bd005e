import type { CustomProperty } from '@/components/ui/settings/PropertyEditor'
import type { VocabularyItem } from '@/components/ui/Pill'
import { asRecord } from '@/lib/asRecord'
import { PILL_COLORS } from '@/lib/colors'
import type { ColumnOverrides } from './columns'

/** The settings that every page with a table has. */
export interface TableSettings extends ColumnOverrides {
  properties: CustomProperty[]
  /** Values that were deleted from the page's vocabulary. Rows may still have their ids. */
  former: VocabularyItem[]
  /** The values that a new row starts with. */
  defaults: object
}

/** The settings of a table that nobody has changed yet. */
export const DEFAULT_TABLE_SETTINGS: Omit<TableSettings, 'defaults'> = {
  properties: [],
  former: [],
  columns: {},
  columnOrder: [],
  columnWidths: {},
  columnLabels: {},
}

/** The colours that new values of a vocabulary get in turn. */
export const VOCABULARY_COLORS: readonly string[] = PILL_COLORS.map(({ id }) => id).filter(
  (id) => id !== 'teal',
)

/** Completes stored settings with the defaults, which also replace values that are not lists where lists belong. */
export function mergeTableSettings<Settings extends TableSettings>(
  initial: Settings,
  stored: unknown,
): Settings {
  const record = asRecord(stored)
  const merged: Record<string, unknown> = { ...initial, ...record }
  for (const [field, value] of Object.entries(initial)) {
    if (Array.isArray(value) && !Array.isArray(record[field])) merged[field] = value
  }
  for (const field of ['columns', 'columnWidths', 'columnLabels', 'defaults'] as const)
    merged[field] = { ...initial[field], ...asRecord(record[field]) }
  return merged as unknown as Settings
}
