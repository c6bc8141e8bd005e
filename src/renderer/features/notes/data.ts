import { imageKey } from '@/workspace/banners'
import { createPictures } from '@/workspace/pictures'
import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import {
  calendarLink,
  field,
  fromServer,
  list,
  picked,
  wireForm,
  words,
  type Wire,
} from '@/workspace/records/wire/wireForm'
import { coverOwner, SHEET_FIELDS, type Block, type Note, type Sheet } from './model'
import { readNoteSettings } from './settings'

/** Other clients of the server may leave out empty fields. */
function readSheets(stored: unknown): Sheet[] {
  const sheets = Array.isArray(stored) ? (stored as Partial<Sheet>[]) : []
  return sheets.map((sheet) => ({ ...sheet, blocks: (sheet.blocks ?? []).map(readBlock) }) as Sheet)
}

const readBlock = (block: Partial<Block>) =>
  (typeof block.text === 'string' ? block : { ...block, text: '' }) as Block

const form = wireForm<Note>({
  title: words('title'),
  icon: field('icon', null),
  cover: field('cover', null),
  coverOff: field('cover_off', false),
  tags: picked('tags', []),
  date: picked('date', null),
  pinned: field('pinned', false),
  sheets: list('sheets', SHEET_FIELDS, readSheets),
  calendar: calendarLink,
  source: field('source', null),
  updatedAt: fromServer(field('updated_at', '')),
})

const covers = createPictures((noteId) => imageKey(coverOwner(noteId)))

function fromWire(wire: Wire): Note {
  const note = form.fromWire(wire)
  if (note.cover?.type === 'image') covers.restore(note.id, wire.copied_from)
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
  remapIds: byNames(readNoteSettings, 'tags', 'tags'),
  imported: (note) => ({ updated_at: note.updatedAt }),
  // Shows an edited note as just updated until the server has sent its own time.
  stamp: (_note, _patch, updatedAt) => ({ updatedAt }),
  copied: (note) => ({ ...note, calendar: null }),
  attachments: {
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
