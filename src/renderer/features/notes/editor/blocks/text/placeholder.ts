import type { Block } from '../../../model'

const PLACEHOLDERS: Partial<Record<Block['type'], string>> = {
  heading: 'Heading',
  bullet: 'List item',
  numbered: 'List item',
  todo: 'Checkbox',
  quote: 'Quote',
}

/**
 * Where a plain text may ask to be written into: in an empty sheet, on a phone without the button beside it, or at the
 * end of a sheet when nobody is typing.
 */
export type Invitation = 'sheet' | 'phoneSheet' | 'end' | undefined

const INVITATIONS = {
  sheet: 'Write, or press + or "/" to add a heading, list, table or link',
  phoneSheet: 'Write, or press "/" to add a heading, list, table or link',
  end: 'Write something',
}

export const placeholderFor = ({ type }: Block, invitation: Invitation) =>
  PLACEHOLDERS[type] ?? (invitation && INVITATIONS[invitation])
