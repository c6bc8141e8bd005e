/*
 * Holds two constant tables: the kinds of widgets with their views, and the blocks of the
 * statistics. The union of widget ids is derived from the first table, so a new entry there
 * extends the type by itself, while the block ids are written out by hand. Two lookups turn ids
 * from the settings into entries: one may find nothing, the other falls back to the first view.
 */
import type { View } from '@/components/page/ViewSwitch'
import type { Icon } from '@/lib/menu'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import type { PageTypeId } from '@/workspace/types'

/** A kind of widget. Its id is the type of the pages that it can show. */
interface Kind {
  id: PageTypeId
  /**
   * Also put into sentences in lower case, such as "no tasks page", so it has to read well there.
   */
  label: string
  icon: Icon
  /**
   * The tooltip of the button that adds this kind, as long as the dashboard has room.
   */
  hint: string
  /** The first view is the default. */
  views: readonly [View<string>, ...View<string>[]]
  /** The accessible name of the choice between the views. */
  viewsLabel?: string
}

/** In the order of the settings. A page type that is missing here has no widget. */
const KINDS = [
  {
    id: 'tasks',
    label: 'Tasks',
    icon: PAGE_ICONS.tasks,
    hint: 'What is overdue and what is due next — tick, add, search without leaving.',
    views: [{ id: 'list', label: 'Up next', hint: 'Ranked by urgency, ticked in place.' }],
  },
  {
    id: 'habits',
    label: 'Habits',
    icon: PAGE_ICONS.habits,
    hint: "Today's habits with their streaks. Logging works here.",
    views: [{ id: 'today', label: 'Today', hint: "What is due today, with the tracker's own cell." }],
  },
  {
    id: 'calendar',
    label: 'Calendar',
    icon: PAGE_ICONS.calendar,
    hint: 'What is on, for a day, a week or a month.',
    viewsLabel: 'Calendar range',
    views: [
      { id: 'day', label: 'Day', hint: "Today's events in order." },
      { id: 'week', label: 'Week', hint: 'This week, grouped by day.' },
      { id: 'month', label: 'Month', hint: 'This month, grouped by day.' },
    ],
  },
  {
    id: 'goals',
    label: 'Goals',
    icon: PAGE_ICONS.goals,
    hint: 'How far along each goal is, or the steps of the one you are on.',
    views: [
      { id: 'status', label: 'Status', hint: 'Every live goal with its bar and date.' },
      { id: 'goal', label: 'Single goal', hint: 'One goal drawn as its steps, with ticks.' },
      { id: 'table', label: 'Table', hint: 'The essential columns, with checkboxes.' },
    ],
  },
  {
    id: 'focus',
    label: 'Focus',
    icon: PAGE_ICONS.focus,
    hint: "Today's focus time, and the form that starts the next session.",
    views: [{ id: 'today', label: 'Today', hint: "Today's ring beside a new-session form." }],
  },
  {
    id: 'budget',
    label: 'Budget',
    icon: PAGE_ICONS.budget,
    hint: 'This month in and out, or the ledger itself.',
    views: [
      { id: 'overview', label: 'Overview', hint: 'Totals, then where the money went.' },
      { id: 'transactions', label: 'Transactions', hint: 'The recent rows, scrollable.' },
    ],
  },
  {
    id: 'bookshelf',
    label: 'Reading',
    icon: PAGE_ICONS.bookshelf,
    hint: 'The book you are in the middle of, or every book you have open.',
    views: [
      { id: 'book', label: 'Current book', hint: 'One book, with its cover and a log control.' },
      { id: 'reading', label: 'Currently reading', hint: 'Every open book, scrollable.' },
    ],
  },
  {
    id: 'notes',
    label: 'Notes',
    icon: PAGE_ICONS.notes,
    hint: 'The notes you touched most recently, openable in one click.',
    views: [{ id: 'recent', label: 'Recent', hint: 'Pinned first, then most recently edited.' }],
  },
] as const satisfies readonly Kind[]

/**
 * `as const` keeps each id a literal, and `satisfies` checks the entries without widening them.
 * With a type annotation on `KINDS` instead, this would be the whole of `PageTypeId`.
 */
export type WidgetKindId = (typeof KINDS)[number]['id']

/**
 * Narrows the id to the kinds in the table, so that `AddWidget` can pass it to `onAdd` without a
 * cast.
 */
export interface WidgetKind extends Kind {
  id: WidgetKindId
}

export const WIDGET_KINDS: readonly WidgetKind[] = KINDS

/** Returns undefined for a kind that this version does not know. */
export const widgetKind = (id: unknown) => WIDGET_KINDS.find((kind) => kind.id === id)

/**
 * With null or an id that the kind doesn't have, the first view is used. For the calendar, 'week'
 * gives Week, while null or 'year' gives Day. The result is never undefined, because the type of
 * `views` demands at least one entry.
 */
export const widgetView = ({ views }: WidgetKind, viewId: string | null) =>
  views.find(({ id }) => id === viewId) ?? views[0]

export type StatBlockId = 'tasks' | 'habits' | 'budget' | 'bookshelf' | 'focus'

/** A block of the statistics. Its id is the type of the pages that it can measure. */
export interface StatBlock {
  id: StatBlockId
  label: string
  icon: Icon
}

/**
 * The settings list the blocks in this order. Labels are separate from those of the widgets:
 * 'budget' is "Finance" here but "Budget" there.
 */
export const STAT_BLOCKS: readonly StatBlock[] = [
  { id: 'tasks', label: 'Tasks', icon: PAGE_ICONS.tasks },
  { id: 'habits', label: 'Habits', icon: PAGE_ICONS.habits },
  { id: 'budget', label: 'Finance', icon: PAGE_ICONS.budget },
  { id: 'bookshelf', label: 'Bookshelf', icon: PAGE_ICONS.bookshelf },
  { id: 'focus', label: 'Focus', icon: PAGE_ICONS.focus },
]
