/*
 * Assembles the settings dialog of a goals page from shared section builders and one section of
 * its own, the defaults for new goals. Every section gets the same `useGoalSettings` hook, through
 * which it reads and updates the settings of its page. The lists of behaviours and views only
 * describe the options; their ids are what ties them to the settings.
 */
import { Plus, Tag } from 'lucide-react'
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
import { STATUSES } from '@/lib/statuses'
import { DIAGRAM_STYLES } from './model'
import { useGoalSettings, type GoalSettings } from './settings'
import { GOAL_COLUMNS } from './table/columns'

/**
 * Each control writes at once, so there is no save step.
 */
function DefaultsSection({ page }: PageSectionProps) {
  const { settings, update } = useGoalSettings(page.id)
  // `tags` are the categories that can be chosen, while `defaults.tags` are the ids that have been
  // chosen.
  const { defaults, tags } = settings
  // Passes on the complete defaults with one field replaced. With only the patch, choosing a
  // status would drop the default categories and the diagram: `{ status }` has to become `{
  // status, tags, diagram }`.
  const write = (patch: Partial<GoalSettings['defaults']>) => update({ defaults: { ...defaults, ...patch } })
  return (
    <Section description="What a goal inherits when you create one here.">
      <PillRow
        label="Default status"
        options={STATUSES}
        value={defaults.status}
        onChange={(status) => write({ status })}
      />
      <VocabularyChoice
        label="Default categories"
        options={tags}
        value={defaults.tags}
        onChange={(chosen) => write({ tags: chosen })}
        placeholder="No default categories"
        empty="Add a category first."
      />
      <PillRow
        label="Default diagram"
        options={DIAGRAM_STYLES}
        value={defaults.diagram}
        onChange={(diagram) => write({ diagram })}
      />
    </Section>
  )
}

/**
 * Each id is the name of a boolean in GoalSettings. `as const` keeps the ids as literal types, so
 * they are not widened to plain strings. A new switch needs an entry here, a field in the settings
 * and a default value.
 */
const BEHAVIOURS = [
  {
    id: 'autoStatus',
    label: 'Set the status from the steps',
    hint: "Ticking steps moves the status, but never finishes the goal — only you can say it's done.",
  },
  {
    id: 'sinkCompleted',
    label: 'Move achieved goals to the end',
    hint: 'Keeps finished goals from scattering through a date-sorted list.',
  },
  {
    id: 'confirmDelete',
    label: 'Confirm before deleting',
    hint: 'A goal is more thought than a task.',
  },
  {
    id: 'highlightBehind',
    label: 'Highlight goals behind schedule',
    hint: 'Turn off if most of your goals are long-horizon — a warning on half the list stops being one.',
  },
] as const

/**
 * The ids are the two values that `view` can have in GoalSettings.
 */
const VIEWS = [
  { id: 'diagram', label: 'Diagram', color: 'sky' },
  { id: 'table', label: 'Table', color: 'violet' },
] as const

/**
 * The id 'categories' is also used by the goal panel, which opens the dialog at this section from
 * its category field. If it is renamed here, the panel has to follow. 'Categories' is only the
 * visible name; in the settings and in goals the field is called `tags`.
 */
export const GOALS_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  vocabularySection(
    useGoalSettings,
    {
      description: "What this page's goals can be filed under.",
      noun: 'category',
      emptyHint: 'No categories. Goals can still be created — they just won’t group by area of life.',
    },
    { id: 'categories', label: 'Categories', icon: Tag },
  ),
  propertiesSection(useGoalSettings, GOAL_COLUMNS, 'The fields a goal on this page can hold.'),
  { id: 'defaults', label: 'New goals', icon: Plus, Component: DefaultsSection },
  behaviourSection(useGoalSettings, BEHAVIOURS),
  viewsSection(useGoalSettings, VIEWS, 'Two ways to read the same goals.'),
  resetSection(
    useGoalSettings,
    'This discards your categories, your columns and your behaviour settings for this page.',
  ),
]
