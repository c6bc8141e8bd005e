import {
  mergeTableSettings,
  DEFAULT_TABLE_SETTINGS,
  type TableSettings,
} from '@/components/table/columns/tableSettings'
import type { VocabularyItem } from '@/components/ui/Pill'
import { asRecord, isRecord } from '@/lib/asRecord'
import type { Period } from '@/lib/periods'
import { listOf, numberOr, record, recordOrNull, textOr } from '@/lib/readers'
import { pageSettingsKey, readStoredSettings, usePageSettingsStore } from '@/lib/settings/pageSettings'
import type { BookStatus, BookUnit } from './model'

/** A target whose progress is counted from the books of the page. */
export interface ReadingGoal {
  id: string
  label: string
  unit: 'books' | BookUnit
  target: number
  period: Exclude<Period, 'day'>
}

/** What the user wants to read on one day. A plan for another day is ignored. */
export interface ReadingPlan {
  date: string
  items: { bookId: string; amount: number }[]
}

export interface BookshelfSettings extends TableSettings {
  /** The page's genres. Books contain their ids. */
  genres: VocabularyItem[]
  readingGoals: ReadingGoal[]
  defaults: { status: BookStatus; unit: BookUnit; genres: string[] }
  view: 'shelf' | 'table'
  /** Whether finished and abandoned books come last, whatever the sort order. */
  sinkFinished: boolean
  /** Whether today's plan and reading are shown above the books. */
  showToday: boolean
  plan: ReadingPlan | null
  /** Whether books can be looked up in the online catalogue. */
  lookup: boolean
  confirmDelete: boolean
}

export const SEED_GENRES: readonly VocabularyItem[] = [
  { id: 'fiction', label: 'Fiction', color: 'blue' },
  { id: 'non-fiction', label: 'Non-fiction', color: 'mint' },
  { id: 'classic', label: 'Classic', color: 'amber' },
  { id: 'history', label: 'History', color: 'orange' },
  { id: 'sci-fi', label: 'Sci-fi', color: 'violet' },
  { id: 'biography', label: 'Biography', color: 'green' },
  { id: 'poetry', label: 'Poetry', color: 'pink' },
  { id: 'reference', label: 'Reference', color: 'grey' },
]

export const DEFAULT_SETTINGS: BookshelfSettings = {
  genres: [...SEED_GENRES],
  ...DEFAULT_TABLE_SETTINGS,
  readingGoals: [],
  defaults: { status: 'tbr', unit: 'pages', genres: [] },
  view: 'shelf',
  sinkFinished: true,
  showToday: true,
  plan: null,
  lookup: true,
  confirmDelete: true,
}

export const SETTINGS_KEY = (pageId: string) => pageSettingsKey('bookshelf', pageId)

const readPlan = recordOrNull<ReadingPlan>({
  date: textOr(''),
  items: listOf((item) => (isRecord(item) ? readItem(item) : undefined)),
})
const readItem = record<ReadingPlan['items'][number]>({ bookId: textOr(''), amount: numberOr(0) })

const load = (stored: unknown): BookshelfSettings => ({
  ...mergeTableSettings(DEFAULT_SETTINGS, stored),
  plan: readPlan(asRecord(stored)['plan']),
})

export const useBookshelfSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

export const readBookshelfSettings = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)
