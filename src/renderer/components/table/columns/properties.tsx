import { OverflowPills, type VocabularyItem } from '@/components/ui/Pill'
import type { CustomProperty } from '@/components/ui/settings/PropertyEditor'
import { formatDayDate } from '@/lib/dates'
import { withPoint } from '@/lib/decimal'
import type { PropertyValues } from '@/workspace/records/types'
import { CellCheckbox } from '@/components/table/cells/CellCheckbox'
import { Empty } from '@/components/table/cells/cells'
import type { TableColumn } from './columns'
import { vocabularyItem } from './tableSettings'
import type { FieldSpec } from '@/components/table/types'

/** Columns that the user has added to a table, with their values and editors. */

export interface PropertyType {
  id: string
  label: string
  /** The width of the column, in rem. */
  min: number
  align?: TableColumn['align']
}

const TEXT: PropertyType = { id: 'text', label: 'Text', min: 10 }
export const PROPERTY_TYPES: readonly PropertyType[] = [
  TEXT,
  { id: 'number', label: 'Number', min: 6, align: 'tabular' },
  { id: 'checkbox', label: 'Checkbox', min: 5.5, align: 'center' },
  { id: 'date', label: 'Date', min: 8.5, align: 'tabular' },
  { id: 'time', label: 'Time', min: 6.5, align: 'tabular' },
  { id: 'tags', label: 'Tags', min: 9.5 },
]

export const propertyType = (id: string | undefined, types = PROPERTY_TYPES): PropertyType =>
  types.find((type) => type.id === id) ?? TEXT

export const propertyColumns = (
  properties: readonly CustomProperty[],
  types = PROPERTY_TYPES,
): TableColumn[] =>
  properties.map((property) => {
    const { id: type, min, align } = propertyType(property.type, types)
    const width = `minmax(${min}rem, ${min}rem)`
    return { id: `prop:${property.id}`, propId: property.id, label: property.label, type, width, min, align }
  })

export interface PropertyRow {
  properties: PropertyValues
}

export const propertyValue = (row: PropertyRow, { propId = '' }: TableColumn): unknown =>
  row.properties[propId]

/** The change of a row that gives one of its properties a value. */
export const withProperty = (
  row: PropertyRow,
  { propId = '' }: TableColumn,
  value: unknown,
): PropertyRow => ({
  properties: { ...row.properties, [propId]: value },
})

/** The chosen ids of a tags property; anything else that was stored under it counts as none. */
export function propertyTags(row: PropertyRow, column: TableColumn): string[] {
  const value = propertyValue(row, column)
  return Array.isArray(value) ? value.map(String) : []
}

const asText = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : ''

/** What no number is leaves the old value. */
function typedNumber(text: string, old: unknown): unknown {
  const typed = withPoint(text.replace(/\s/g, ''))
  if (!typed) return null
  return Number.isFinite(Number(typed)) ? Number(typed) : old
}

/** Describes a property that is typed or picked; those of the types checkbox and tags have editors of their own. */
export function propertyField<Row extends PropertyRow>(column: TableColumn): FieldSpec<Row> {
  const { type, label, propId = '' } = column
  // A browser's own number field drops the comma of "12,5".
  const number = type === 'number'
  return {
    type: type === 'date' || type === 'time' ? type : 'text',
    inputMode: number ? 'decimal' : undefined,
    sanitise: number ? (text) => text.replace(/[^\d\s.,e+-]/gi, '') : undefined,
    align: column.align === 'tabular' ? 'tabular' : undefined,
    placeholder: label,
    read: (row) => asText(propertyValue(row, column)),
    write: (text, row) =>
      withProperty(
        row,
        column,
        number ? typedNumber(text, propertyValue(row, column)) : text.trim() || null,
      ) as Partial<Row>,
    changed: (patch, row) => (patch.properties?.[propId] ?? null) !== (row.properties[propId] ?? null),
  }
}

interface PropertyCellProps {
  column: TableColumn
  row: PropertyRow
  /** Names the row for assistive technology. */
  name: string
  tags: readonly VocabularyItem[]
  locked: boolean
  onPatch: (patch: PropertyRow) => void
}

export function PropertyCell({ column, row, name, tags, locked, onPatch }: PropertyCellProps) {
  const value = propertyValue(row, column)
  if (column.type === 'checkbox') {
    return (
      <CellCheckbox
        label={`${column.label} for ${name}`}
        title={column.label}
        checked={value === true}
        locked={locked}
        onToggle={() => onPatch(withProperty(row, column, value !== true))}
      />
    )
  }
  if (column.type === 'tags') {
    const chosen = propertyTags(row, column)
    return chosen.length > 0 ? (
      <OverflowPills items={chosen.map((id) => vocabularyItem(tags, id))} />
    ) : (
      <Empty />
    )
  }
  const text = asText(value)
  if (!text) return <Empty />
  return <span className="truncate">{column.type === 'date' ? formatDayDate(text) : text}</span>
}
