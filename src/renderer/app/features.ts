import type { PageSettingsSection } from '@/components/page/settings/settingsSection'
import { loadSetIcons } from '@/components/ui/icons/PageIcon'
import { lazyPage, loadLater, type LazyPage } from '@/lib/lazyPage'
import { setAllRecords } from '@/workspace/records/updateLinks'
import type { AnyRecords, Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'
import type { Reminder, ReminderSetting, WatchedPage } from '@/workspace/reminders'
import type { PageProps, PageTypeId } from '@/workspace/types'

/** Everything that the app needs from a page type. The code of each part is loaded separately. */
interface Feature {
  page: LazyPage<PageProps>
  /** Whether the page can show only its table, with the prop `bare`. */
  hasTable?: boolean
  /** Shows one row on a page of its own. The component reads the id of the row from the address. */
  item?: LazyPage<PageProps>
  rows?: () => Promise<AnyRecords>
  settings?: () => Promise<readonly PageSettingsSection[]>
  /** The heading of its rows in the search. Without one, the rows are not searched. */
  searchGroup?: string
  reminders?: {
    setting: ReminderSetting
    load: () => Promise<(page: WatchedPage, rows: readonly RecordRow[]) => Reminder[]>
  }
}

const asAnyRecords = <Row extends RecordRow>(records: Records<Row>) => records as unknown as AnyRecords

/** Widens the type of the rows. This is safe, since each function only gets rows of its own page type. */
const asAnyReminders = (read: (page: WatchedPage, rows: readonly never[]) => Reminder[]) =>
  read as (page: WatchedPage, rows: readonly RecordRow[]) => Reminder[]

/**
 * Also waits for the icon set, which habits and notes may use. Icons that are rendered before that would stay missing.
 */
async function withSetIcons<Code>(code: Promise<Code>): Promise<Code> {
  const [loaded] = await Promise.all([code, loadSetIcons()])
  return loaded
}

const FEATURES: Readonly<Record<PageTypeId, Feature>> = {
  tasks: {
    page: lazyPage(async () => (await import('@/features/tasks/TasksPage')).TasksPage),
    hasTable: true,
    rows: async () => asAnyRecords((await import('@/features/tasks/data')).tasks),
    settings: async () => (await import('@/features/tasks/settingsSections')).TASKS_SETTINGS_SECTIONS,
    searchGroup: 'Tasks',
    reminders: {
      setting: 'taskReminders',
      load: async () => asAnyReminders((await import('@/features/tasks/reminders')).taskReminders),
    },
  },
  habits: {
    page: lazyPage(async () => (await withSetIcons(import('@/features/habits/HabitsPage'))).HabitsPage),
    hasTable: true,
    rows: async () => asAnyRecords((await import('@/features/habits/data')).habits),
    settings: async () => (await import('@/features/habits/settingsSections')).HABITS_SETTINGS_SECTIONS,
  },
  goals: {
    page: lazyPage(async () => (await import('@/features/goals/GoalsPage')).GoalsPage),
    hasTable: true,
    rows: async () => asAnyRecords((await import('@/features/goals/data')).goals),
    settings: async () => (await import('@/features/goals/settingsSections')).GOALS_SETTINGS_SECTIONS,
    searchGroup: 'Goals',
  },
  calendar: {
    page: lazyPage(async () => (await import('@/features/calendar/CalendarPage')).CalendarPage),
    rows: async () => asAnyRecords((await import('@/features/calendar/data')).events),
    settings: async () => (await import('@/features/calendar/settingsSections')).CALENDAR_SETTINGS_SECTIONS,
    searchGroup: 'Events',
    reminders: {
      setting: 'eventReminders',
      load: async () => asAnyReminders((await import('@/features/calendar/reminders')).eventReminders),
    },
  },
  notes: {
    page: lazyPage(async () => (await withSetIcons(import('@/features/notes/NotesPage'))).NotesPage),
    item: lazyPage(
      async () => (await withSetIcons(import('@/features/notes/editor/NoteEditorPage'))).NoteEditorPage,
    ),
    rows: async () => asAnyRecords((await import('@/features/notes/data')).notes),
    settings: async () => (await import('@/features/notes/settingsSections')).NOTES_SETTINGS_SECTIONS,
    searchGroup: 'Notes',
  },
  budget: {
    page: lazyPage(async () => (await import('@/features/budget/BudgetPage')).BudgetPage),
    hasTable: true,
    rows: async () => asAnyRecords((await import('@/features/budget/data')).transactions),
    settings: async () => (await import('@/features/budget/settingsSections')).BUDGET_SETTINGS_SECTIONS,
  },
  bookshelf: {
    page: lazyPage(async () => (await import('@/features/bookshelf/BookshelfPage')).BookshelfPage),
    hasTable: true,
    rows: async () => asAnyRecords((await import('@/features/bookshelf/data')).books),
    settings: async () => (await import('@/features/bookshelf/settingsSections')).BOOKSHELF_SETTINGS_SECTIONS,
    searchGroup: 'Books',
  },
  focus: {
    page: lazyPage(async () => (await import('@/features/focus/FocusPage')).FocusPage),
    rows: async () => asAnyRecords((await import('@/features/focus/data')).sessions),
    settings: async () => (await import('@/features/focus/settingsSections')).FOCUS_SETTINGS_SECTIONS,
  },
  dashboard: {
    page: lazyPage(
      async () => (await withSetIcons(import('@/features/dashboard/DashboardPage'))).DashboardPage,
    ),
    settings: async () => (await import('@/features/dashboard/settingsSections')).DASHBOARD_SETTINGS_SECTIONS,
  },
  trips: {
    page: lazyPage(async () => (await import('@/features/trips/TripsPage')).TripsPage),
    rows: async () => asAnyRecords((await import('@/features/trips/data')).trips),
    settings: async () => (await import('@/features/trips/settingsSections')).TRIPS_SETTINGS_SECTIONS,
    searchGroup: 'Trips',
  },
}

export const allRecords = () =>
  Promise.all(Object.values(FEATURES).flatMap(({ rows }) => (rows ? [rows()] : [])))
setAllRecords(allRecords)

const features: ReadonlyMap<string, Feature> = new Map(Object.entries(FEATURES))

/** Undefined for a type that this version does not know. */
export const featureOf = (typeId: string): Feature | undefined => features.get(typeId)

/** Undefined for a page type without rows of its own. */
export const recordsOf = (typeId: string) => featureOf(typeId)?.rows

export type PageView = 'page' | 'table' | 'item'

export function pageComponent(view: PageView, typeId: string): LazyPage<PageProps> | undefined {
  const feature = featureOf(typeId)
  if (view === 'item') return feature?.item
  return view === 'page' || feature?.hasTable ? feature?.page : undefined
}

/** Fetches the code of all pages, one after another, so that no page is blank for a moment when it opens. */
export async function loadPages(): Promise<void> {
  for (const { page, item } of features.values()) {
    await Promise.allSettled([page.load(), item?.load()])
  }
}

export const CAPTURE_INBOX = lazyPage(
  async () => (await import('@/features/capture/inbox/QuickCapturePage')).QuickCapturePage,
)
export const CAPTURE = lazyPage(
  async () => (await import('@/features/capture/editor/CaptureNotePage')).CaptureNotePage,
)
// A new capture must open without a delay, even the first time.
loadLater(CAPTURE.load)
