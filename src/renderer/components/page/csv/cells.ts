import { plainNumber } from '@/lib/decimal'
import { valueName } from '@/lib/settings/deletedValues'
import { vocabularyReader } from '@/lib/slug'

/** Follows a completed item of a checklist in a list cell. */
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

/** Returns null for a text that means neither. */
export function parseBool(cell: string): boolean | null {
  const word = cell.trim().toLowerCase()
  return YES.has(word) || (NO.has(word) ? false : null)
}

export function parseNumber(cell: string): number | null {
  const number = plainNumber(cell)
  return number === null ? null : Number(number)
}

/** Reads a whole number. Unlike in `parseNumber`, a point may group digits on every system: "1.234" is 1234. */
export function parseCount(cell: string): number | null {
  const number = Number(plainNumber(cell, true) ?? NaN)
  return Number.isInteger(number) ? number : null
}

/** Returns a fraction up to 1. Without a percent sign, a number up to 1 is a fraction already. */
export function parsePercent(cell: string): number | null {
  const number = parseNumber(cell)
  if (number === null) return null
  return Math.min(1, cell.includes('%') || number > 1 ? number / 100 : number)
}

export function labelOf(id: string | null | undefined, options: readonly CsvOption[]): string {
  return id === null || id === undefined ? '' : valueName(options, id)
}

/** Keeps the letters of all scripts, or different labels could get the same key. */
const choiceKey = (text: string) =>
  text
    .toLowerCase()
    .replace(/\([^)]*\)/g, '')
    .replace(/[^\p{L}\p{M}\p{N}]/gu, '')

/**
 * Returns the id of an option that the page type itself defines, however the file spells it. The user's own options are
 * read by `optionReader`.
 */
export function matchOption<Option extends CsvOption>(
  cell: string,
  options: readonly Option[],
): Option['id'] | null {
  const text = cell.trim().toLowerCase()
  if (!text) return null
  const key = choiceKey(text)
  // Labels come first: a renamed option may have the same label as the id of another one.
  const found =
    options.find(({ label }) => label.trim().toLowerCase() === text) ??
    options.find(({ id }) => id.toLowerCase() === text) ??
    (key
      ? (options.find(({ label }) => choiceKey(label) === key) ??
        options.find(({ id }) => choiceKey(id) === key))
      : undefined)
  return found?.id ?? null
}

/** Reads the list cells of one file as options of a vocabulary. Unknown labels get the same id throughout the file. */
export function optionReader(options: readonly CsvOption[]): (cell: string) => string[] {
  const read = vocabularyReader(options)
  return (cell) => [...new Set(splitList(cell).map(read))]
}
