/*
 * Defines ready-made columns for ticking, status, categories and notes, and a partial field for
 * progress. Each column joins its layout with a `cell` that draws the value and an `edit` that
 * turns input into a patch of the row, except the leading one, which has neither. `satisfies`
 * checks them against the column types but keeps their exact shape, so that a page type can spread
 * and override them.
 */
import { Empty } from '@/components/table/cells/cells'
import { ChosenPills } from '@/components/table/cells/ChosenPills'
import type { FieldSpec } from '@/components/table/types'
import { Pill, type VocabularyItem } from '@/components/ui/Pill'
import { asPercent, sanitisePercent } from '@/lib/percent'
import { canonicalStatus, STATUSES, statusMeta } from '@/lib/statuses'
import type { TableColumn } from './columns'
import type { RowColumn } from './rowColumn'

/** Columns that several page types have. Spread one to override parts of it. */

/** The leading column, in which rows are ticked. Page types add the `cell`, a `CellCheckbox`. */
export const CHECK_COLUMN = {
  id: 'check',
  label: '✓',
  width: '2.75rem',
  min: 2.75,
  align: 'center',
  fixed: true,
  sort: 'status',
} satisfies TableColumn

export const STATUS_COLUMN = {
  id: 'status',
  label: 'Status',
  width: '8rem',
  min: 8,
  sort: 'status',
  // On phones the status takes up space only while a row is in progress.
  hideOnPhone: ({ status }) => status !== 'in_progress',
  cell: ({ status }) => <Pill color={statusMeta(status).color}>{statusMeta(status).label}</Pill>,
  edit: {
    choice: {
      options: STATUSES,
      read: ({ status }) => status,
      // The chosen id passes through `canonicalStatus` before it is stored, whereas `read` returns
      // the stored status unchanged.
      write: (id) => ({ status: canonicalStatus(id) }),
    },
  },
} satisfies RowColumn<{ status: string }>

export const CATEGORY_COLUMN = {
  id: 'tags',
  label: 'Category',
  width: '10rem',
  min: 10,
  phone: false,
  // The page's context must contain `settings.tags`, from which the pills of the ids are drawn.
  cell: ({ tags }, { settings }: { settings: { tags: readonly VocabularyItem[] } }) => (
    <ChosenPills ids={tags} items={settings.tags} />
  ),
  edit: { choices: { read: ({ tags }) => tags, write: (tags) => ({ tags }) } },
} satisfies RowColumn<{ tags: string[] }, { settings: { tags: readonly VocabularyItem[] } }>

export const NOTE_COLUMN = {
  id: 'note',
  label: 'Note',
  width: 'minmax(10rem, 1fr)',
  min: 10,
  phone: false,
  cell: ({ notes }) => (notes ? <span className="truncate text-muted-foreground">{notes}</span> : <Empty />),
  edit: {
    text: {
      read: ({ notes }) => notes,
      // A text of nothing but spaces is stored as an empty string, for which the cell shows
      // `Empty`.
      write: (text) => ({ notes: text.trim() }),
      limit: 'text',
      placeholder: 'Note',
    },
  },
} satisfies RowColumn<{ notes: string }>

/** Edits a progress in per cent. The row has it as a number from 0 to 1, or null. */
export const PERCENT_FIELD = {
  // Compares with null rather than testing for a falsy value, so that a progress of 0 is not
  // mistaken for a missing one.
  read: ({ progress }) => (progress === null ? '' : String(asPercent(progress))),
  sanitise: sanitisePercent,
  placeholder: '0–100',
  inputMode: 'numeric',
  suffix: '%',
  align: 'tabular',
} satisfies Partial<FieldSpec<{ progress: number | null }>>
