/*
 * Checks how text and rows travel between pages: splitting and sending a text, finding and picking
 * a row, and creating a calendar event and following a link to it. The pure helpers are called
 * directly, while the components are rendered against a fake server that holds each request until
 * the test answers it. This lets a test look at the state between request and answer, such as a
 * loading message or a row without a stored id. Page settings and the query cache are shared by
 * the whole module, so the order of adding rows, answering and waiting matters within a test.
 */
import { act, render, screen, waitFor } from '@testing-library/react'
import { StrictMode } from 'react'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { emptyEvent } from '@/features/calendar/model'
import { notes } from '@/features/notes/data'
import { emptyNote } from '@/features/notes/model'
import { todayISO } from '@/lib/dates'
import { queryClient } from '@/lib/queryClient'
import { pageSettingsKey, writeStoredSettings } from '@/lib/settings/pageSettings'
import { takeHandoff } from '@/workspace/revealBus'
import { heldServer, settle } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { AddToCalendar } from './AddToCalendar'
import { EventCreator } from './EventCreator'
import { NoteLink } from './NoteLink'
import { matchingRows } from './RowPicker'
import { SendToBar, splitForRow } from './sendTo'

// Long lists look for the element that scrolls them, and there are no stylesheets here.
beforeAll(() => void (document.body.style.overflowY = 'auto'))
afterAll(() => void (document.body.style.overflowY = ''))

/**
 * Lets pending promises finish inside `act`, so that the state updates they cause are rendered
 * before the next expectation.
 */
const wait = () => act(() => settle())

describe('sending text to another page', () => {
  // The fourth text has 10,001 characters in all, one too many for a single line, so it is split
  // at its line break although it is not for a document. The fifth has no line break, so its title
  // is cut at 10,000 characters and the last one goes to the notes.
  test.each([
    ['one line\r\n  and another ', false, { title: 'one line and another', notes: '' }],
    ['\n First \r\n\r\n the rest\n of it \n', true, { title: 'First', notes: 'the rest\n of it' }],
    [' \n ', true, null],
    [`${'a'.repeat(9_999)}\nb`, false, { title: 'a'.repeat(9_999), notes: 'b' }],
    ['a'.repeat(10_001), false, { title: 'a'.repeat(10_000), notes: 'a' }],
  ])('turns %j into the fields of a new row', (text, document, fields) => {
    expect(splitForRow(text, { document })).toEqual(fields)
  })

  test('uses the only page of a type at once, but no locked or missing one', async () => {
    const sent = vi.fn()
    // Tasks have one usable page, goals have only a locked one and budget has none, which covers
    // the three cases without a menu.
    const spaces = [
      aSpace('s', 'Home', [aPage('t', 'tasks'), aPage('g', 'goals', { name: 'Aims', locked: true })]),
    ]
    const { user } = renderInWorkspace(<SendToBar text="Buy  ink" onSent={sent} onDismiss={vi.fn()} />, {
      spaces,
    })
    expect(screen.getByRole('toolbar')).toHaveTextContent('“Buy ink”')
    expect(screen.getByRole('button', { name: 'Budget' })).toHaveAttribute(
      'title',
      'There is no budget page to send this to yet.',
    )
    // The button is only `aria-disabled`, so the click does reach its handler, which must ignore
    // it.
    await user.click(screen.getByRole('button', { name: 'Goals' }))
    expect(sent).not.toHaveBeenCalled()
    expect(screen.getByRole('button', { name: 'Goals' })).toHaveAttribute('title', 'Home / Aims is locked.')

    await user.click(screen.getByRole('button', { name: 'Tasks' }))
    expect(sent).toHaveBeenCalledOnce()
    // The toolbar shows the text with its spaces collapsed, but the row gets both spaces, because
    // only whitespace around line breaks is replaced.
    expect(takeHandoff('t')?.fields).toEqual({ title: 'Buy  ink', notes: '' })
    await waitFor(() => expect(window.location.hash).toBe('#/p/t'))
  })
})

test('finds rows by any part of their title, completed ones last', () => {
  const rows = [
    { id: '1', title: 'Paint', status: 'done' },
    { id: '2', title: 'Repaint', status: 'todo' },
    { id: '3', title: 'Wash' },
  ]
  const found = (query: string) => matchingRows(rows, query).map(({ id }) => id)
  // "PAINT" is trimmed and lowercased and matches rows 1 and 2, and the completed row 1 moves
  // behind row 2. The blank query keeps all three rows.
  expect([found(' PAINT '), found('  '), found('x')]).toEqual([['2', '1'], ['2', '3', '1'], []])
})

test('a note can be picked from its page, and the link has its title', async () => {
  const server = heldServer('/api/notes/', 'notes')
  // The padded title checks that the label of the link is trimmed, and the empty one that a row
  // without a title gets a name.
  server.add(' Ideas ', '')
  const link = vi.fn()
  const spaces = [aSpace('s', 'Home', [aPage('n', 'notes', { name: 'Notes' }), aPage('t', 'tasks')])]
  const { user } = renderInWorkspace(<NoteLink value={null} onChange={link} />, { spaces })
  await user.click(screen.getByRole('button', { name: 'Link a note' }))
  await user.click(screen.getByRole('button', { name: 'Home / Notes' }))
  expect(screen.getByText('Loading notes…')).toBeVisible()
  await act(() => server.answerAll())
  expect(await screen.findByRole('button', { name: 'Untitled note' })).toBeVisible()
  await user.click(screen.getByRole('button', { name: 'Back to pages' }))
  // The page list is mounted anew on the way back, so the focus depends on the page id that the
  // picker remembered.
  expect(screen.getByRole('button', { name: 'Home / Notes' })).toHaveFocus()
  await user.keyboard('{Enter}')
  // Only the first note contains "idea", so the arrow key and Enter can reach no other row.
  await user.type(screen.getByPlaceholderText('Search Notes…'), 'IDEA{ArrowDown}{Enter}')
  expect(link).toHaveBeenCalledWith({ kind: 'note', pageId: 'n', rowId: 's1', label: 'Ideas' })
})

test('a new note can be linked once the server has given it an id', async () => {
  const server = heldServer('/api/notes/', 'notes')
  const link = vi.fn()
  const spaces = [aSpace('s', 'Home', [aPage('new', 'notes', { name: 'Notes' })])]
  const { user } = renderInWorkspace(<NoteLink value={null} onChange={link} />, { spaces })
  await user.click(screen.getByRole('button', { name: 'Link a note' }))
  await user.click(screen.getByRole('button', { name: 'Home / Notes' }))
  await act(() => server.answerAll())
  // The mutation puts the note in the list under a temporary id while its request is still held.
  act(() => notes.page('new').create.mutate(emptyNote({ title: 'Fresh' })))
  await user.click(await screen.findByRole('button', { name: 'Fresh' }))
  // The row is visible but has no stored id yet, so the click must not create a link.
  expect(link).not.toHaveBeenCalled()
  await act(() => server.answerAll())
  await user.click(screen.getByRole('button', { name: 'Fresh' }))
  expect(link).toHaveBeenCalledWith({ kind: 'note', pageId: 'new', rowId: 's1', label: 'Fresh' })
})

test('an event is created once, in the default calendar, and reported even after its component has unmounted', async () => {
  writeStoredSettings(pageSettingsKey('calendar', 'c'), { defaults: { calendarId: 'job' } })
  const server = heldServer('/api/events/', 'events')
  const done = vi.fn()
  const make = () => emptyEvent({ day: '2026-03-10', allDay: true })
  const writer = <EventCreator ownerId="n" buildEvent={make} pageId="c" onDone={done} />
  // Strict mode runs the effects twice, and the next line mounts a second component for the same
  // owner. Together they would send several requests if a pending creation did not block another
  // one.
  render(writer, { wrapper: StrictMode }).unmount()
  render(writer).unmount()
  await wait()
  expect(server.open()).toEqual(['POST'])
  await act(() => server.answerAll())
  // Both components are gone by now, so the report comes from the creation itself and carries the
  // id that the server gave.
  expect(done).toHaveBeenCalledExactlyOnceWith('s1')
  // The calendar comes from the settings stored at the start of the test, not from the event that
  // was built.
  expect(server.rows()).toMatchObject([{ calendar_id: 'job' }])
})

test('shows why the server has refused an event', async () => {
  const server = heldServer('/api/events/', 'events')
  render(<EventCreator ownerId="n2" buildEvent={() => emptyEvent()} pageId="c" onDone={expect.unreachable} />)
  const refused = await server.request('POST')
  await act(() => refused.refuse())
  // The whole text has to be the reason from the server, which rules out the general message for a
  // failed creation.
  expect(screen.getByRole('alert')).toHaveTextContent(/^No$/)
})

test('a link to an event stays when the list that was read first is older than the event', async () => {
  const server = heldServer('/api/events/', 'events')
  const linked = vi.fn()
  const spaces = [aSpace('s', 'Home', [aPage('c', 'calendar')])]
  const note = emptyNote({ title: 'A', calendar: { pageId: 'c', eventId: 's1' } })
  const button = <AddToCalendar note={note} onLinked={linked} onOpen={vi.fn()} />
  renderInWorkspace(button, { spaces })
  // The server handles the first request before the event exists.
  const first = await server.request('GET')
  // The answer is fixed here as an empty list but delivered only after the event has been added,
  // so the client receives a list that is older than its link.
  first.handle()
  server.add('A')
  // The event is in the current year, and the expected title below names only the day and month.
  Object.assign(server.rows()[0] ?? {}, { start_at: `${todayISO().slice(0, 4)}-03-16T09:00` })
  await act(() => first.answer())
  await wait()
  expect(linked).not.toHaveBeenCalled()
  // Answers the second read of the list, which the missing row has caused. This one contains the
  // event.
  await act(() => server.answerAll())
  await wait()
  expect(linked).not.toHaveBeenCalled()
  expect(screen.getByRole('button', { name: 'Open in calendar' })).toHaveAttribute(
    'title',
    'On the calendar on 16 March',
  )
})

test('a link to a deleted event works again after undo has restored the event', async () => {
  const server = heldServer('/api/events/', 'events')
  // This row takes the id s1, so s2 is missing until a second row is added.
  server.add('Another')
  const note = emptyNote({ title: 'A', calendar: { pageId: 'c2', eventId: 's2' } })
  renderInWorkspace(<AddToCalendar note={note} onLinked={() => expect.unreachable()} onOpen={vi.fn()} />)
  await act(() => server.answerAll())
  await wait()
  // The first answer lacks the event and causes another read. Only when that one lacks it too does
  // the link count as deleted.
  await act(() => server.answerAll())
  await wait()
  expect(screen.getByRole('button', { name: 'Add to calendar' })).toBeVisible()
  // The restored event gets the id s2 that the note still links to. A row that is found takes
  // precedence over the earlier result of the check, so the link is live again.
  server.add('A')
  void queryClient.invalidateQueries({ queryKey: ['calendar', 'c2'] })
  await act(() => server.answerAll())
  expect(screen.getByRole('button', { name: 'Open in calendar' })).toBeVisible()
})
