import { valueName, type NamedValue } from '@/lib/settings/formerValues'
import { findNamed, propertyId, slug, vocabularyReader } from '@/lib/slug'
import type { RowRules } from './options'
import type { PropertyValues, RecordRow } from './types'

interface Columns {
  properties?: readonly NamedValue[]
  columnLabels?: Readonly<Record<string, string>>
}

/** Where each own property of a row belongs on another page: in its column of the same name, now or once it has one. */
function columnsThere(ids: readonly string[], here: Columns, there: Columns): Map<string, string> {
  const nameIn = ({ properties = [], columnLabels }: Columns, id: string) =>
    columnLabels?.[`prop:${id}`] || valueName(properties, id)
  const places = new Map<string, string>()
  const left = [...(there.properties ?? [])]
  const taken = [...left]
  const shown = (here.properties ?? []).map(({ id }) => id)
  for (const id of new Set([...shown, ...ids])) {
    const own = nameIn(here, id)
    // What came from a page that calls another column like this one has got a number.
    const plain = id.replace(/-\d+$/, '')
    const name = own === id && shown.includes(plain) ? plain : own
    const column =
      findNamed(name, left, (each) => nameIn(there, each.id)) ??
      // A name without a letter, such as "€", has left no trace in the id.
      left.find((each) => each.id === id && !slug(nameIn(there, id)))
    if (column) left.splice(left.indexOf(column), 1)
    const place = column?.id ?? propertyId(slug(name) ? name : id, taken, there.columnLabels)
    taken.push({ id: place, label: name })
    places.set(id, place)
  }
  return places
}

/**
 * A row knows the tags and columns of its page by their ids, and two pages may call different things by the same one. So
 * it goes from page to page by their names. `field` of the row holds ids of `list` in the settings.
 */
export const byNames =
  <Row extends RecordRow, List extends string>(
    settingsOf: (pageId: string) => Columns & Record<List, readonly NamedValue[]>,
    field: keyof Row,
    list: List,
  ): NonNullable<RowRules<Row>['fit']> =>
  (row, fromPageId, toPageId) => {
    const [here, there] = [settingsOf(fromPageId), settingsOf(toPageId)]
    const read = vocabularyReader(there[list])
    // In this order "C" keeps its id from "C++", whichever of them the row has.
    for (const { label } of here[list].toSorted((one, other) => one.label.length - other.label.length))
      read(label.trim())
    const idThere = (id: string) => read(valueName(here[list], id).trim() || id)
    const valueThere = (value: unknown) =>
      Array.isArray(value)
        ? [...new Set(value.map((id: unknown) => (typeof id === 'string' ? idThere(id) : id)))]
        : value
    const held = row[field]
    const fields = { [field]: typeof held === 'string' ? idThere(held) : valueThere(held) } as Partial<Row>
    const { properties } = row as { properties?: PropertyValues }
    if (!properties) return fields
    const columns = columnsThere(Object.keys(properties), here, there)
    const values = Object.entries(properties).map(([id, value]) => [columns.get(id), valueThere(value)])
    return { ...fields, properties: Object.fromEntries(values) as PropertyValues }
  }
