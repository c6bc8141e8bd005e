import { imageKey } from '@/workspace/banners'
import { createPictures } from '@/workspace/pictures'
import { createRecords } from '@/workspace/records/records'
import { asId, or, orList, orNull, orWords, wireForm, type Wire } from '@/workspace/records/wire/wireForm'
import { coverOwner, type Block, type Note, type Sheet } from './model'

/** Whoever else writes notes may leave out what is empty. */
function readSheets(stored: unknown): Sheet[] {
  const sheets = Array.isArray(stored) ? (stored as Partial<Sheet>[]) : []
  return sheets.map((sheet) => ({ ...sheet, blocks: (sheet.blocks ?? []).map(readBlock) }) as Sheet)
}

const readBlock = (block: Partial<Block>) =>
  (typeof block.text === 'string' ? block : { ...block, text: '' }) as Block

const form = wireForm<Note>(
  (set) => {
    set('title', 'title', orWords)
    set('icon', 'icon', orNull)
    set('cover', 'cover', orNull)
    set('cover_off', 'coverOff', Boolean)
    set('tags', 'tags', orList)
    set('date', 'date')
    set('pinned', 'pinned', Boolean)
    set('sheets', 'sheets', orList)
    set('calendar_page_id', 'calendar', (link) => link?.pageId ?? null)
    set('calendar_event_id', 'calendar', (link) => link?.eventId ?? null)
    set('source', 'source', orNull)
  },
  (wire) => ({
    id: asId(wire.id),
    title: or(wire.title, ''),
    icon: or(wire.icon, null),
    cover: or(wire.cover, null),
    coverOff: Boolean(wire.cover_off),
    tags: or(wire.tags, []),
    date: or(wire.date, null),
    pinned: Boolean(wire.pinned),
    sheets: readSheets(wire.sheets),
    calendar: wire.calendar_event_id
      ? { pageId: asId(wire.calendar_page_id), eventId: asId(wire.calendar_event_id) }
      : null,
    source: or(wire.source, null),
    createdAt: wire.created_at as string,
    updatedAt: wire.updated_at as string,
    isSample: or(wire.is_sample, false),
  }),
)

const covers = createPictures((noteId) => imageKey(coverOwner(noteId)))

function fromWire(wire: Wire): Note {
  const note = form.fromWire(wire)
  if (note.cover?.type === 'image') covers.follow(note.id, wire.copied_from)
  return note
}

export const notes = createRecords<Note>({
  ...form,
  fromWire,
  name: 'notes',
  linksTo: ['tasks', 'goals', 'calendar'],
  key: 'notes',
  path: '/api/notes/',
  bulkKey: 'notes',
  noun: 'note',
  brought: (note) => ({ updated_at: note.updatedAt }),
  // A note that is being typed into counts as just edited.
  stamp: (_note, _patch, updatedAt) => ({ updatedAt }),
  copied: (note) => ({ ...note, calendar: null }),
  belongings: {
    copy(fromId, note) {
      if (note.cover?.type === 'image') covers.copy(fromId, note.id)
      return note
    },
    move(fromId, note) {
      covers.move(fromId, note.id)
      return note
    },
    remove: covers.remove,
  },
})
