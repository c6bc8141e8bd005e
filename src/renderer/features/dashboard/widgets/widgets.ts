import type { ComponentType } from 'react'
import type { WidgetKindId } from '../kinds'
import type { WidgetProps } from '../card/widgetProps'
import { BookshelfWidget } from './BookshelfWidget'
import { BudgetWidget } from './BudgetWidget'
import { CalendarWidget } from './CalendarWidget'
import { FocusWidget } from './FocusWidget'
import { GoalsWidget } from './GoalsWidget'
import { HabitsWidget } from './HabitsWidget'
import { NotesWidget } from './NotesWidget'
import { TasksWidget } from './TasksWidget'

/**
 * The component of each kind of widget. They are not loaded lazily, so that the first frame of the page is complete.
 */
export const WIDGETS: Readonly<Record<WidgetKindId, ComponentType<WidgetProps>>> = {
  tasks: TasksWidget,
  habits: HabitsWidget,
  calendar: CalendarWidget,
  goals: GoalsWidget,
  focus: FocusWidget,
  budget: BudgetWidget,
  bookshelf: BookshelfWidget,
  notes: NotesWidget,
}
