/**
 * What a field of a row holds. Whoever carries a change over to what somebody else has written, gives back what was
 * typed, or has links follow a row that moves, knows it from here alone.
 */
export type FieldKind =
  /** A choice, a day or a number. It changes as a whole. */
  | 'value'
  /** What somebody types, as a whole, too. */
  | 'text'
  /** What several windows may type in at the same time. */
  | 'words'
  /** A map, every entry of which changes by itself. */
  | 'map'
  /** The same of what somebody types. */
  | 'texts'
  /** The id of a row on another page, what a link calls it, the id of that page, and its name. */
  | 'row'
  | 'rowName'
  | 'page'
  | 'pageName'
  /** The fields of a link, or of every entry in a list. */
  | FieldKinds

export interface FieldKinds {
  readonly [field: string]: FieldKind
}

/** The fields that the interface writes. */
export type WrittenFields<Row> = FieldKinds & { readonly [Name in keyof Row & string]?: FieldKind }

/** What a `RowLink` holds. */
export const ROW_LINK = { pageId: 'page', rowId: 'row', label: 'rowName' } as const

/** What a part of a value holds: a field of a link, or an entry of a list or map. */
export function partKind(kind: FieldKind, whole: unknown, part: string): FieldKind {
  if (typeof kind === 'object') return Array.isArray(whole) ? kind : (kind[part] ?? 'value')
  return kind === 'texts' ? 'text' : kind === 'map' ? 'value' : kind
}
