import { isRecord } from '@/lib/asRecord'

/** The fields that people write in, in rows as in what is listed there. All others hold choices, days or links. */
const WRITTEN = new Set(
  'title name text notes body author publisher destination location link unit'.split(' '),
)
/** What holds texts without such names: the cells of a small table, and a page's own properties. */
const HOLDERS = new Set(['rows', 'properties'])

const entriesOf = (value: unknown): [key: string, value: unknown][] => {
  if (!Array.isArray(value)) return Object.entries(isRecord(value) ? value : {})
  return value.map((entry: unknown, place) => [String(isRecord(entry) ? entry['id'] : place), entry])
}

/** The texts that somebody has typed to make `after` of `before`, each as a whole. */
export function typedWords(before: unknown, after: unknown, isHeld = false): string[] {
  const old = new Map(entriesOf(before))
  return entriesOf(after).flatMap(([key, value]) => {
    const was = old.get(key)
    if (typeof value !== 'string') return typedWords(was, value, isHeld || HOLDERS.has(key))
    return (isHeld || WRITTEN.has(key)) && value !== was && value.trim() ? [value] : []
  })
}
