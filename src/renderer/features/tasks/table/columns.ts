/*
 * Describes the columns of the task table and how their cells are edited. The table takes its
 * layout from `allColumns`. The row asks the predicates whether a cell opens an editor and of
 * which kind, and the editor gets from `fieldOf` the functions that turn a task into text and text
 * into a patch. Properties defined in the page's settings join the built-in columns throughout.
 */
import type { TableColumn } from '@/components/table/columns/columns'
import { propertyColumns, propertyField } from '@/components/table/columns/properties'
import type { FieldSpec } from '@/components/table/types'
import { asDateOnly } from '@/lib/dates'
import { formatEffort, parseEffort } from '../effort'
import { asPercent, sanitisePercent, withProgress, type Task } from '../model'
import type { TaskSettings } from '../settings'

/** `phone`: what stands under the name where rows restack; the rest is a tap away in the details. */
const COLUMNS: readonly TableColumn[] = [
  { id: 'check', label: '✓', width: '2.75rem', min: 2.75, align: 'center', fixed: true },
  { id: 'name', label: 'Name', width: 'minmax(14rem, 2fr)', min: 14, indent: true },
  { id: 'status', label: 'Status', width: '8rem', min: 8, phone: 3 },
  { id: 'dueDate', label: 'Due date', width: '8.5rem', min: 8.5, phone: 1 },
  { id: 'priority', label: 'Priority', width: '7rem', min: 7, phone: 2 },
  { id: 'progress', label: 'Progress', width: '10rem', min: 10, phone: false },
  { id: 'tags', label: 'Tags', width: '9.5rem', min: 9.5, phone: false },
  { id: 'effort', label: 'Effort', width: '5.5rem', min: 5.5, phone: false },
  { id: 'focus', label: 'Focus', width: '5.5rem', min: 5.5, align: 'center', phone: false },
  { id: 'note', label: 'Note', width: 'minmax(10rem, 1fr)', min: 10, phone: false },
]

/**
 * Property columns come after the built-in ones.
 */
export const allColumns = ({ properties }: Pick<TaskSettings, 'properties'>): TableColumn[] => [
  ...COLUMNS,
  ...propertyColumns(properties),
]

/** Column to sort field; the others offer no sort. */
export const SORT_BY_COLUMN = {
  check: 'status',
  name: 'title',
  status: 'status',
  dueDate: 'due',
  priority: 'priority',
  progress: 'progress',
  effort: 'effort',
} as const

const CHOICE_COLUMNS = ['status', 'priority', 'tags']
/**
 * These cells change on a click, so they have no editor to open. The same goes for properties of
 * type `checkbox`.
 */
const TOGGLES = ['check', 'focus']

export const isEditable = ({ id, type }: TableColumn) => !TOGGLES.includes(id) && type !== 'checkbox'
/**
 * Tested before `isDate` when an editor is picked, and covers built-in columns by id and
 * properties by type.
 */
export const isChoice = ({ id, type }: TableColumn) => CHOICE_COLUMNS.includes(id) || type === 'tags'
export const isDate = ({ id, type }: TableColumn) => id === 'dueDate' || type === 'date'

/**
 * Keyed by column id. An id without an entry here is treated as a property by `fieldOf`, so a new
 * built-in column that is typed needs its own entry.
 */
const FIELDS: Readonly<Record<string, FieldSpec<Task>>> = {
  name: {
    read: (task) => task.title,
    write: (text) => ({ title: text.trim() }),
    placeholder: 'Task name',
    indent: true,
  },
  note: { read: (task) => task.notes, write: (text) => ({ notes: text.trim() }), placeholder: 'Note' },
  dueDate: { read: (task) => task.dueDate ?? '', write: (day) => ({ dueDate: asDateOnly(day) }) },
  progress: {
    // Reads the stored value, not the one worked out for display. The field therefore opens blank
    // on a task whose progress comes from its subtasks.
    read: (task) => (task.progress === null ? '' : String(asPercent(task.progress))),
    write: withProgress,
    sanitise: sanitisePercent,
    placeholder: '0–100',
    inputMode: 'numeric',
    suffix: '%',
    align: 'tabular',
  },
}

/** How a cell that is typed or picked from a calendar is edited. */
export function fieldOf(
  column: TableColumn,
  { hoursPerDay }: Pick<TaskSettings, 'hoursPerDay'>,
): FieldSpec<Task> {
  // Built on each call because reading and writing both depend on `hoursPerDay`. Both must use the
  // same number, or saving an unchanged text in days could alter the effort.
  if (column.id === 'effort')
    return {
      read: (task) => formatEffort(task.effortMinutes, hoursPerDay),
      write: (text) => ({ effortMinutes: parseEffort(text, hoursPerDay) }),
      placeholder: '3d, 4h, 90m',
      align: 'tabular',
    }
  return FIELDS[column.id] ?? propertyField(column)
}
