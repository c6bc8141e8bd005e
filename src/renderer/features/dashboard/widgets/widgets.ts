import { loadSetIcons } from '@/components/ui/icons/PageIcon'
import { lazyPage, type LazyPage } from '@/lib/lazyPage'
import type { WidgetKindId } from '../kinds'
import type { WidgetProps } from '../widget/widgetProps'

/** What draws each kind of widget. */
export const WIDGETS: Readonly<Record<WidgetKindId, LazyPage<WidgetProps>>> = {
  tasks: lazyPage(async () => (await import('./TasksWidget')).TasksWidget),
  habits: lazyPage(async () => {
    const [{ HabitsWidget }] = await Promise.all([import('./HabitsWidget'), loadSetIcons()])
    return HabitsWidget
  }),
  calendar: lazyPage(async () => (await import('./CalendarWidget')).CalendarWidget),
  goals: lazyPage(async () => (await import('./GoalsWidget')).GoalsWidget),
  focus: lazyPage(async () => (await import('./FocusWidget')).FocusWidget),
  budget: lazyPage(async () => (await import('./BudgetWidget')).BudgetWidget),
  bookshelf: lazyPage(async () => (await import('./BookshelfWidget')).BookshelfWidget),
  notes: lazyPage(async () => {
    const [{ NotesWidget }] = await Promise.all([import('./NotesWidget'), loadSetIcons()])
    return NotesWidget
  }),
}
