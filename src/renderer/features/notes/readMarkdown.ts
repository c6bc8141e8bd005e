import { emptyBlock, emptySheet, nextSheetName, type Block, type Sheet } from './model'

const isTableLine = (line: string) => line.length > 1 && line.startsWith('|') && line.endsWith('|')
const isQuoteLine = (line: string) => line.startsWith('>')

function readTable(lines: readonly string[]): Block {
  const rows = lines.map((line) =>
    line
      .slice(1, -1)
      // A bar within a cell has a backslash before it.
      .split(/(?<!\\)\|/)
      .map((cell) => cell.trim().replaceAll('\\|', '|')),
  )
  const isRule = rows[1]?.every((cell) => /^-{2,}$/.test(cell))
  return emptyBlock('table', { rows: isRule ? rows.toSpliced(1, 1) : rows })
}

const readQuote = (lines: readonly string[]) =>
  emptyBlock('quote', { text: lines.map((line) => line.replace(/^>\s?/, '')).join('\n') })

/** Finds the place for a backslash in plain text that would be read as another type of block, such as "10. May". */
const NEEDS_ESCAPE =
  /^\s*(?:\d+(?=\\*[.)](?:\s|$))|(?=\\*(?:>|\[[ xX]\]\s|#{2,6}(?:\s|$)|\|[^\n]*\|\s*$|(?:-{3,}|\*{3,}|_{3,})\s*$)))/

/**
 * Adds a backslash to plain text that would be read as another type of block. "# " and "- " are not escaped, so they
 * keep their meaning in Markdown.
 */
export const escapeText = (text: string) => text.replace(NEEDS_ESCAPE, '$&\\')
const unescapeText = (text: string) => (NEEDS_ESCAPE.test(text) ? text.replace('\\', '') : text)

/** What a single line can be. The first match counts. */
const LINE_PATTERNS: readonly (readonly [form: RegExp, read: (...found: string[]) => Block])[] = [
  [
    /^(#{2,6})(?:\s+(.*))?$/s,
    (signs = '', text = '') => emptyBlock('heading', { text, level: Math.min(signs.length - 1, 3) }),
  ],
  [/^[-*]\s+\[([ xX])\]\s+(.*)$/s, (mark, text = '') => emptyBlock('todo', { text, done: mark !== ' ' })],
  [/^[-*]\s+(.*)$|^-$/s, (text = '') => emptyBlock('bullet', { text })],
  [/^(?:-{3,}|\*{3,}|_{3,})$/, () => emptyBlock('divider')],
  [/^\d+[.)](?:\s+(.*))?$/s, (text = '') => emptyBlock('numbered', { text })],
]

function readLine(line: string): Block {
  for (const [form, read] of LINE_PATTERNS) {
    const found = form.exec(line)
    if (found) return read(...found.slice(1))
  }
  return emptyBlock('text', { text: line })
}

/** Reads the sheets of a Markdown text. A line "# Name" begins a new sheet; without such a line there is one sheet. */
export function sheetsFromMarkdown(text: string): Sheet[] {
  const lines = text.split('\n').map((line) => line.trim())
  const sheets: Sheet[] = []
  const open = (name?: string) => {
    const sheet = emptySheet(name || nextSheetName(sheets), [])
    sheets.push(sheet)
    return sheet
  }
  for (let at = 0; at < lines.length; at += 1) {
    const line = lines[at] ?? ''
    const heading = /^#(?:\s+(.*))?$/s.exec(line)
    if (heading) open(heading[1])
    if (heading || !line) continue
    const { blocks } = sheets.at(-1) ?? open()
    const isBlockLine = [isTableLine, isQuoteLine].find((test) => test(line))
    if (!isBlockLine) {
      const block = readLine(line)
      while (block.type !== 'text' && block.text.endsWith('\\') && lines[at + 1]) {
        at += 1
        block.text = `${block.text.slice(0, -1)}\n${lines[at]}`
      }
      if (block.type === 'text' || block.type === 'bullet') block.text = unescapeText(block.text)
      blocks.push(block)
      continue
    }
    const end = lines.findIndex((other, index) => index > at && !isBlockLine(other))
    const blockLines = lines.slice(at, end < 0 ? undefined : end)
    blocks.push(isBlockLine === isTableLine ? readTable(blockLines) : readQuote(blockLines))
    at += blockLines.length - 1
  }
  if (sheets.length === 0) open()
  return sheets.map((sheet) => (sheet.blocks.length > 0 ? sheet : { ...sheet, blocks: [emptyBlock()] }))
}
