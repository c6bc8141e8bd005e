/*
 * Lists the kinds of block a note can hold, with the texts that describe them and the typed
 * characters that produce them. It is plain data: `typed` is what the user reads and `shortcut` is
 * what gets matched, so the two must be changed together. The shortcuts are not Markdown
 * throughout; `# ` makes a table, and `*2 ` makes a heading.
 */
import type { BlockTypeId } from './model'

interface BlockType {
  id: BlockTypeId
  label: string
  hint: string
  /** The characters that turn an empty line into this type, as shown to the user. `shortcut` matches them. */
  typed?: string
  /**
   * Matches the whole line, not just its start, so `- ` matches but `- milk` does not. A type
   * without a pattern, such as plain text, has no shortcut.
   */
  shortcut?: RegExp
}

/**
 * No two patterns may match the same line. `* ` is a bullet while `*1 ` is a heading, because the
 * bullet needs a space right after its sign. The divider's space is optional, so `---` matches at
 * the third dash.
 */
export const BLOCK_TYPES: readonly BlockType[] = [
  { id: 'text', label: 'Text', hint: 'Plain paragraph.' },
  {
    id: 'heading',
    label: 'Heading',
    hint: 'A section title. Three sizes.',
    typed: '*1 / *2 / *3',
    shortcut: /^\*([1-3])\s$/,
  },
  { id: 'bullet', label: 'Bulleted list', hint: 'A list of points.', typed: '- ', shortcut: /^[-*]\s$/ },
  {
    id: 'numbered',
    label: 'Numbered list',
    hint: 'A list of steps, numbered as you go.',
    typed: '1. ',
    shortcut: /^1[.)]\s$/,
  },
  {
    id: 'todo',
    label: 'Checkbox',
    hint: 'A box you tick, inside this note. Not a task on a Tasks page.',
    typed: '[] ',
    shortcut: /^\[\]\s$/,
  },
  {
    id: 'quote',
    label: 'Quote',
    hint: 'Set apart from the text around it.',
    typed: '"" ',
    shortcut: /^""\s$/,
  },
  { id: 'divider', label: 'Divider', hint: 'A rule across the note.', typed: '---', shortcut: /^---\s?$/ },
  {
    id: 'table',
    label: 'Table',
    hint: 'A small grid. Rows and columns you add by hand.',
    typed: '# ',
    shortcut: /^#\s$/,
  },
  {
    id: 'link',
    label: 'Link',
    hint: 'A page, a task, a goal or a calendar event — the real one, by name.',
    typed: '-> ',
    shortcut: /^->\s$/,
  },
  {
    id: 'diagram',
    label: 'Goal diagram',
    hint: 'A goal’s steps, drawn the way that goal draws them. Read-only, and it follows the goal.',
    typed: '<> ',
    shortcut: /^<>\s$/,
  },
]
