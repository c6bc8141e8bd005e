import type { VocabularyItem } from '@/components/ui/Pill'
import { completeSettings } from '@/lib/settings/completeSettings'
import { pageSettingsKey, readStoredSettings, usePageSettingsStore } from '@/lib/settings/pageSettings'

/** `min` is the minimum width of a card in rem, `body` the number of lines that it shows of a note. */
export const CARD_SIZES = [
  { id: 'compact', label: 'Compact', min: 15, body: 2, hint: 'More notes, less of each.' },
  { id: 'comfortable', label: 'Comfortable', min: 20, body: 5, hint: 'A paragraph of each note.' },
  { id: 'large', label: 'Large', min: 26, body: 9, hint: 'Enough to read from the grid.' },
] as const

export const EDITOR_WIDTHS = [
  { id: 'narrow', label: 'Narrow', hint: 'A reading column. Best for prose.' },
  { id: 'wide', label: 'Full width', hint: 'The whole page. Room for tables and diagrams.' },
] as const

export interface NoteSettings {
  /** The page's categories. Notes contain their ids. */
  tags: VocabularyItem[]
  /** Deleted categories. Notes may still contain their ids. */
  former: VocabularyItem[]
  /** The values of a new note. */
  defaults: { tags: string[] }
  cardSize: (typeof CARD_SIZES)[number]['id']
  showCovers: boolean
  /** Pinned notes come first in every sort order. */
  pinFirst: boolean
  confirmDelete: boolean
  /** The text size in the editor as a factor; 1 is the default. */
  editorZoom: number
  editorWidth: (typeof EDITOR_WIDTHS)[number]['id']
}

export const SEED_TAGS: readonly VocabularyItem[] = [
  { id: 'ideas', label: 'Ideas', color: 'yellow' },
  { id: 'work', label: 'Work', color: 'blue' },
  { id: 'personal', label: 'Personal', color: 'pink' },
  { id: 'research', label: 'Research', color: 'violet' },
  { id: 'meetings', label: 'Meetings', color: 'sky' },
  { id: 'reference', label: 'Reference', color: 'grey' },
]

export const DEFAULT_SETTINGS: NoteSettings = {
  tags: [...SEED_TAGS],
  former: [],
  defaults: { tags: [] },
  cardSize: 'comfortable',
  showCovers: true,
  pinFirst: true,
  confirmDelete: true,
  editorZoom: 1,
  editorWidth: 'wide',
}

export const ZOOM_MIN = 0.8
export const ZOOM_MAX = 1.4
export const ZOOM_STEP = 0.1

const SETTINGS_KEY = (pageId: string) => pageSettingsKey('notes', pageId)

export const load = (stored: unknown): NoteSettings => completeSettings(DEFAULT_SETTINGS, stored)

export const useNoteSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

export const readNoteSettings = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)

export const cardSize = (id: string) => CARD_SIZES.find((size) => size.id === id) ?? CARD_SIZES[1]
