import { fileName, saveFile } from '@/lib/saveFile'
import { sameLabel, slug } from '@/lib/slug'

/** Comma-separated files, shared by every page type that exports and imports its rows. Nothing in here throws. */

const BOM = '\uFEFF'
const LIST_SEP = '; '
/** Stands behind a finished item of a checklist inside a list cell. */
export const DONE_MARK = '[completed]'

const TRUE_WORDS = new Set(['yes', 'y', 'true', '1', 'x', '✓', 'done'])

interface CsvOption {
  id: string
  label: string
}

type CsvRecord = Record<string, string>

interface CsvTable {
  /** Trimmed cells by normalised header. */
  rows: CsvRecord[]
  /** Whether the file has a column that `lookup` finds by one of these names. */
  has: (...names: string[]) => boolean
  /** The first of the named columns that is not empty in this row, or the empty text. */
  lookup: (row: CsvRecord, ...names: string[]) => string
}

export type CsvValue = string | number | boolean | null | undefined

function escapeCell(value: CsvValue): string {
  const text = value === null || value === undefined ? '' : String(value)
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

export function toCsv(headers: readonly string[], rows: readonly (readonly CsvValue[])[]): string {
  const lines = [headers, ...rows].map((cells) => cells.map(escapeCell).join(','))
  return BOM + lines.join('\r\n') + '\r\n'
}

export function joinList(items: readonly (string | null | undefined)[] | null | undefined): string {
  return (items ?? []).filter(Boolean).join(LIST_SEP)
}

export function splitList(cell: string | null | undefined): string[] {
  return (cell ?? '')
    .split(/[;\n]/)
    .map((item) => item.trim())
    .filter(Boolean)
}

export function formatBool(value: unknown): string {
  return value ? 'Yes' : 'No'
}

export function parseBool(cell: string | null | undefined, fallback = false): boolean {
  const word = (cell ?? '').trim().toLowerCase()
  return word ? TRUE_WORDS.has(word) : fallback
}

export function parseNumber(cell: string | null | undefined): number | null {
  const digits = (cell ?? '').replace(/[^\d.-]/g, '')
  const number = Number(digits)
  return digits && Number.isFinite(number) ? number : null
}

/** A fraction up to 1. A bare number up to 1 is one already; with its sign it always is a percentage. */
export function parsePercent(cell: string): number | null {
  const number = parseNumber(cell)
  if (number === null) return null
  return Math.min(1, cell.includes('%') || number > 1 ? number / 100 : number)
}

function normaliseKey(text: string): string {
  return text
    .toLowerCase()
    .replace(/\([^)]*\)/g, '')
    .replace(/[^a-z0-9]/g, '')
}

/** Like `normaliseKey`, but letters of every script stay, so that two labels never meet on what little is left of them. */
function choiceKey(text: string): string {
  return text
    .toLowerCase()
    .replace(/\([^)]*\)/g, '')
    .replace(/[^\p{L}\p{M}\p{N}]/gu, '')
}

export function labelOf(id: string | null | undefined, options: readonly CsvOption[]): string {
  if (id === null || id === undefined) return ''
  return options.find((option) => option.id === id)?.label ?? id
}

/** A choice that the page type itself offers, however the file writes it; the user's own are read by `optionReader`. */
export function matchOption<Fallback extends string | null = null>(
  cell: string | null | undefined,
  options: readonly CsvOption[],
  fallback: Fallback = null as Fallback,
): string | Fallback {
  const text = (cell ?? '').trim().toLowerCase()
  if (!text) return fallback
  const key = choiceKey(text)
  // Labels go first: one that was renamed may now read like the id of another.
  const found =
    options.find(({ label }) => label.trim().toLowerCase() === text) ??
    options.find(({ id }) => id.toLowerCase() === text) ??
    (key
      ? (options.find(({ label }) => choiceKey(label) === key) ??
        options.find(({ id }) => choiceKey(id) === key))
      : undefined)
  return found ? found.id : fallback
}

/**
 * Reads the list cells of one file against a vocabulary. A label that no option has is kept: as the id that it would
 * get there, or as it stands where something else has that id.
 */
export function optionReader(options: readonly CsvOption[]): (cell: string | null | undefined) => string[] {
  const known = [...options]
  const read = (label: string) => {
    const found = known.find((option) => sameLabel(option.label, label))
    if (found) return found.id
    const id = slug(label)
    const kept = { id: id && !known.some((option) => option.id === id) ? id : label, label }
    known.push(kept)
    return kept.id
  }
  return (cell) => [...new Set(splitList(cell).map(read))]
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

export function parseCsvObjects(text: string | null | undefined): CsvTable {
  const [first, ...lines] = parseCsv(text)
  if (!first) return { rows: [], has: () => false, lookup: () => '' }
  const keys = first.map(normaliseKey)
  const rows = lines.map((cells) => {
    const row: CsvRecord = {}
    keys.forEach((key, at) => {
      if (key) row[key] = (cells[at] ?? '').trim()
    })
    return row
  })
  const has = (...names: string[]) => names.some((name) => keys.includes(normaliseKey(name)))
  const lookup = (row: CsvRecord, ...names: string[]) => {
    for (const name of names) {
      const value = row[normaliseKey(name)]
      if (value) return value
    }
    return ''
  }
  return { rows, has, lookup }
}

export function downloadCsv(name: string, content: string): void {
  saveFile(`${fileName(name, 'export')}.csv`, 'text/csv;charset=utf-8', content)
}
