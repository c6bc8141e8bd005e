import type { Block } from '../../../model'

const PLACEHOLDERS: Partial<Record<Block['type'], string>> = {
  heading: 'Heading',
  bullet: 'List item',
  numbered: 'List item',
  todo: 'Checkbox',
  quote: 'Quote',
}

/**
 * Which placeholder an empty text shows: that of an empty sheet (phones have no "+" button to mention), or that at the
 * end of a sheet after a pause in typing.
 */
export type PlaceholderKind = 'sheet' | 'phoneSheet' | 'end' | undefined

const TEXT_PLACEHOLDERS = {
  sheet: 'Write, or press + or "/" to add a heading, list, table or link',
  phoneSheet: 'Write, or press "/" to add a heading, list, table or link',
  end: 'Write something',
}

export const placeholderFor = ({ type }: Block, kind: PlaceholderKind) =>
  PLACEHOLDERS[type] ?? (kind && TEXT_PLACEHOLDERS[kind])
