import { Flame, Plane } from 'lucide-react'
import type { Icon } from '@/lib/menu'
import { PAGE_ICONS } from './pageGlyphs'
import { CAPTURE_ROUTE } from './routes'
import type { PageTypeId } from './types'

export interface PageType {
  id: PageTypeId
  label: string
  /** The default icon of pages of this type. */
  icon: Icon
  description: string
}

export const PAGE_TYPES: readonly PageType[] = [
  {
    id: 'tasks',
    label: 'Tasks',
    icon: PAGE_ICONS.tasks,
    description: 'A table of things to do, with due dates, priorities and subtasks.',
  },
  {
    id: 'habits',
    label: 'Habits',
    icon: Flame,
    description: 'Things you repeat, tracked as a grid of days with streaks.',
  },
  {
    id: 'goals',
    label: 'Goals',
    icon: PAGE_ICONS.goals,
    description: 'Longer outcomes, broken into steps and measured as progress.',
  },
  {
    id: 'calendar',
    label: 'Calendar',
    icon: PAGE_ICONS.calendar,
    description: 'Your days and weeks, with events tasks and notes can write to.',
  },
  {
    id: 'notes',
    label: 'Notes',
    icon: PAGE_ICONS.notes,
    description: 'Documents you write and keep, each openable in its own tab.',
  },
  {
    id: 'budget',
    label: 'Budget',
    icon: PAGE_ICONS.budget,
    description: 'Money in and out, by category, against a monthly plan.',
  },
  {
    id: 'bookshelf',
    label: 'Bookshelf',
    icon: PAGE_ICONS.bookshelf,
    description: 'Books you are reading or want to, with covers and reading logs.',
  },
  {
    id: 'focus',
    label: 'Focus',
    icon: PAGE_ICONS.focus,
    description: 'Timed sessions that log their minutes back onto a task.',
  },
  {
    id: 'dashboard',
    label: 'Dashboard',
    icon: PAGE_ICONS.dashboard,
    description: 'Widgets summarising your other pages in one place.',
  },
  {
    id: 'trips',
    label: 'Trips',
    icon: Plane,
    description: 'Journeys planned day by day, with what you spent and where you went.',
  },
]

const byId: ReadonlyMap<string, PageType> = new Map(PAGE_TYPES.map((type) => [type.id, type]))

/** Undefined for a type that this version does not know. */
export const pageType = (typeId: string): PageType | undefined => byId.get(typeId)

/** The capture inbox: no page type, but shown like one. */
export const QUICK_CAPTURE = {
  id: 'quick-capture',
  label: 'Quick capture',
  icon: PAGE_ICONS['quick-capture'],
  route: CAPTURE_ROUTE,
} as const
