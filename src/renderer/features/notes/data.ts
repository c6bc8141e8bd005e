/*
 * Connects notes to the server and to the shared record store. The readers and `form` translate
 * between a note and its wire row, and `createRecords` builds on them for loading, saving and
 * undo. Uploaded covers are kept apart from the rows, under a key that contains the note's id, so
 * the hooks at the end carry them along when a note is copied, moved or removed.
 */
import {
  entriesOf,
  flagOr,
  listOf,
  numberOr,
  optional,
  recordOrNull,
  textList,
  textOr,
  type Reader,
} from '@/lib/readers'
import { imageKey } from '@/workspace/banners'
import { createPictures } from '@/workspace/pictures'
import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import type { RowLink } from '@/workspace/records/types'
import {
  calendarLink,
  field,
  fromServer,
  list,
  readRowLink,
  picked,
  wireForm,
  words,
  type Wire,
} from '@/workspace/records/wire/wireForm'
import { readBanner, readIcon } from '@/workspace/spaces/readSpaces'
import { coverOwner, SHEET_FIELDS, type Block, type DiagramSource, type Note } from './model'
import { readNoteSettings } from './settings'

/**
 * Gives missing values a default, such as an empty text and the type `text`. The optional fields
 * belong to certain block types, for example `rows` to a table and `done` to a checkbox.
 */
const readBlocks = entriesOf<Block>({
  type: textOr('text') as Reader<Block['type']>,
  text: textOr(''),
  level: numberOr(undefined),
  done: optional(flagOr(false)),
  rows: optional(listOf(textList)),
  target: optional(readRowLink),
  kind: optional(textOr(null) as Reader<RowLink['kind'] | null>),
  editable: optional(flagOr(false)),
  source: optional(
    recordOrNull<DiagramSource>({ pageId: textOr(''), goalId: textOr(''), label: textOr('') }),
  ),
})

const readSource = recordOrNull<NonNullable<Note['source']>>({
  kind: textOr('book') as Reader<'book'>,
  bookId: textOr(''),
})

/**
 * Pairs each field with its name on the wire and its default, so `coverOff` travels as `cover_off`
 * and is false if missing. `updatedAt` is marked as coming from the server.
 */
const form = wireForm<Note>({
  title: words('title'),
  icon: field('icon', null, readIcon),
  cover: field('cover', null, readBanner),
  coverOff: field('cover_off', false),
  tags: picked('tags', []),
  date: picked('date', null),
  pinned: field('pinned', false),
  sheets: list('sheets', SHEET_FIELDS, { name: textOr(''), blocks: readBlocks }),
  calendar: calendarLink,
  source: field('source', null, readSource),
  updatedAt: fromServer(field('updated_at', '')),
})

const covers = createPictures((noteId) => imageKey(coverOwner(noteId)))

function fromWire(wire: Wire): Note {
  const note = form.fromWire(wire)
  // A row copied by the server arrives with a new id, while its picture still lies under the old
  // one. `copied_from` tells where to find it.
  if (note.cover?.type === 'image') covers.restore(note.id, wire.copied_from)
  return note
}

/**
 * The spread has to come before `fromWire`, or the plain version from `form` would replace the one
 * that restores covers.
 */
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
  // An import sends the time explicitly, so that notes from a file keep their own date of change.
  imported: (note) => ({ updated_at: note.updatedAt }),
  // Shows an edited note as just updated until the server has sent its own time.
  stamp: (_note, _patch, updatedAt) => ({ updatedAt }),
  // Without this, the copy and the original would both point to the same calendar event.
  copied: (note) => ({ ...note, calendar: null }),
  attachments: {
    copy(fromId, note) {
      if (note.cover?.type === 'image') covers.copy(fromId, note.id)
      return note
    },
    // Runs when a note's id changes, as when the server's id replaces the temporary one. The
    // picture then leaves the old key, whereas `copy` keeps it there.
    move(fromId, note) {
      covers.move(fromId, note.id)
      return note
    },
    remove: covers.remove,
  },
})
