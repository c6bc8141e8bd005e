/*
 * Moves an event between two calendars and checks which notes follow it. The held server keeps
 * events and notes in one list, so the rows that it creates are turned into notes by giving them
 * note fields.
 */
import { expect, test } from 'vitest'
import { queryClient } from '@/lib/queryClient'
import { spacesKey } from '@/workspace/spaces/operations'
import { heldServer } from '../../../../test/renderer/heldServer'
import { aPage, aSpace } from '../../../../test/renderer/render'
import { events } from './data'
import { emptyEvent } from './model'

test('an event that moves to another calendar takes along the note that it stands for, and its links there', async () => {
  const pages = [
    aPage('ideas', 'notes'),
    aPage('week', 'calendar'),
    aPage('team', 'calendar', { name: 'Team' }),
  ]
  // The page tree must be in the cache, since the pages of notes and the new label "Team" are
  // looked up in it.
  queryClient.setQueryData(spacesKey, [aSpace('s', 'Home', pages)])
  const server = heldServer('/api/', 'events')
  server.add('Event', 'Plan', 'Other')
  const [event, plan, other] = server.rows()
  const link = (rowId: string) => ({ target: { kind: 'calendar', pageId: 'week', rowId, label: 'Week' } })
  // Names the event in both ways a note can: as its own event and in a block. The plain text block
  // has no target and must survive unchanged.
  const naming = (id: string) => ({
    calendar_page_id: 'week',
    calendar_event_id: id,
    sheets: [{ id: 'sh', blocks: [{ id: 'b', type: 'text' }, link(id)] }],
  })
  Object.assign(plan ?? {}, naming(String(event?.id)))
  Object.assign(other ?? {}, naming('another'))

  const row = { ...emptyEvent(), id: String(event?.id), title: 'Event' }
  events.page('week').move.mutate({ row, toPageId: 'team' })
  await server.answerAll()

  // The moved event is a new row at the end with its own id, which the note must now name.
  const moved = server.rows().at(-1)?.id
  expect(server.rows().map(({ title }) => title)).toEqual(['Plan', 'Other', 'Event'])
  expect(server.rows()[0]).toMatchObject({
    calendar_page_id: 'team',
    calendar_event_id: moved,
    sheets: [
      {
        blocks: [{ id: 'b' }, { target: { kind: 'calendar', pageId: 'team', rowId: moved, label: 'Team' } }],
      },
    ],
  })
  // A note that names another event on the same calendar stays as it was.
  expect(server.rows()[1]).toMatchObject(naming('another'))
})
