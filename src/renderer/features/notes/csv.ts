/*
 * Turns notes into CSV and back, with one set of columns for both directions. The sheets of a note
 * share one cell as Markdown, and the other columns use the common cell kinds. Reading gives a
 * result that is merged into existing notes, where title and date decide which note a row belongs
 * to.
 */
import { rowsToCsv, type CsvColumn } from '@/components/page/csv/columns'
import { day, fixedStamp, labels, text, yesNo, type CellKind } from '@/components/page/csv/kinds'
import { rowsFromCsv } from '@/components/page/csv/rowsFromCsv'
import { toMarkdownBody } from './markdown'
import { emptyNote, type Note, type Sheet } from './model'
import { sheetsFromMarkdown } from './readMarkdown'
import type { NoteSettings } from './settings'

type CsvSettings = Pick<NoteSettings, 'tags'>

/** Markdown that `sheetsFromMarkdown` reads back. The name of a sheet is written only if there are several. */
const content: CellKind<Sheet[]> = {
  write(sheets) {
    if (sheets.length < 2) return toMarkdownBody({ sheets })
    // Two sheets A and B become `# A`, the text of A, `# B` and the text of B, with blank lines
    // between them.
    return sheets.map((sheet) => `# ${sheet.name}\n\n${toMarkdownBody({ sheets: [sheet] })}`).join('\n\n')
  },
  read: () => sheetsFromMarkdown,
}

/**
 * Each entry holds the heading, the field, the cell kind and then other headings accepted on
 * import. It is a function because the categories depend on the page's tags.
 */
const columnsOf = ({ tags }: CsvSettings): readonly CsvColumn<Note>[] => [
  ['Title', 'title', text, 'note', 'name'],
  ['Categories', 'tags', labels(tags), 'category', 'tags'],
  ['Date', 'date', day],
  ['Pinned', 'pinned', yesNo, 'pin'],
  ['Content', 'sheets', content, 'body', 'text'],
  ['Updated', 'updatedAt', fixedStamp, 'updated at'],
]

export const notesToCsv = (notes: readonly Note[], settings: CsvSettings) =>
  rowsToCsv(columnsOf(settings), notes)

export function notesFromCsv(file: string, settings: CsvSettings) {
  const now = new Date().toISOString()
  return rowsFromCsv<Note>(file, {
    columns: columnsOf(settings),
    needsOneOf: ['Title', 'Content'],
    aim: 'import as a note',
    // The fields from the file come last, so a time in “Updated” replaces `now`. Rows without one
    // all share the same moment.
    createRow: (fields) => emptyNote({ createdAt: now, updatedAt: now, ...fields }),
    identityOf: ({ title, date }) => [title, date],
  })
}
