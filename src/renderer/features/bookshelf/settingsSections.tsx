/*
 * Defines the sections of a bookshelf page's settings as one list. Most are built by shared
 * functions that receive the settings hook and the texts or options for books, while the goals and
 * the defaults for new books have components of their own. The hook is passed on without being
 * called, because the page id is only known once a section is rendered. All sections read and
 * write the same stored settings of the page.
 */
import { BookOpen, Plus, Target } from 'lucide-react'
import {
  behaviourSection,
  propertiesSection,
  resetSection,
  viewsSection,
  vocabularySection,
} from '@/components/page/settings/commonSections'
import { VocabularyChoice, PillRow } from '@/components/page/settings/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settings/settingsSection'
import { Section } from '@/components/ui/settings/settingsForm'
import { STATUSES, UNITS } from './model'
import { useBookshelfSettings, type BookshelfSettings } from './settings'
import { BOOK_COLUMNS } from './table/columns'
import { ReadingGoalsSection } from './reading/ReadingGoalsSection'

type Vocabulary = Record<'tags' | 'former', BookshelfSettings['genres']>

/**
 * Adapts the bookshelf settings to the shared vocabulary section, which knows its items as tags
 * while they are stored as genres. The name is translated in both directions, and former keeps its
 * own.
 */
function useGenres(pageId: string) {
  const { settings, update } = useBookshelfSettings(pageId)
  return {
    settings: { tags: settings.genres, former: settings.former },
    // Leaves out a key that was not passed, so updating the tags alone does not write former as
    // undefined. An empty array still counts as passed: removing the last genre writes genres as
    // [].
    update: ({ tags, former }: Partial<Vocabulary>) =>
      update({ ...(tags && { genres: tags }), ...(former && { former }) }),
  }
}

/**
 * Edits the status, unit and genres given to new books. The genres offered are the page's own, so
 * the choice is empty until the page has one.
 */
function DefaultsSection({ page }: PageSectionProps) {
  const { settings, update } = useBookshelfSettings(page.id)
  const { defaults, genres } = settings
  // The three defaults are stored as one object, so a patch is merged into it first. Choosing a
  // unit, for example, keeps the status and the genres.
  const write = (patch: Partial<BookshelfSettings['defaults']>) =>
    update({ defaults: { ...defaults, ...patch } })
  return (
    <Section description="What a book inherits when you add one here.">
      <PillRow
        label="Default status"
        options={STATUSES}
        value={defaults.status}
        onChange={(status) => write({ status })}
      />
      <PillRow
        label="Measured in"
        hint="Each book can change this in its own panel."
        options={UNITS}
        value={defaults.unit}
        onChange={(unit) => write({ unit })}
      />
      <VocabularyChoice
        label="Default genres"
        hint="Applied to every new book on this page."
        options={genres}
        value={defaults.genres}
        onChange={(chosen) => write({ genres: chosen })}
        placeholder="No default genres"
        empty="Add a genre first."
      />
    </Section>
  )
}

/**
 * Each id is the name of a boolean in BookshelfSettings, so the two have to be renamed together.
 * The literal types from "as const" keep the ids exact instead of widening them to string.
 */
const BEHAVIOURS = [
  {
    id: 'sinkFinished',
    label: 'Move finished books to the end',
    hint: 'Keeps finished books from scattering through a sorted shelf.',
  },
  {
    id: 'showToday',
    label: "Show today's reading",
    hint: 'What you planned and logged today, above the shelf.',
  },
  {
    id: 'confirmDelete',
    label: 'Confirm before deleting',
    hint: 'A book carries a reading log nobody can retype.',
  },
  {
    id: 'lookup',
    label: 'Look books up in Open Library',
    hint: 'Fills the cover, length, publisher and genre from the Open Library catalogue, openlibrary.org. The title and author you typed are sent there — only when you press Find, never as you type, and never on its own. Off, every one of those fields is still typeable and a cover can still be uploaded.',
  },
] as const

/**
 * The ids are the two values that the view setting can have. A further view needs an entry here
 * and in that type.
 */
const VIEWS = [
  { id: 'shelf', label: 'Shelf', color: 'sky' },
  { id: 'table', label: 'Table', color: 'violet' },
] as const

/**
 * Built once when the module loads, for all bookshelf pages, so nothing in it may depend on a
 * single page. The components get their page as a prop.
 */
export const BOOKSHELF_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  vocabularySection(
    useGenres,
    {
      description: "What this page's books can be filed under.",
      noun: 'genre',
      emptyHint: 'No genres. Books can still be added — they just won’t group or filter by kind.',
    },
    { id: 'genres', label: 'Genres', icon: BookOpen },
  ),
  propertiesSection(
    useBookshelfSettings,
    BOOK_COLUMNS,
    'The fields a book on this page can hold — an ISBN, a publisher, who you lent it to.',
  ),
  { id: 'goals', label: 'Reading goals', icon: Target, Component: ReadingGoalsSection },
  { id: 'defaults', label: 'New books', icon: Plus, Component: DefaultsSection },
  behaviourSection(useBookshelfSettings, BEHAVIOURS),
  viewsSection(useBookshelfSettings, VIEWS, 'Two ways to read the same library.'),
  resetSection(
    useBookshelfSettings,
    'This discards your genres, your properties, your reading goals and your behaviour settings for this page. Your books are not touched.',
  ),
]
