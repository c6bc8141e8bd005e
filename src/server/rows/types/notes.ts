/*
 * Describes note rows, including their link to a calendar event and a modification time that the
 * server keeps.
 */
import { sampleNotes } from '../../../../samples/notes.ts'
import { flag, recordOrNull, records, text, textOrNull, texts } from '../fields.ts'
import { content } from '../rows.ts'
import type { RowType } from '../type.ts'

export const notes: RowType = {
  name: 'notes',
  path: '/api/notes/',
  list: 'notes',
  samples: sampleNotes,
  fields: {
    title: text(),
    icon: recordOrNull(),
    cover: recordOrNull(),
    cover_off: flag(),
    tags: texts(),
    date: textOrNull(),
    pinned: flag(),
    sheets: records(),
    calendar_page_id: textOrNull(),
    calendar_event_id: textOrNull(),
    source: recordOrNull(),
  },
  // An imported `updated_at` is kept; any other new note starts with its creation time.
  serverFields: (row) => ({ updated_at: row.updated_at ?? row.created_at, copied_from: null }),
  imported: { updated_at: textOrNull() },
  // An update that leaves the result of `content` the same does not touch `updated_at`.
  derive: (after, before, now) =>
    content(notes, after) === content(notes, before) ? {} : { updated_at: now },
  // The event's id goes into a column too, through which the code for events finds its notes.
  links: (row) => ({ event: row.calendar_event_id, calendar_page: row.calendar_page_id }),
  // Covers are stored by the client, which uses this id to copy the original's cover.
  copied: ({ id }) => ({ calendar_page_id: null, calendar_event_id: null, copied_from: id }),
}
