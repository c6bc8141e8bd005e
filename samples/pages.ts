/** What a new account starts with: one page of each type, in this order; none of the `ICON_COLORS` comes again before all are taken. */
export const FIRST_PAGES = [
  { typeId: 'tasks', name: 'Tasks', color: 'orange' },
  { typeId: 'habits', name: 'Habits', color: 'red' },
  { typeId: 'goals', name: 'Goals', color: 'violet' },
  { typeId: 'calendar', name: 'Calendar', color: 'teal' },
  { typeId: 'notes', name: 'Notes', color: 'grey' },
  { typeId: 'budget', name: 'Budget', color: 'green' },
  { typeId: 'bookshelf', name: 'Bookshelf', color: 'brown' },
  { typeId: 'focus', name: 'Focus', color: 'pink' },
  { typeId: 'dashboard', name: 'Dashboard', color: 'blue' },
  { typeId: 'trips', name: 'Trips', color: 'amber' },
] as const
