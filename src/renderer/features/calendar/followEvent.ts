import { notes } from '@/features/notes/data'
import type { Block, Note } from '@/features/notes/model'
import { tasks } from '@/features/tasks/data'
import type { Task } from '@/features/tasks/model'
import { queryClient } from '@/lib/queryClient'
import type { CalendarLink } from '@/workspace/records/types'
import { spacesKey } from '@/workspace/spaces/operations'
import { findPage, type Tree } from '@/workspace/spaces/tree'
import type { CalendarEvent } from './model'

/** Where an event is now that had the id `from`. */
interface Move {
  from: string
  link: CalendarLink
  /** The name of its new page. */
  label: string
}

/** Not every task that an event names stands on the calendar as this event. */
const changeOfTask = ({ calendar }: Task, { from, link }: Move): Partial<Task> =>
  calendar?.eventId === from ? { calendar: link } : {}

/** A note may name the event as its own and in any of its blocks. */
function changeOfNote({ calendar, sheets }: Note, { from, link, label }: Move): Partial<Note> {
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

/** An event does not say which notes name it. */
async function takeNotes(pageId: string, move: Move) {
  const rows = await queryClient.query(notes.listQuery(pageId))
  const named = rows.filter((note) => Object.keys(changeOfNote(note, move)).length > 0)
  const patch = (note: Note) => changeOfNote(note, move)
  await Promise.all(named.map(({ id }) => notes.page(pageId).update.mutateAsync({ id, patch })))
}

/** Has the task and the notes that stand on the calendar as this event name it where it has moved to. */
export async function followEvent(event: CalendarEvent, pageId: string, from: string): Promise<void> {
  const tree = queryClient.getQueryData<Tree>(spacesKey) ?? []
  const label = findPage(tree, pageId)?.page.name ?? 'Calendar'
  const move = { from, link: { pageId, eventId: event.id }, label }
  const notePages = tree.flatMap(({ pages }) => pages.filter(({ typeId }) => typeId === 'notes'))
  // The event moves all the same where one of them cannot be told.
  await Promise.allSettled([takeTask(event, move), ...notePages.map(({ id }) => takeNotes(id, move))])
}
