import { notes } from '@/features/notes/data'
import type { Block, Note } from '@/features/notes/model'
import { tasks } from '@/features/tasks/data'
import type { Task } from '@/features/tasks/model'
import { queryClient } from '@/lib/queryClient'
import type { CalendarLink } from '@/workspace/records/types'
import { fetchTree } from '@/workspace/spaces/SpacesProvider'
import { findPage } from '@/workspace/spaces/tree'
import type { CalendarEvent } from './model'

/** Where an event is now that had the id `from`. */
interface Move {
  from: string
  link: CalendarLink
}

/** Not every task that an event names stands on the calendar as this event. */
const changeOfTask = ({ calendar }: Task, { from, link }: Move): Partial<Task> =>
  calendar?.eventId === from ? { calendar: link } : {}

/** A note may name the event as its own and in any of its blocks, there by the name of the calendar page. */
function changeOfNote({ calendar, sheets }: Note, { from, link }: Move, label: string): Partial<Note> {
  const isNamedBy = ({ target }: Block) => target?.rowId === from
  const follow = (block: Block): Block =>
    isNamedBy(block)
      ? { ...block, target: { kind: 'calendar', pageId: link.pageId, rowId: link.eventId, label } }
      : block
  return {
    ...(calendar?.eventId === from && { calendar: link }),
    ...(sheets.some(({ blocks }) => blocks.some(isNamedBy)) && {
      sheets: sheets.map((sheet) => ({ ...sheet, blocks: sheet.blocks.map(follow) })),
    }),
  }
}

async function takeTask({ taskId, linkPageId }: CalendarEvent, move: Move) {
  if (!taskId || !linkPageId) return
  await tasks.page(linkPageId).update.mutateAsync({ id: taskId, patch: (task) => changeOfTask(task, move) })
}

/** An event does not say which notes name it, so all pages of notes are asked. */
async function takeNotes(move: Move) {
  // A move that goes on after a restart may be faster than the sidebar.
  const tree = await fetchTree(queryClient)
  const label = findPage(tree, move.link.pageId)?.page.name ?? 'Calendar'
  const patch = (note: Note) => changeOfNote(note, move, label)
  const pages = tree.flatMap((space) => space.pages.filter(({ typeId }) => typeId === 'notes'))
  await Promise.allSettled(
    pages.map(async (page) => {
      const rows = await queryClient.query(notes.listQuery(page.id))
      const linked = rows.filter((note) => Object.keys(patch(note)).length > 0)
      await Promise.all(linked.map(({ id }) => notes.page(page.id).update.mutateAsync({ id, patch })))
    }),
  )
}

/** Has the task and the notes that stand on the calendar as this event name it where it has moved to. */
export async function followEvent(event: CalendarEvent, pageId: string, from: string): Promise<void> {
  const move = { from, link: { pageId, eventId: event.id } }
  // The event moves all the same where one of them cannot be told.
  await Promise.allSettled([takeTask(event, move), takeNotes(move)])
}
