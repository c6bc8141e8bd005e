import { fileName, saveFile } from '@/lib/saveFile'

/** Reads and writes CSV files for all page types. Nothing in here throws. */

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

/** Some programs name the separator in a line of its own, such as "sep=;". */
const HEAD = /^\uFEFF?(?:sep=.\s*[\r\n])?/i
/** The character after the first header: a comma, or another separator that the system uses. */
const SEPARATOR = /^\s*(?:"[^"]*"|[^",;\t|\r\n])*([,;\t|])/

interface ParsedCsv {
  rows: string[][]
  /** The number of the first row with an unclosed quotation mark, which also took in the lines after it. */
  openQuote: number | null
}

function parse(text: string | null | undefined): ParsedCsv {
  const source = (text ?? '').replace(HEAD, '')
  const [, separator = ','] = SEPARATOR.exec(source) ?? []
  const special = new RegExp(`[${separator}"\\r\\n]`, 'g')
  const rows: string[][] = []
  let row: string[] = []
  let cell = ''
  let quoted = false
  /**
   * Whether the quotes of this cell contain a line break, are closed, and enclose only a part of the cell. Only quotes
   * around a whole cell may contain line breaks.
   */
  let [hasLineBreak, isClosed, isPartial] = [false, false, false]
  let openQuote: number | null = null
  const endCell = () => {
    if (quoted || (hasLineBreak && isPartial)) openQuote ??= rows.length + 1
    row.push(cell)
    cell = ''
    hasLineBreak = isClosed = isPartial = false
  }
  const endRow = () => {
    endCell()
    rows.push(row)
    row = []
  }
  for (let at = 0; at < source.length; at++) {
    // Takes everything up to the next special character at once: one by one, long texts would take seconds.
    const pattern = quoted ? /"/g : special
    pattern.lastIndex = at
    const end = pattern.exec(source)?.index ?? source.length
    const plain = source.slice(at, end)
    cell += plain
    if (quoted) hasLineBreak ||= /[\r\n]/.test(plain)
    else isPartial ||= isClosed && plain.trim() !== ''
    at = end
    const char = source.charAt(at)
    if (!char) break
    if (quoted) {
      if (source[at + 1] === '"') cell += source.charAt(++at)
      else {
        quoted = false
        isClosed = true
      }
    } else if (char === '"') {
      quoted = true
      isPartial ||= isClosed || cell.trim() !== ''
    } else if (char === separator) endCell()
    else {
      if (char === '\r' && source[at + 1] === '\n') at++
      endRow()
    }
  }
  if (cell || quoted || row.length) endRow()
  return { rows: rows.filter((cells) => cells.some((text) => text.trim())), openQuote }
}

export const parseCsv = (text: string | null | undefined): string[][] => parse(text).rows

/** Returns a message for the user if the file has an unclosed quotation mark, or else null. */
export function csvError(text: string): string | null {
  const { openQuote } = parse(text)
  if (openQuote === null) return null
  return `Row ${openQuote} of that file has a quotation mark (") that is never closed. Correct it and try again.`
}

export function downloadCsv(name: string, content: string): void {
  saveFile(`${fileName(name, 'export')}.csv`, 'text/csv;charset=utf-8', content)
}
