import type { Icon } from '@/lib/menu'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import type { PageTypeId } from '@/workspace/types'
import { useGoals } from '@/features/goals/data'
import type { Goal } from '@/features/goals/model'
import { useNotes } from '@/features/notes/data'
import type { Note } from '@/features/notes/model'
import { useTasks } from '@/features/tasks/data'
import type { Task } from '@/features/tasks/model'

/** What a row must have to be picked. */
export interface LinkRow {
  id: string
  title: string
  status?: string | undefined
}

/** One sort of thing that a picker offers. */
export interface LinkKind<Row extends LinkRow = LinkRow> {
  /** Whose pages are offered; null offers every page. */
  typeId: PageTypeId | null
  noun: string
  /** Heads the list of its pages. */
  label: string
  icon: Icon
  /** The rows of one page. Without it, picking the page is the whole choice. */
  useRows?: ((pageId: string) => { data?: readonly Row[] | undefined; isLoading: boolean }) | undefined
}

export type LinkKinds<Row extends LinkRow = LinkRow> = Readonly<Record<string, LinkKind<Row>>>

export const KINDS: LinkKinds<Note> = {
  note: { typeId: 'notes', noun: 'note', label: 'Notes', icon: PAGE_ICONS.notes, useRows: useNotes },
}

export const TASK_KINDS = {
  task: { typeId: 'tasks', noun: 'task', label: 'Tasks', icon: PAGE_ICONS.tasks, useRows: useTasks },
} satisfies LinkKinds<Task>

export const GOAL_KINDS = {
  goal: { typeId: 'goals', noun: 'goal', label: 'Goals', icon: PAGE_ICONS.goals, useRows: useGoals },
} satisfies LinkKinds<Goal>

/** Pages that take notes of their own accord. */
export const NOTES_PAGE_KINDS = {
  notes: { typeId: 'notes', noun: 'note', label: 'Notes pages', icon: PAGE_ICONS.notes },
} satisfies LinkKinds<never>

export const CALENDAR_KINDS = {
  calendar: { typeId: 'calendar', noun: 'calendar', label: 'Calendars', icon: PAGE_ICONS.calendar },
} satisfies LinkKinds<never>
