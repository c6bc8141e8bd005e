/*
 * Turns the properties that a user has added into table columns. `propertyColumns` maps each
 * property to `propertyColumn`, which looks up the type and returns a checkbox, a list of choices,
 * a day editor or a text editor. Values are not converted when a property changes its type, so
 * reading has to accept any shape, and a value is replaced only when the user edits it. Writing
 * returns a patch with the whole `properties` map of the row.
 */
import { vocabularyItem, type VocabularyItem } from '@/components/ui/Pill'
import type { CustomProperty } from '@/components/ui/settings/PropertyEditor'
import { formatDayDate } from '@/lib/dates'
import { withDecimalPoint } from '@/lib/decimal'
import { formatTime, parseTime } from '@/lib/time'
import type { PropertyValues } from '@/workspace/records/types'
import { CellCheckbox } from '@/components/table/cells/CellCheckbox'
import { Empty } from '@/components/table/cells/cells'
import { ChosenPills } from '@/components/table/cells/ChosenPills'
import type { FieldSpec } from '@/components/table/types'
import type { TableColumn } from './columns'
import type { RowColumn } from './rowColumn'

/** Columns that the user has added to a table. */

export interface PropertyType {
  id: string
  label: string
  /** The width of the column, in rem. */
  min: number
  align?: TableColumn['align']
  /**
   * Returns the value of a text that is not empty, by default the text itself. Returns undefined to keep the old value.
   */
  parse?: ((text: string) => unknown) | undefined
  /** Returns the text that the editor starts with. */
  format?: ((value: unknown) => string) | undefined
  /** Returns the text in the cell, by default the same as in the editor. */
  show?: ((value: unknown) => string) | undefined
  input?: Pick<FieldSpec<object>, 'inputMode' | 'sanitise'> | undefined
}

/** A column keeps its values when its type changes, so any value has to be read as a list of choices. */
const asIds = (value: unknown): string[] =>
  Array.isArray(value) ? value.map(String) : typeof value === 'boolean' ? [] : [asText(value)].filter(Boolean)
/**
 * Returns an empty string for anything but a list, so that callers can fall back with `||`.
 */
const namesOf = (value: unknown, items: readonly VocabularyItem[]) =>
  Array.isArray(value) ? value.map((id) => vocabularyItem(items, String(id)).label).join(', ') : ''

/**
 * Lists, null and missing values give an empty string. 0 and false give "0" and "false", which
 * count as text.
 */
const asText = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : ''

/**
 * Also used for a property whose type is not in the list.
 */
const TEXT: PropertyType = { id: 'text', label: 'Text', min: 10 }
export const PROPERTY_TYPES: readonly PropertyType[] = [
  TEXT,
  {
    id: 'number',
    label: 'Number',
    min: 6,
    align: 'tabular',
    // A browser's number input would drop the comma of "12,5".
    input: { inputMode: 'decimal', sanitise: (text) => text.replace(/[^\d\s.,e+-]/gi, '') },
    // Spaces are removed first. "1.2.3" gives NaN and too large a number gives Infinity; neither
    // is finite, so the old value stays.
    parse(text) {
      const number = Number(withDecimalPoint(text.replace(/\s/g, '')))
      return Number.isFinite(number) ? number : undefined
    },
  },
  { id: 'checkbox', label: 'Checkbox', min: 5.5, align: 'center' },
  { id: 'date', label: 'Date', min: 8.5, align: 'tabular', show: (day) => formatDayDate(asText(day)) },
  {
    id: 'time',
    label: 'Time',
    min: 6.5,
    align: 'tabular',
    // `parseTime` returns null for a text that it cannot read. Comparing with null lets a result
    // of 0 minutes pass as a time.
    parse(text) {
      const minutes = parseTime(text)
      return minutes === null ? undefined : formatTime(minutes, false)
    },
  },
  { id: 'tags', label: 'Tags', min: 9.5 },
]

export interface PropertyRow {
  properties: PropertyValues
}

function propertyColumn<Row extends PropertyRow & { id: string }>(
  { id, label, type: typeId }: CustomProperty,
  types: readonly PropertyType[],
): RowColumn<Row> {
  const type = types.find((each) => each.id === typeId) ?? TEXT
  // The defaults build on each other: without `show` the cell uses `format`, and without `format`
  // both use `asText`.
  const { min, align, parse = (text: string): unknown => text, format = asText, show = format, input } = type
  // The prefix keeps a property's id from clashing with a built-in column such as "name". `propId`
  // holds the id without it.
  const place = { id: `prop:${id}`, propId: id, type: type.id, label, min, align }
  // Both bounds are equal, so the track neither grows nor shrinks: a number column gets
  // "minmax(6rem, 6rem)".
  const column = { ...place, width: `minmax(${min}rem, ${min}rem)` }

  const read = ({ properties }: PropertyRow) => properties[id]
  // Copies the other properties, because the patch contains the map as a whole.
  const write = (row: PropertyRow, value: unknown) =>
    ({ properties: { ...row.properties, [id]: value } }) as Partial<Row>

  if (type.id === 'checkbox')
    return {
      ...column,
      // Only the value true counts as ticked. A list left over from a tags column is shown beside
      // the box until a click replaces it with true. The click inverts the value that was
      // rendered, but takes the other properties from `now`.
      cell: (row, { nameOf, locked, patch, vocabulary }, { label: name }) => (
        <>
          <CellCheckbox
            label={`${name} for ${nameOf(row)}`}
            title={name}
            checked={read(row) === true}
            locked={locked}
            onToggle={() => patch(row.id, (now) => write(now, read(row) !== true))}
          />
          {Array.isArray(read(row)) && (
            <span className="truncate text-muted-foreground">{namesOf(read(row), vocabulary.items)}</span>
          )}
        </>
      ),
    }

  if (type.id === 'tags') {
    // A text or number left over from another type becomes a single choice, such as "7" for 7. A
    // boolean gives none.
    const chosen = (row: PropertyRow) => asIds(read(row))
    return {
      ...column,
      cell: (row, { vocabulary }) => <ChosenPills ids={chosen(row)} items={vocabulary.items} />,
      edit: { choices: { read: chosen, write: (ids, row) => write(row, ids.length > 0 ? ids : null) } },
    }
  }

  // Shared by the day editor and the text editor. The latter replaces `read`.
  const field: FieldSpec<Row> = {
    ...input,
    align: align === 'tabular' ? align : undefined,
    limit: null,
    read: (row) => format(read(row)),
    // An empty text clears the value to null. A text that cannot be parsed gives an empty patch,
    // which is different: the old value stays.
    write(text, row) {
      const typed = text.trim()
      const value = typed ? parse(typed) : null
      return value === undefined ? {} : write(row, value)
    },
    // A missing value and null count as equal, so clearing an empty cell is no change.
    // `properties` is missing when `write` returned an empty patch.
    changed: ({ properties }, row) =>
      properties !== undefined && (properties[id] ?? null) !== (read(row) ?? null),
  }
  return {
    ...column,
    cell(row, { vocabulary }) {
      const value = read(row)
      // Tries the names of a list first, then the formatted value, then the raw one. `show` is not
      // called for an empty value, and if it returns nothing for a text such as "soon" in a date
      // column, that text itself appears.
      const text = namesOf(value, vocabulary.items) || (asText(value) && (show(value) || asText(value)))
      return text ? <span className="truncate">{text}</span> : <Empty />
    },
    edit:
      type.id === 'date'
        ? { day: field }
        : {
            text: (row, { vocabulary }) => ({
              ...field,
              // `format` would give an empty text for a list by default, so the editor starts with
              // the names that the cell shows.
              read: () => namesOf(read(row), vocabulary.items) || format(read(row)),
            }),
          },
  }
}

/** The columns of custom properties, which come after those of the page type. */
export const propertyColumns = <Row extends PropertyRow & { id: string }>(
  properties: readonly CustomProperty[],
  types = PROPERTY_TYPES,
): RowColumn<Row>[] => properties.map((property) => propertyColumn<Row>(property, types))
