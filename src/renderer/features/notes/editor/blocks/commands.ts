/*
 * Defines the commands that create or change blocks, searches them for the slash menu and decides
 * what typed text means. One constant table feeds everything: its ids form a type that the "+"
 * menu must use, and a map built from it serves lookups by id and by exact name. Reading text goes
 * from the most specific meaning to the least: a finished command, the beginning of one, a
 * shortcut of a block type, and finally plain text.
 */
import { BLOCK_TYPES } from '../../blockTypes'
import type { Block, BlockTypeId } from '../../model'

export interface BlockCommand {
  id: string
  label: string
  hint?: string
  type: BlockTypeId
  /**
   * Fields that tell apart commands of the same type, such as the level of a heading or the kind
   * of a link.
   */
  extra?: Partial<Block>
  /**
   * These must be in lower case, because the typed text is lowered before it is compared with them
   * and they are not.
   */
  keywords: readonly string[]
}

/** All commands, in the order of the slash menu. */
const BLOCK_COMMANDS = [
  { id: 'text', label: 'Text', type: 'text', keywords: ['text', 'paragraph', 'plain', 'p'] },
  {
    id: 'h1',
    label: 'Heading 1',
    type: 'heading',
    extra: { level: 1 },
    keywords: ['heading1', 'h1', 'title', 'large'],
  },
  {
    id: 'h2',
    label: 'Heading 2',
    type: 'heading',
    extra: { level: 2 },
    keywords: ['heading2', 'h2', 'subtitle'],
  },
  {
    id: 'h3',
    label: 'Heading 3',
    type: 'heading',
    extra: { level: 3 },
    keywords: ['heading3', 'h3', 'small'],
  },
  {
    id: 'bullet',
    label: 'Bulleted list',
    type: 'bullet',
    keywords: ['bulleted', 'bullet', 'list', 'ul', 'points'],
  },
  {
    id: 'numbered',
    label: 'Numbered list',
    type: 'numbered',
    keywords: ['numbered', 'number', 'list', 'ol', 'steps'],
  },
  { id: 'todo', label: 'Checkbox', type: 'todo', keywords: ['checkbox', 'check', 'todo', 'task', 'tick'] },
  { id: 'quote', label: 'Quote', type: 'quote', keywords: ['quote', 'callout', 'cite'] },
  {
    id: 'divider',
    label: 'Divider',
    type: 'divider',
    keywords: ['divider', 'rule', 'line', 'hr', 'separator'],
  },
  { id: 'table', label: 'Table', type: 'table', keywords: ['table', 'grid', 'rows', 'columns'] },
  {
    id: 'link-page',
    label: 'Page',
    hint: 'A direct link to any page in the app.',
    type: 'link',
    extra: { kind: 'page' },
    keywords: ['page', 'link', 'goto'],
  },
  {
    id: 'link-task',
    label: 'Task',
    hint: 'The task’s whole row, drawn here. Read-only until you unlock it.',
    type: 'link',
    extra: { kind: 'task' },
    keywords: ['task', 'link', 'row', 'todo'],
  },
  {
    id: 'goal-diagram',
    label: 'Goal diagram',
    hint: 'The goal’s steps, drawn the way that goal draws them.',
    type: 'diagram',
    keywords: ['goal', 'diagram', 'roadmap', 'tree', 'steps'],
  },
  {
    id: 'link-goal',
    label: 'Goal link',
    hint: 'Just the goal’s name, as a link.',
    type: 'link',
    extra: { kind: 'goal' },
    keywords: ['goal', 'link', 'simple'],
  },
] as const satisfies readonly BlockCommand[]

/**
 * The table is `as const`, so this is a union of its literal ids, and a misspelled id in the "+"
 * menu does not compile.
 */
type CommandId = (typeof BLOCK_COMMANDS)[number]['id']

interface MenuGroup {
  id: string
  label: string
  separatorBefore?: boolean
  entries: readonly MenuEntry[]
}
/**
 * A group may contain further groups, as "Goal" does inside "Link".
 */
export type MenuEntry = CommandId | MenuGroup

/** The menu of the "+" button beside a block. */
export const BLOCK_MENU: readonly MenuEntry[] = [
  'text',
  { id: 'heading', label: 'Heading', entries: ['h1', 'h2', 'h3'] },
  { id: 'list', label: 'List', entries: ['bullet', 'numbered'] },
  'todo',
  'quote',
  'divider',
  'table',
  {
    id: 'link',
    label: 'Link',
    separatorBefore: true,
    entries: [
      'link-page',
      'link-task',
      { id: 'goal', label: 'Goal', entries: ['goal-diagram', 'link-goal'] },
    ],
  },
]

const commands: ReadonlyMap<string, BlockCommand> = new Map(
  BLOCK_COMMANDS.map((command) => [command.id, command]),
)
/**
 * The cast removes the `undefined` of `Map.get`. It holds because `CommandId` comes from the same
 * table that fills the map.
 */
export const blockCommand = (id: CommandId) => commands.get(id) as BlockCommand

/** Commands with a word that begins with `query` come before those with a word that only contains it. */
export function matchCommands(query: string): readonly BlockCommand[] {
  // An empty query becomes "", with which every word begins, so all 14 commands are returned in
  // table order.
  const text = query.trim().toLowerCase()
  const all: readonly BlockCommand[] = BLOCK_COMMANDS
  // The label counts as one word, spaces included, so "goal l" finds "Goal link".
  const words = ({ label, keywords }: BlockCommand) => [label.toLowerCase(), ...keywords]
  const beginning = all.filter((command) => words(command).some((word) => word.startsWith(text)))
  const containing = all.filter((command) => words(command).some((word) => word.includes(text)))
  // A word that begins with the text also contains it, so the second list has to drop what the
  // first already has. For "st", "steps" puts the numbered list and the goal diagram first, and
  // the bulleted list follows because "list" merely contains it.
  return [...beginning, ...containing.filter((command) => !beginning.includes(command))]
}

/** What the text of a plain block means. */
type Typed =
  | { kind: 'command'; command: BlockCommand }
  /** The beginning of a command, for which the slash menu shows the matches. */
  | { kind: 'query'; query: string }
  | { kind: 'shortcut'; type: BlockTypeId; extra: Partial<Block> }
  | { kind: 'text' }

export function readTyped(text: string): Typed {
  // The whitespace at the end is what finishes a command: "/h1 " gives "h1", while "/h1" gives
  // nothing here and is read as a query below.
  const name = /^\/([a-z\d\- ]*)\s$/i.exec(text)?.[1]?.trim().toLowerCase()
  // The name must equal a label or keyword in full, and the first command in table order wins:
  // "/task " is the checkbox, which precedes the task link. For "/ " the name is empty and the
  // search is skipped.
  const command =
    name &&
    [...commands.values()].find((each) => each.label.toLowerCase() === name || each.keywords.includes(name))
  if (command) return { kind: 'command', command }

  // A lone "/" gives an empty query, which still has to open the menu, hence the comparison with
  // `undefined` instead of a truth test. Whitespace anywhere rules out a query.
  const query = /^\/(\S*)$/.exec(text)?.[1]
  if (query !== undefined) return { kind: 'query', query }

  for (const { id, shortcut } of BLOCK_TYPES) {
    const found = shortcut?.exec(text)
    // The first group that a shortcut captures, if there is one, is taken as the level: "*2 "
    // gives a level of 2, and "- " gives no extra fields.
    if (found) return { kind: 'shortcut', type: id, extra: found[1] ? { level: Number(found[1]) } : {} }
  }
  return { kind: 'text' }
}
