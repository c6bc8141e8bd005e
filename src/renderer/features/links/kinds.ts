import type { Icon } from '@/lib/menu'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { useRows } from '@/workspace/records/hooks'
import type { PageTypeId } from '@/workspace/types'
import { goals } from '@/features/goals/data'
import type { Goal } from '@/features/goals/model'
import { notes } from '@/features/notes/data'
import type { Note } from '@/features/notes/model'
import { tasks } from '@/features/tasks/data'
import type { Task } from '@/features/tasks/model'

/** The fields that a picker needs. */
export interface LinkRow {
  id: string
  title: string
  status?: string | undefined
}

/** A kind of link target that a picker offers. */
export interface LinkKind<Row extends LinkRow = LinkRow> {
  /** The page type whose pages are offered; null for all pages. */
  typeId: PageTypeId | null
  noun: string
  /** The heading above the pages. */
  label: string
  icon: Icon
  /** Returns the rows of a page. Without it, the user picks only a page. */
  useRows?: ((pageId: string) => { data?: readonly Row[] | undefined; isLoading: boolean }) | undefined
}

export type LinkKinds<Row extends LinkRow = LinkRow> = Readonly<Record<string, LinkKind<Row>>>

export const KINDS: LinkKinds<Note> = {
  note: {
    typeId: 'notes',
    noun: 'note',
    label: 'Notes',
    icon: PAGE_ICONS.notes,
    useRows: (pageId) => useRows(notes, pageId),
  },
}

export const TASK_KINDS = {
  task: {
    typeId: 'tasks',
    noun: 'task',
    label: 'Tasks',
    icon: PAGE_ICONS.tasks,
    useRows: (pageId) => useRows(tasks, pageId),
  },
} satisfies LinkKinds<Task>

export const GOAL_KINDS = {
  goal: {
    typeId: 'goals',
    noun: 'goal',
    label: 'Goals',
    icon: PAGE_ICONS.goals,
    useRows: (pageId) => useRows(goals, pageId),
  },
} satisfies LinkKinds<Goal>

/** For picking a notes page instead of a single note. */
export const NOTES_PAGE_KINDS = {
  notes: { typeId: 'notes', noun: 'note', label: 'Notes pages', icon: PAGE_ICONS.notes },
} satisfies LinkKinds<never>

export const CALENDAR_KINDS = {
  calendar: { typeId: 'calendar', noun: 'calendar', label: 'Calendars', icon: PAGE_ICONS.calendar },
} satisfies LinkKinds<never>
