import type { CustomProperty } from '@/components/ui/settings/PropertyEditor'
import type { VocabularyItem } from '@/components/ui/Pill'
import { PILL_COLORS } from '@/lib/colors'
import { completeSettings } from '@/lib/settings/completeSettings'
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

const entriesWith = (record: object, type: 'boolean' | 'number' | 'string') =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => typeof value === type))

/** Completes the stored settings of a page with a table. Wrong values are replaced by the defaults, or left out. */
export function mergeTableSettings<Settings extends TableSettings>(
  initial: Settings,
  stored: unknown,
): Settings {
  const settings = completeSettings(initial, stored)
  return {
    ...settings,
    columns: entriesWith(settings.columns, 'boolean'),
    columnWidths: entriesWith(settings.columnWidths, 'number'),
    columnLabels: entriesWith(settings.columnLabels, 'string'),
  }
}
