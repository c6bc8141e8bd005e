import {
  formatBool,
  joinList,
  labelOf,
  optionReader,
  parseBool,
  parseCsvObjects,
  toCsv,
  type CsvValue,
} from '@/components/page/csv'
import { toMarkdownBody } from './markdown'
import { emptyNote, type Note } from './model'
import { sheetsFromMarkdown } from './readMarkdown'
import type { NoteSettings } from './settings'

type Vocabulary = Pick<NoteSettings, 'tags'>

/** What each column of a notes file holds. */
const NOTE_COLUMNS: readonly (readonly [
  header: string,
  write: (note: Note, page: Vocabulary) => CsvValue,
])[] = [
  ['Title', (note) => note.title],
  ['Categories', (note, { tags }) => joinList(note.tags.map((id) => labelOf(id, tags)))],
  ['Date', (note) => note.date],
  ['Pinned', (note) => formatBool(note.pinned)],
  ['Content', contentOf],
  ['Updated', (note) => note.updatedAt],
]

/** As `sheetsFromMarkdown` reads it: only several sheets are named. */
function contentOf({ sheets }: Pick<Note, 'sheets'>): string {
  if (sheets.length < 2) return toMarkdownBody({ sheets })
  return sheets.map((sheet) => `# ${sheet.name}\n\n${toMarkdownBody({ sheets: [sheet] })}`).join('\n\n')
}

export function notesToCsv(notes: readonly Note[], page: Vocabulary): string {
  return toCsv(
    NOTE_COLUMNS.map(([header]) => header),
    notes.map((note) => NOTE_COLUMNS.map(([, write]) => write(note, page))),
  )
}

/** Throws with a message for the user when the file holds no notes. */
export function notesFromCsv(text: string, page: Vocabulary): Note[] {
  const { rows, has, lookup } = parseCsvObjects(text)
  if (rows.length === 0) throw new Error('That file has no rows in it.')
  if (!has('title', 'note', 'name', 'content', 'body', 'text'))
    throw new Error('That file has no Title or Content column, so there is nothing to import as a note.')

  const now = new Date().toISOString()
  const readTags = optionReader(page.tags)
  return rows.map((row) => {
    const read = (...names: string[]) => lookup(row, ...names)
    return emptyNote({
      title: read('title', 'note', 'name'),
      tags: readTags(read('categories', 'category', 'tags')),
      date: read('date') || null,
      pinned: parseBool(read('pinned', 'pin')),
      sheets: sheetsFromMarkdown(read('content', 'body', 'text')),
      createdAt: now,
      updatedAt: read('updated', 'updated at') || now,
    })
  })
}
