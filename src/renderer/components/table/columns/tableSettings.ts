import type { CustomProperty } from '@/components/ui/settings/PropertyEditor'
import type { VocabularyItem } from '@/components/ui/Pill'
import { asRecord } from '@/lib/asRecord'
import { PILL_COLORS } from '@/lib/colors'
import type { ColumnOverrides } from './columns'

/** What the settings of every page with a table hold. */
export interface TableSettings extends ColumnOverrides {
  properties: CustomProperty[]
  /** The values that were deleted from the page's vocabulary. Rows may still hold their ids. */
  former: VocabularyItem[]
  /** The values that a new row starts with. */
  defaults: object
}

/** A table that nobody has changed yet. */
export const PLAIN_TABLE: Omit<TableSettings, 'defaults'> = {
  properties: [],
  former: [],
  columns: {},
  columnOrder: [],
  columnWidths: {},
  columnLabels: {},
}

/** The colours that values of a vocabulary take in turn. */
export const VOCABULARY_COLORS: readonly string[] = PILL_COLORS.map(({ id }) => id).filter(
  (id) => id !== 'teal',
)

/** A whole record from what is stored of it: fields that it lacks, or that are no lists where lists belong, keep their defaults. */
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
