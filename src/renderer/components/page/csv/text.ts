import { fileName, saveFile } from '@/lib/saveFile'

/** Comma-separated files, shared by every page type that exports and imports its rows. Nothing in here throws. */

const BOM = '\uFEFF'
export type CsvValue = string | number | boolean | null | undefined

function escapeCell(value: CsvValue): string {
  const text = value === null || value === undefined ? '' : String(value)
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

export function toCsv(headers: readonly string[], rows: readonly (readonly CsvValue[])[]): string {
  const lines = [headers, ...rows].map((cells) => cells.map(escapeCell).join(','))
  return BOM + lines.join('\r\n') + '\r\n'
}

interface ParsedCsv {
  rows: string[][]
  /** The number of the first row in which a quotation mark took in the lines after it. */
  openQuote: number | null
}

function parse(text: string | null | undefined): ParsedCsv {
  const source = text?.startsWith(BOM) ? text.slice(1) : (text ?? '')
  const rows: string[][] = []
  let row: string[] = []
  let cell = ''
  let quoted = false
  /** What the quotes of this cell hold and leave out: only those around a whole cell may hold line breaks. */
  let [lines, closed, partly] = [false, false, false]
  let openQuote: number | null = null
  const endCell = () => {
    if (quoted || (lines && partly)) openQuote ??= rows.length + 1
    row.push(cell)
    cell = ''
    lines = closed = partly = false
  }
  const endRow = () => {
    endCell()
    rows.push(row)
    row = []
  }
  for (let at = 0; at < source.length; at++) {
    // All that means nothing but itself is taken at once: long texts would take seconds by the letter.
    const sign = quoted ? /"/g : /[",\r\n]/g
    sign.lastIndex = at
    const end = sign.exec(source)?.index ?? source.length
    const plain = source.slice(at, end)
    cell += plain
    if (quoted) lines ||= /[\r\n]/.test(plain)
    else partly ||= closed && plain.trim() !== ''
    at = end
    const char = source.charAt(at)
    if (!char) break
    if (quoted) {
      if (source[at + 1] === '"') cell += source.charAt(++at)
      else {
        quoted = false
        closed = true
      }
    } else if (char === '"') {
      quoted = true
      partly ||= closed || cell.trim() !== ''
    } else if (char === ',') endCell()
    else {
      if (char === '\r' && source[at + 1] === '\n') at++
      endRow()
    }
  }
  if (cell || quoted || row.length) endRow()
  return { rows: rows.filter((cells) => cells.some((text) => text.trim())), openQuote }
}

export const parseCsv = (text: string | null | undefined): string[][] => parse(text).rows

const SEPARATORS = { ';': 'semicolons', '\t': 'tabs', '|': 'bars' }

/** Why a file would not be read as it is meant, in words for the user; null when nothing speaks against it. */
export function csvFault(text: string): string | null {
  const { rows, openQuote } = parse(text)
  const [headers = []] = rows
  const [first = ''] = headers
  const mark = /^\s*sep=.?/i.exec(first)?.[0].trim()
  if (mark)
    return `That file begins with “${mark}”. Take that line out, put commas between the columns and try again.`
  const separator = Object.entries(SEPARATORS).find(([sign]) => headers.length === 1 && first.includes(sign))
  if (separator)
    return `That file has ${separator[1]} between its columns. Save it with commas instead and try again.`
  if (openQuote !== null)
    return `Row ${openQuote} of that file has a quotation mark (") that is never closed. Correct it and try again.`
  return null
}

export function downloadCsv(name: string, content: string): void {
  saveFile(`${fileName(name, 'export')}.csv`, 'text/csv;charset=utf-8', content)
}
