/*
 * Writes a note as Markdown or as plain text, and names the file for it. Both exports take the
 * same path: the blocks of a sheet get their list numbers, a switch on the type turns each block
 * into lines, and the lines of all sheets are joined and tidied at the end. A block that yields no
 * lines, such as a link without a target, thus disappears from the export.
 */
import { formatDayDate } from '@/lib/dates'
import { slug } from '@/lib/slug'
import { blockText, listNumbers, type Block, type Note, type Sheet } from './model'
import { escapeText } from './readMarkdown'

/** Joins the lines, without repeated empty ones and without any at the start or end. */
const tidy = (lines: readonly string[]) =>
  lines
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()

const checkbox = ({ done }: Block) => (done ? '[x]' : '[ ]')

/** A backslash at the end of a line keeps the next line in the same item. */
const listItem = (sign: string, text: string) => [`${sign} ${text.trimEnd().replaceAll('\n', '\\\n')}`]

function markdownBlock(block: Block, number: number): string[] {
  const text = blockText(block)
  switch (block.type) {
    case 'heading':
      // Level 1 gives "##", a missing level counts as 2 and gives "###", and anything above 3
      // stays at "####". A single "#" is never used, since it begins a new sheet when the text is
      // read.
      return listItem('#'.repeat(Math.min(block.level ?? 2, 3) + 1), text)
    case 'bullet':
      // A bullet with the text "[x] a" would be read as a checkbox, so it is written as "- \[x]
      // a".
      return listItem('-', escapeText(text))
    case 'numbered':
      return listItem(`${number}.`, text)
    case 'todo':
      return listItem(`- ${checkbox(block)}`, text)
    case 'quote':
      return text.split('\n').map((line) => `> ${line}`)
    case 'divider':
      return ['---']
    case 'table': {
      const [header, ...rows] = block.rows ?? []
      const line = (cells: readonly string[]) => `| ${cells.join(' | ')} |`
      // A bar within a cell would otherwise be read as the border of the next one.
      const written = (cells: readonly string[]) => line(cells.map((cell) => cell.replaceAll('|', '\\|')))
      return header ? [written(header), line(header.map(() => '---')), ...rows.map(written)] : []
    }
    case 'link':
      return block.target ? [`**${block.target.label}** *(${block.target.kind})*`] : []
    case 'diagram':
      return block.source?.label ? [`> Goal diagram: **${block.source.label}**`] : []
    default:
      // Each line is escaped by itself, because the pattern looks only at the start of the string
      // it gets: "10. May" becomes "10\. May".
      return text.split('\n').map(escapeText)
  }
}

/** The content of a note without its title. */
export function toMarkdownBody({ sheets }: Pick<Note, 'sheets'>): string {
  const body = ({ name, blocks }: Sheet) => {
    const numbers = listNumbers(blocks)
    // The empty line after each block keeps neighbours apart: without it, two tables or two quotes
    // in a row would be read as one.
    const lines = blocks.flatMap((block, at) => [...markdownBlock(block, numbers[at] ?? 0), ''])
    return sheets.length > 1 ? [`## ${name}`, '', ...lines] : lines
  }
  return tidy(sheets.flatMap(body))
}

export function toMarkdown(note: Note): string {
  const title = note.title.trim()
  const facts = [
    note.date && `Date: ${formatDayDate(note.date)}`,
    note.tags.length > 0 && `Tags: ${note.tags.join(', ')}`,
  ].filter(Boolean)
  return `${tidy([
    ...(title ? [`# ${title}`, ''] : []),
    ...(facts.length > 0 ? [`*${facts.join(' · ')}*`, ''] : []),
    toMarkdownBody(note),
  ])}\n`
}

function plainTable(rows: readonly string[][]): string[] {
  // The header decides which columns are aligned. For the cells "Day", "Monday" and "1" the width
  // is 6, so "Day" gets three spaces before the gap of two. A cell beyond the header has no width
  // and is written as it is.
  const widths = rows[0]?.map((_, column) => Math.max(...rows.map((row) => row[column]?.length ?? 0)))
  return rows.map((row) =>
    `  ${row.map((cell, column) => cell.padEnd(widths?.[column] ?? 0)).join('  ')}`.trimEnd(),
  )
}

function plainBlock(block: Block, number: number): string[] {
  const text = blockText(block)
  switch (block.type) {
    case 'heading':
      return ['', text.toUpperCase(), '']
    case 'bullet':
      return [`  • ${text}`]
    case 'numbered':
      return [`  ${number}. ${text}`]
    case 'todo':
      return [`  ${checkbox(block)} ${text}`]
    case 'quote':
      return text.split('\n').map((line) => `    ${line}`)
    case 'divider':
      return ['', '—'.repeat(40), '']
    case 'table':
      return plainTable(block.rows ?? [])
    case 'link':
      return block.target ? [`  → ${block.target.label} (${block.target.kind})`] : []
    case 'diagram':
      return block.source?.label ? [`  → Goal: ${block.source.label}`] : []
    default:
      return [text]
  }
}

export function toPlainText({ title, sheets }: Pick<Note, 'title' | 'sheets'>): string {
  const heading = title.trim()
  const body = ({ name, blocks }: Sheet) => {
    const numbers = listNumbers(blocks)
    // No empty line is added between blocks here, so list items stay together; headings and
    // dividers bring their own.
    const lines = blocks.flatMap((block, at) => plainBlock(block, numbers[at] ?? 0))
    return [...(sheets.length > 1 ? [`[${name}]`, ''] : []), ...lines, '']
  }
  return `${tidy([...(heading ? [heading, '='.repeat(heading.length), ''] : []), ...sheets.flatMap(body)])}\n`
}

export const exportName = ({ title }: Pick<Note, 'title'>, extension: 'md' | 'txt') =>
  `${slug(title) || 'note'}.${extension}`
