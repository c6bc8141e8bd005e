import { plainNumber } from '@/lib/decimal'
import { valueName } from '@/lib/settings/formerValues'
import { vocabularyReader } from '@/lib/slug'

/** Stands behind a finished item of a checklist inside a list cell. */
export const DONE_MARK = '[completed]'

export const readChecked = (item: string) => ({
  title: item.replace(/\s*\[completed\]/i, '').trim(),
  done: item.toLowerCase().includes(DONE_MARK),
})

interface CsvOption {
  id: string
  label: string
}

export function joinList(items: readonly (string | null | undefined)[]): string {
  return items.filter(Boolean).join('; ')
}

export function splitList(cell: string): string[] {
  return cell
    .split(/[;\n]/)
    .map((item) => item.trim())
    .filter(Boolean)
}

const YES = new Set(['yes', 'y', 'true', '1', 'x', '✓', 'done'])
const NO = new Set(['no', 'n', 'false', '0'])

export const formatBool = (value: boolean) => (value ? 'Yes' : 'No')

/** Null for a text that says neither. */
export function parseBool(cell: string): boolean | null {
  const word = cell.trim().toLowerCase()
  return YES.has(word) || (NO.has(word) ? false : null)
}

export function parseNumber(cell: string): number | null {
  const number = plainNumber(cell)
  return number === null ? null : Number(number)
}

/** A point may group the digits of what is only counted, on every system. */
export function parseCount(cell: string): number | null {
  const number = Number(plainNumber(cell, true) ?? NaN)
  return Number.isInteger(number) ? number : null
}

/** A fraction up to 1. A bare number up to 1 is one already; with its sign it always is a percentage. */
export function parsePercent(cell: string): number | null {
  const number = parseNumber(cell)
  if (number === null) return null
  return Math.min(1, cell.includes('%') || number > 1 ? number / 100 : number)
}

export function labelOf(id: string | null | undefined, options: readonly CsvOption[]): string {
  return id === null || id === undefined ? '' : valueName(options, id)
}

/** Letters of every script stay, so that two labels never meet on what little is left of them. */
const choiceKey = (text: string) =>
  text
    .toLowerCase()
    .replace(/\([^)]*\)/g, '')
    .replace(/[^\p{L}\p{M}\p{N}]/gu, '')

/** A choice that the page type itself offers, however the file writes it; the user's own are read by `optionReader`. */
export function matchOption<Option extends CsvOption>(
  cell: string,
  options: readonly Option[],
): Option['id'] | null {
  const text = cell.trim().toLowerCase()
  if (!text) return null
  const key = choiceKey(text)
  // Labels go first: one that was renamed may now read like the id of another.
  const found =
    options.find(({ label }) => label.trim().toLowerCase() === text) ??
    options.find(({ id }) => id.toLowerCase() === text) ??
    (key
      ? (options.find(({ label }) => choiceKey(label) === key) ??
        options.find(({ id }) => choiceKey(id) === key))
      : undefined)
  return found?.id ?? null
}

/** Reads the list cells of one file against a vocabulary. */
export function optionReader(options: readonly CsvOption[]): (cell: string) => string[] {
  const read = vocabularyReader(options)
  return (cell) => [...new Set(splitList(cell).map(read))]
}
