/*
 * Checks the search of the slash menu and the reading of typed text with tables of cases. Each
 * table reduces a result to one string, so a row can state the whole expectation.
 */
import { expect, test } from 'vitest'
import { matchCommands, readTyped } from './commands'

test.each([
  ['', 14, 'Text Heading 1 Heading 2'],
  ['ta', 3, 'Checkbox Table Task'],
  ['h', 6, 'Heading 1 Heading 2 Heading 3 Divider Text Checkbox'],
  [' ST', 3, 'Numbered list Goal diagram Bulleted list'],
  ['calendar', 0, ''],
])('"/%s" offers %i commands, with the best matches first', (query, count, labels) => {
  const found = matchCommands(query).map(({ label }) => label)
  // The count covers all matches, while the labels in the table are just the start of the joined
  // list.
  expect(found).toHaveLength(count)
  expect(found.join(' ').startsWith(labels)).toBe(true)
})

test.each([
  ['/', 'query '],
  ['/h1', 'query h1'],
  ['/h1 ', 'command h1'],
  ['/Heading 1 ', 'command h1'],
  ['/HEADING1 ', 'command h1'],
  ['/task ', 'command todo'],
  ['/row ', 'command link-task'],
  ['/heading ', 'text'],
  ['/calendar ', 'text'],
  ['/h1  x', 'text'],
  ['*2 ', 'shortcut heading 2'],
  ['*4 ', 'text'],
  ['* ', 'shortcut bullet'],
  ['- ', 'shortcut bullet'],
  ['1) ', 'shortcut numbered'],
  ['2. ', 'text'],
  ['[] ', 'shortcut todo'],
  ['"" ', 'shortcut quote'],
  ['--', 'text'],
  ['---', 'shortcut divider'],
  ['# ', 'shortcut table'],
  ['-> ', 'shortcut link'],
  ['<> ', 'shortcut diagram'],
  ['a- ', 'text'],
])('%j is read as "%s"', (text, meaning) => {
  const typed = readTyped(text)
  // Functions delay the reading of each detail, so just the one for the actual kind runs.
  const detail = {
    command: () => typed.kind === 'command' && typed.command.id,
    query: () => typed.kind === 'query' && typed.query,
    shortcut: () => typed.kind === 'shortcut' && [typed.type, typed.extra.level].join(' ').trim(),
    text: () => '',
  }[typed.kind]()
  // An empty query still leaves the space after its kind, which is why "/" expects "query " with a
  // space at the end.
  expect(typed.kind === 'text' ? 'text' : `${typed.kind} ${String(detail)}`).toBe(meaning)
})
