/*
 * Checks that notes survive the way to CSV and back, and that CSV and Markdown from elsewhere can
 * be read. Most comparisons go through `contentOf`, which blanks the block ids, because the
 * Markdown does not carry them. The tests cover three layers: a full round trip, a merge into
 * notes that already exist, and the Markdown reader on its own.
 */
import { expect, test } from 'vitest'
import { notesFromCsv, notesToCsv } from './csv'
import { emptyBlock as b, emptyNote, emptySheet, type Block, type Note } from './model'
import { sheetsFromMarkdown } from './readMarkdown'
import { SEED_TAGS } from './settings'

const page = { tags: [...SEED_TAGS] }
/** The content of all sheets, without the ids of blocks. */
const contentOf = ({ sheets }: Pick<Note, 'sheets'>) =>
  sheets.map(({ name, blocks }) => [name, ...blocks.map((block) => ({ ...block, id: '' }))])

/**
 * Blocks that are hard to write as Markdown: plain text that looks like a list, quote, table,
 * divider or heading, line breaks inside a heading, cells with pipes and backslashes, and empty
 * blocks. Neighbours of the same type matter too, as two quotes in a row must not merge into one.
 */
const BLOCKS: Block[] = [
  b('heading', { text: 'One', level: 1 }),
  b('heading', { text: 'Three', level: 3 }),
  b('heading', { text: 'two\nlines\u2028more' }),
  b('heading'),
  b('text', { text: 'Dear Ана, "yes"; no, 3.5 | 7' }),
  ...['10. Mai', '3) \\', '\\> 2', '| a |', '***', '## b'].map((text) => b('text', { text })),
  b('bullet', { text: 'a' }),
  b('bullet', { text: '[x] pasted\n\n- lines\\' }),
  b('bullet'),
  b('numbered', { text: 'first' }),
  b('numbered', { text: 'second' }),
  b('numbered'),
  b('todo', { text: 'open' }),
  b('todo', { text: 'done', done: true }),
  b('quote', { text: 'two\n\nlines' }),
  b('quote', { text: 'another' }),
  b('divider'),
  b('table', {
    rows: [['Day', 'a|b\\|c'], ['--', '---'], ['', ''], ['short']],
  }),
  b('table'),
  b('bullet'),
]

test('notes stay the same when they are exported and imported again', () => {
  // One note has a single sheet, whose name is left out of the file, one has several sheets with
  // an empty one between them, and one is blank.
  const notes = [
    emptyNote({
      title: 'Идеи, "2026"',
      tags: ['ideas', 'gone'],
      date: '2026-03-08',
      pinned: true,
      updatedAt: '2026-03-09T10:00:00.000Z',
      sheets: [emptySheet('Sheet 1', BLOCKS)],
    }),
    emptyNote({ sheets: [emptySheet('Март', BLOCKS), emptySheet('Empty'), emptySheet('Last', BLOCKS)] }),
    emptyNote(),
  ]
  // Merging into an empty list turns each row into a new note, so nothing can be filled in from
  // the originals.
  const read = notesFromCsv(notesToCsv(notes, page), page).mergeInto([])
  // The fields that have a column of their own. Ids are left out because the file has no column
  // for them.
  const facts = ({ title, tags, date, pinned, updatedAt }: Note) => ({ title, tags, date, pinned, updatedAt })
  expect(read.map(facts)).toEqual(notes.map(facts))
  expect(read.map(contentOf)).toEqual(notes.map(contentOf))
})

test('an import keeps what the file cannot contain, such as icons, and keeps links if the text has not changed', () => {
  // The label contains Markdown signs, so it also has to be escaped on the way out and recognized
  // on the way in.
  const target = { kind: 'task', pageId: 'p', rowId: 't', label: 'Paint *it*' } as const
  const linked = emptyNote({
    title: 'Plan ',
    icon: { id: 'lucide:Rocket', color: 'violet' },
    calendar: { pageId: 'p', eventId: 'e' },
    sheets: [
      emptySheet('Plan', [
        b('text', { text: ' two\n\n  lines ' }),
        b('link', { target, kind: 'task' }),
        b('diagram', { source: { pageId: 'p', goalId: 'g', label: 'Run' } }),
      ]),
    ],
  })
  const text = notesToCsv([linked], page)
  // The file holds just the text of the link and the diagram. Their targets, the icon and the
  // calendar link have to come from the existing note.
  expect(notesFromCsv(text, page).mergeInto([linked])).toEqual([linked])
  // Changes one word of the content. Title and date stay as they were, so the row still finds its
  // note and keeps its id, but the content is now read from the file.
  const [changed] = notesFromCsv(text.replace('lines', 'words'), page).mergeInto([linked])
  expect(changed).toMatchObject({ id: linked.id, icon: linked.icon, calendar: linked.calendar })
  // Five entries are the sheet's name and four blocks, one block more than the linked note has.
  // The stored blocks have therefore been replaced by those read from the text.
  expect(changed && contentOf(changed)[0]).toHaveLength(5)
})

// Each case pairs a Markdown text with the expected sheet: its name first, then its blocks. An
// empty text still gives one sheet with one empty block, and a heading of level six is reduced to
// level three.
test.each<[string, unknown[]]>([
  ['', ['Sheet 1', b()]],
  [
    '* [X] a\r\n\r\n___\r\n  12) b',
    ['Sheet 1', b('todo', { text: 'a', done: true }), b('divider'), b('numbered', { text: 'b' })],
  ],
  [
    '###### deep\n>no blank\n> lines',
    ['Sheet 1', b('heading', { text: 'deep', level: 3 }), b('quote', { text: 'no blank\nlines' })],
  ],
  ['#tag\n**bold**', ['Sheet 1', b('text', { text: '#tag' }), b('text', { text: '**bold**' })]],
  [
    '| a | b |\n| 1 | 2 |\nend',
    [
      'Sheet 1',
      b('table', {
        rows: [
          ['a', 'b'],
          ['1', '2'],
        ],
      }),
      b('text', { text: 'end' }),
    ],
  ],
])('reads the Markdown %j', (text, [name, ...blocks]) => {
  expect(contentOf({ sheets: sheetsFromMarkdown(text) })).toEqual(
    contentOf({ sheets: [emptySheet(name as string, blocks as Block[])] }),
  )
})

test('reads files of other programs, and refuses files without notes', () => {
  // “Name”, “Tags” and “Body” are accepted in place of the exported headings. Categories are split
  // at the semicolon, and both come out in lower case.
  const [note] = notesFromCsv('Name,Tags,Body\nPlan,WORK; Zukunft,# A\r\n', page).mergeInto([])
  expect(note).toMatchObject({ title: 'Plan', tags: ['work', 'zukunft'], date: null, pinned: false })
  // A heading at the start names the sheet, even when there is only one.
  expect(note?.sheets[0]?.name).toBe('A')
  expect(() => notesFromCsv('Title\n', page)).toThrow('That file has no rows in it.')
  // `toThrow` looks for this text anywhere in the message, so the rest of the wording is free to
  // change.
  expect(() => notesFromCsv('Day\n1\n', page)).toThrow('no Title or Content column')
})
