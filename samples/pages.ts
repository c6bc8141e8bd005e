/**
 * The pages of a new account: one of each type, in this order. A colour is used again only after all `ICON_COLORS` have
 * been used.
 */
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
