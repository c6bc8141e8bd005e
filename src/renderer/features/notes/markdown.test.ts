/*
 * Checks both exports of a note against exact texts, and the file name that goes with them. The
 * table of cases runs a few blocks through Markdown and plain text at once, in an untitled note
 * with a single sheet, so that only the blocks show in the result. The last test covers what
 * surrounds the blocks: title, date, tags and sheet names.
 */
import { expect, test } from 'vitest'
import { exportName, toMarkdown, toPlainText } from './markdown'
import { emptyBlock, emptyNote, emptySheet, type Block } from './model'

const note = (...blocks: Block[]) => emptyNote({ sheets: [emptySheet('Sheet 1', blocks)] })
const b = emptyBlock
const link = { kind: 'task', pageId: 'p', rowId: 'r', label: 'Fire' } as const

test.each<[string, Block[], string, string]>([
  ['headings', [b('heading', { text: 'Plan', level: 1 })], '## Plan', 'PLAN'],
  [
    'numbered lists',
    ['numbered', 'numbered', 'text', 'numbered'].map((type) => b(type as Block['type'], { text: 'x' })),
    '1. x\n\n2. x\n\nx\n\n1. x',
    '1. x\n  2. x\nx\n  1. x',
  ],
  [
    'checkboxes',
    [b('todo', { text: 'a', done: true }), b('todo', { text: 'b' })],
    '- [x] a\n\n- [ ] b',
    '[x] a\n  [ ] b',
  ],
  ['quotes of several lines', [b('quote', { text: 'a\nb' })], '> a\n> b', 'a\n    b'],
  [
    'tables with bars in cells and uneven rows',
    [b('table', { rows: [['Day', 'a|b'], ['Monday'], ['1', '2', '3']] })],
    '| Day | a\\|b |\n| --- | --- |\n| Monday |\n| 1 | 2 | 3 |',
    'Day     a|b\n  Monday\n  1       2    3',
  ],
  [
    'links and diagrams that have a target',
    [
      b('link'),
      b('link', { target: link }),
      b('diagram'),
      b('diagram', { source: { pageId: 'p', goalId: 'g', label: 'Grow' } }),
    ],
    '**Fire** *(task)*\n\n> Goal diagram: **Grow**',
    '→ Fire (task)\n  → Goal: Grow',
  ],
])('exports %s', (_, blocks, markdown, text) => {
  // Both exports end with exactly one line break, which the cases leave out.
  expect(toMarkdown(note(...blocks))).toBe(`${markdown}\n`)
  // The first line of an expected text has no indent, because the export trims the start of the
  // whole text; the lines after it keep theirs.
  expect(toPlainText(note(...blocks))).toBe(`${text}\n`)
})

test('an export begins with the title and names each sheet if there are several, and its file is named after the title', () => {
  const sheets = ['April', 'May'].map((name) => emptySheet(name, [b('text', { text: 'x' })]))
  const whole = emptyNote({ title: ' Ideas ', date: '2026-03-08', tags: ['work', 'gone'], sheets })
  expect(toMarkdown(whole)).toBe(
    '# Ideas\n\n*Date: Mar 8, 2026 · Tags: work, gone*\n\n## April\n\nx\n\n## May\n\nx\n',
  )
  expect(toPlainText(whole)).toBe('Ideas\n=====\n\n[April]\n\nx\n\n[May]\n\nx\n')
  // Nothing of the lone emoji is left for a file name, so the export falls back to "note".
  expect(['Über uns!', 'Идеи', ' ❤️ '].map((title) => exportName({ title }, 'md'))).toEqual([
    'über-uns.md',
    'идеи.md',
    'note.md',
  ])
})
