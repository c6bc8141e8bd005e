import { anyOf, oneOf, rowQuery, vocabulary } from '@/components/table/toolbar/rowQuery'
import { ascending, byName, missingLast } from '@/components/table/toolbar/sorting'
import { daysUntil } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { ROW_LINK } from '@/workspace/records/fieldKinds'
import type { CalendarLink, RowLink } from '@/workspace/records/types'
import type { BannerSetting, IconRef } from '@/workspace/types'

export type BlockTypeId =
  'text' | 'heading' | 'bullet' | 'numbered' | 'todo' | 'quote' | 'divider' | 'table' | 'link' | 'diagram'

export interface DiagramSource {
  pageId: string
  goalId: string
  label: string
}

/** One block of a sheet. The optional fields belong to the types in their comments. */
export interface Block {
  id: string
  type: BlockTypeId
  text: string
  /** heading */
  level?: number | undefined
  /** todo */
  done?: boolean | undefined
  /** table; the first row is the header */
  rows?: string[][] | undefined
  /** link */
  target?: RowLink | null | undefined
  kind?: RowLink['kind'] | null | undefined
  editable?: boolean | undefined
  /** diagram */
  source?: DiagramSource | null | undefined
}

export interface Sheet {
  id: string
  name: string
  blocks: Block[]
}

/** How changes to the fields of a sheet are merged, and which of them are links. */
export const SHEET_FIELDS = {
  name: 'text',
  blocks: { text: 'words', rows: 'words', target: ROW_LINK, source: { pageId: 'page', goalId: 'row' } },
} as const

/** The book whose quotes are collected in a note. */
interface NoteSource {
  kind: 'book'
  bookId: string
}

export interface Note {
  id: string
  title: string
  icon: IconRef | null
  /** Null stands for the default gradient. `coverOff` hides the cover. */
  cover: BannerSetting
  coverOff: boolean
  tags: string[]
  date: string | null
  pinned: boolean
  sheets: Sheet[]
  calendar: CalendarLink | null
  source: NoteSource | null
  createdAt: string
  updatedAt: string
  isSample?: boolean | undefined
}

export function freshId(prefix: string): string {
  return randomId(`${prefix}-`)
}

const NEW_BLOCK: Partial<Record<BlockTypeId, () => Partial<Block>>> = {
  heading: () => ({ level: 2 }),
  todo: () => ({ done: false }),
  table: () => ({
    rows: [
      ['', ''],
      ['', ''],
    ],
  }),
  link: () => ({ target: null, kind: null, editable: false }),
  diagram: () => ({ source: null }),
}

export function emptyBlock(type: BlockTypeId = 'text', overrides: Partial<Block> = {}): Block {
  return { id: freshId('b'), type, text: '', ...NEW_BLOCK[type]?.(), ...overrides }
}

export function emptySheet(name = 'Sheet 1', blocks: Block[] = [emptyBlock()]): Sheet {
  return { id: freshId('sh'), name, blocks }
}

/** `body` is the text of the first block. */
export function emptyNote({ body, ...overrides }: Partial<Note> & { body?: string | undefined } = {}): Note {
  const now = new Date().toISOString()
  return {
    id: randomId('tmp-'),
    title: '',
    icon: null,
    cover: null,
    coverOff: false,
    tags: [],
    date: null,
    pinned: false,
    sheets: [emptySheet('Sheet 1', [emptyBlock('text', { text: body?.trim() ? body : '' })])],
    calendar: null,
    source: null,
    createdAt: now,
    updatedAt: now,
    isSample: false,
    ...overrides,
  }
}

/**
 * A copy with new ids. It has neither the cover nor the calendar event: an uploaded picture and an event belong to one
 * note only.
 */
export function duplicateOf({ title, icon, coverOff, tags, date, pinned, source, sheets }: Note): Note {
  return emptyNote({
    title: title && `${title} (copy)`,
    icon,
    coverOff,
    tags,
    date,
    pinned,
    source,
    sheets: sheets.map((sheet) => ({
      ...sheet,
      id: freshId('sh'),
      blocks: sheet.blocks.map((block) => ({ ...block, id: freshId('b') })),
    })),
  })
}

export function sheetOf(note: Pick<Note, 'sheets'> | null | undefined, sheetId?: string | null): Sheet {
  const sheets = note?.sheets ?? []
  return sheets.find((sheet) => sheet.id === sheetId) ?? sheets[0] ?? emptySheet()
}

export const nextSheetName = (sheets: readonly Sheet[]) => `Sheet ${sheets.length + 1}`

/** The id under which the uploaded cover of a note is stored. */
export const coverOwner = (noteId: string) => `note:${noteId}`

const VOID_BLOCKS: readonly BlockTypeId[] = ['divider', 'table', 'link', 'diagram']

/** Whether a type of block has no text of its own. */
export const isVoidBlock = ({ type }: Pick<Block, 'type'>) => VOID_BLOCKS.includes(type)

/** Changes the type of a block. Its text stays if the new type has one. */
export const convertBlock = ({ id, text }: Block, type: BlockTypeId): Block =>
  emptyBlock(type, { id, text: isVoidBlock({ type }) ? '' : text })

/** The number of each block within its numbered list; 0 for other blocks. */
export function listNumbers(blocks: readonly Block[]): number[] {
  let number = 0
  return blocks.map(({ type }) => (number = type === 'numbered' ? number + 1 : 0))
}

export function blockText(block: Block): string {
  if (block.type === 'table') return (block.rows ?? []).flat().join(' ')
  if (block.type === 'link') return block.target?.label ?? ''
  return block.type === 'diagram' ? '' : block.text
}

/** The text of all blocks, one line per block. */
function noteText(note: Pick<Note, 'sheets'>): string {
  return note.sheets
    .flatMap(({ blocks }) => blocks.map(blockText))
    .filter(Boolean)
    .join('\n')
}

/** Caches the number of words in each block: an edit replaces only the block that it changes. */
const wordCounts = new WeakMap<Block, number>()

function wordCountOf(block: Block): number {
  const known = wordCounts.get(block)
  if (known !== undefined) return known
  const words = blockText(block).match(/\S+/g)?.length ?? 0
  wordCounts.set(block, words)
  return words
}

/** `characters` includes one separator between two blocks. */
export function countWords({ blocks }: Pick<Sheet, 'blocks'>): { words: number; characters: number } {
  const lengths = blocks.map((block) => blockText(block).length).filter(Boolean)
  return {
    words: blocks.reduce((sum, block) => sum + wordCountOf(block), 0),
    characters: lengths.reduce((sum, length) => sum + length + 1, -1 + Number(lengths.length === 0)),
  }
}

/** The blocks that a card shows of a note. */
export const previewBlocks = ({ sheets }: Pick<Note, 'sheets'>, limit = 6): Block[] =>
  (sheets[0]?.blocks ?? [])
    .filter((block) => block.type !== 'divider' && (isVoidBlock(block) || blockText(block).trim()))
    .slice(0, limit)

/** Whether a note has no content yet. `pinned` and `coverOff` do not count as content. */
export function isBlankNote(note: Note | null | undefined): boolean {
  if (!note) return true
  if (note.title.trim() || note.tags.length || note.date || note.icon?.id || note.cover) return false
  if (note.sheets.length > 1 || note.sheets.some(({ blocks }) => blocks.some(isVoidBlock))) return false
  return noteText(note).trim() === ''
}

// Search, filters and sorts

export interface NoteFilters {
  date: string | null
  tags: readonly string[]
}

export const NOTE_QUERY = rowQuery<Note, NoteFilters>({
  texts: (note) => [note.title, ...note.sheets.map(({ name }) => name), noteText(note)],
  valueIds: ({ tags }) => tags,
  filters: {
    date: oneOf('Date', [
      {
        id: 'month',
        label: 'This month',
        passes({ date }, today) {
          const ahead = daysUntil(date, today)
          return ahead >= -31 && ahead <= 0
        },
      },
      { id: 'upcoming', label: 'Upcoming', passes: ({ date }, today) => daysUntil(date, today) > 0 },
      { id: 'past', label: 'Past', passes: ({ date }, today) => daysUntil(date, today) < 0 },
      { id: 'none', label: 'No date', passes: ({ date }) => !date },
    ]),
    tags: anyOf('Category', vocabulary, ({ tags }) => tags),
  },
  sorts: {
    updated: { label: 'Last edited', compare: ascending((note) => note.updatedAt) },
    created: { label: 'Created', compare: ascending((note) => note.createdAt) },
    title: { label: 'Title', compare: missingLast((note) => note.title, byName) },
    date: { label: 'Date', compare: missingLast((note) => note.date) },
  },
  defaultSorts: [{ field: 'updated', dir: 'desc' }],
  rank: ({ pinned }) => -Number(pinned),
})
