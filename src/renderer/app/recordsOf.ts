import type { Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'

/** Rows that are only passed on, so that their fields need not be known. */
type AnyRecords = Records<RecordRow>

const any = <Row extends RecordRow>(records: Records<Row>) => records as unknown as AnyRecords

/** The rows of every page type that has some; their code is loaded when it is asked for. */
const RECORDS: Readonly<Record<string, (() => Promise<AnyRecords>) | undefined>> = {
  tasks: async () => any((await import('@/features/tasks/data')).tasks),
  goals: async () => any((await import('@/features/goals/data')).goals),
  calendar: async () => any((await import('@/features/calendar/data')).events),
  notes: async () => any((await import('@/features/notes/data')).notes),
  habits: async () => any((await import('@/features/habits/data')).habits),
  budget: async () => any((await import('@/features/budget/data')).transactions),
  bookshelf: async () => any((await import('@/features/bookshelf/data')).books),
  focus: async () => any((await import('@/features/focus/data')).sessions),
}

/** Undefined for a page type without rows of its own. */
export const recordsOf = (typeId: string) => RECORDS[typeId]
