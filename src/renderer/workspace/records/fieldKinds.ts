/**
 * What a field of a row holds. This decides how it is merged with the changes of others, whether its text can be copied
 * after a refusal, and whether it is updated when a linked row moves.
 */
export type FieldKind =
  /** A choice, a day or a number, which is replaced as a whole. */
  | 'value'
  /** Typed text that is replaced as a whole, such as a title. */
  | 'text'
  /** Typed text that is merged, since several windows may write in it at the same time. */
  | 'words'
  /** A map whose entries change one by one. */
  | 'map'
  /** A map of typed texts, which change one by one. */
  | 'texts'
  /** The parts of a link: the id of the linked row, its label, the id of its page, and the name of that page. */
  | 'row'
  | 'rowName'
  | 'page'
  | 'pageName'
  /** The fields of an object, such as a link, or of every entry in a list. */
  | FieldKinds

export interface FieldKinds {
  readonly [field: string]: FieldKind
}

/** The fields that the interface writes. */
export type WrittenFields<Row> = FieldKinds & { readonly [Name in keyof Row & string]?: FieldKind }

/** The fields of a `RowLink`. */
export const ROW_LINK = { pageId: 'page', rowId: 'row', label: 'rowName' } as const

/** The kind of a part of a value: of a field of an object, or of an entry of a list or map. */
export function partKind(kind: FieldKind, whole: unknown, part: string): FieldKind {
  if (typeof kind === 'object') return Array.isArray(whole) ? kind : (kind[part] ?? 'value')
  return kind === 'texts' ? 'text' : kind === 'map' ? 'value' : kind
}
