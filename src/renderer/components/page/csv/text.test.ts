/*
 * Covers the CSV text layer: cells must survive writing and reading, foreign files must parse
 * whatever their line ends or separator, and broken quotes must be reported with their row. The
 * parser accepts everything, so `csvError` is tested apart from `parseCsv`. The last tests replace
 * the browser's download functions.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { csvError, downloadCsv, parseCsv, toCsv } from './text'

describe('writing and reading a cell', () => {
  test.each([
    ['plain text', 'Buy paint'],
    ['a comma and quotes', 'Say "hello", twice'],
    ['quotes alone', '""'],
    ['line breaks', 'one\ntwo\r\nthree\rfour'],
    ['spaces at the ends', '  indented  '],
    ['a semicolon', 'first; second'],
    ['a formula', '=1+1'],
    ['another script', '牛乳を買う, すぐ'],
    ['a byte-order mark inside', 'a\uFEFFb'],
  ])('keeps %s', (_, text) => {
    expect(parseCsv(toCsv(['A', 'B, C'], [[text, 'x']]))).toEqual([
      ['A', 'B, C'],
      [text, 'x'],
    ])
  })

  test('the file begins with a byte-order mark, and every line ends with CR LF', () => {
    // A null cell is written as nothing, so its row becomes a blank line, which `parseCsv` would
    // drop.
    expect(toCsv(['A'], [[null], [90]])).toBe('\uFEFFA\r\n\r\n90\r\n')
  })
})

// Only the first line decides the separator. In "A\na;b" it names none, so the comma applies and
// "a;b" stays one cell.
test.each([
  [
    'LF only',
    'A,B\n1,2\n',
    [
      ['A', 'B'],
      ['1', '2'],
    ],
  ],
  ['CR only', 'A\r1', [['A'], ['1']]],
  [
    'blank lines',
    'A,B\r\n\r\n , \r\n1,2',
    [
      ['A', 'B'],
      ['1', '2'],
    ],
  ],
  ['rows of different lengths', 'A\n1,2,3', [['A'], ['1', '2', '3']]],
  ['a quote in the middle of a cell', 'a"b,c"', [['ab,c']]],
  ['a quote left open', '"a\nb', [['a\nb']]],
  ['an empty last cell', 'a,', [['a', '']]],
  ['one column', 'A\na;b', [['A'], ['a;b']]],
  ['semicolons among commas', 'A,"B; C",D; E', [['A', 'B; C', 'D; E']]],
  ['no content', undefined, []],
])('reads a file with %s', (_, text, rows) => {
  expect(parseCsv(text)).toEqual(rows)
})

// The semicolon inside the quoted first header must not be taken for the separator, and the comma
// in "1,5" must stay in its cell.
test.each([
  ['semicolons', '"A; B";C, D\r\n1,5;"a;b"'],
  ['tabs', '"A; B"\tC, D\r\n1,5\ta;b'],
  ['vertical bars', '\uFEFF\n"A; B"|C, D\r\n1,5|a;b'],
  ['the character that the first line names', '\uFEFFsep=;\r\n"A; B";C, D\r\n1,5;"a;b"'],
])('reads columns separated by %s', (_, text) => {
  expect(parseCsv(text)).toEqual([
    ['A; B', 'C, D'],
    ['1,5', 'a;b'],
  ])
})

/**
 * Each row spans two lines and contains correct quotes, so a reported number must count rows, not
 * lines, and must not point at these.
 */
const rows = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => `Row ${from + at},"a ""b"",\nc"`).join('\n')

// The header is row 1 and blank lines count too, which makes "Paint" row 3 below. A line break is
// accepted only if the quotes enclose the whole cell, apart from spaces around them.
test.each([
  ['a quote left open at the end', `Title,Note\n${rows(2, 9)}\n"Paint,x`, 'Row 10 '],
  ['a stray quote', `Title,Note\n${rows(2, 9)}\nBoard 5",x\n${rows(11, 20)}`, 'Row 10 '],
  ['two stray quotes', `Title,Note\nBoard 5",x\n${rows(3, 9)}\nBoard 6",x\n`, 'Row 2 '],
  ['an opening quote alone', `Title,Note\n\n"Paint,x\n"Sand",x\n`, 'Row 3 '],
  ['a quote within its line', 'Title,Note\n5" board 6",x\n "two\nlines" ,x', null],
  ['no content', '', null],
])('a file with %s is accepted, or refused with the number of the row', (_, text, message) => {
  // The space after each expected number keeps "Row 1" from matching "Row 10".
  if (message) expect(csvError(text)).toContain(message)
  else expect(csvError(text)).toBeNull()
})

describe('the exported file', () => {
  afterEach(() => vi.restoreAllMocks())

  test.each([
    ['My  Work Tasks', 'my-work-tasks.csv'],
    ['', 'export.csv'],
  ])('of the page "%s" is called %s', async (page, file) => {
    const saved: { name: string; href: string }[] = []
    let blob: Blob | undefined
    // The spies catch the blob and the link, so no real download starts.
    vi.spyOn(URL, 'createObjectURL').mockImplementation((data) => {
      blob = data as Blob
      return 'blob:x'
    })
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
      saved.push({ name: this.download, href: this.href })
    })
    downloadCsv(page, '\uFEFFA\r\n')
    expect(saved).toEqual([{ name: file, href: 'blob:x' }])
    expect(blob?.type).toBe('text/csv;charset=utf-8')
    // Decoding the blob may drop the byte-order mark, so only the text after it is compared.
    expect(await blob?.text()).toContain('A\r\n')
  })
})
