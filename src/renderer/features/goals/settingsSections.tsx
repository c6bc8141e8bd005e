import { Layers, ListChecks, Plus, RotateCcw, SlidersHorizontal, Tag } from 'lucide-react'
import {
  PillChoice,
  PropertiesSection,
  ResetSection,
  SwitchRows,
  VocabularySection,
} from '@/components/page/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settingsSection'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { STATUSES } from '@/lib/statuses'
import { DIAGRAM_STYLES } from './model'
import { tagMeta, useGoalSettings, type GoalSettings } from './settings'
import { GOAL_COLUMNS } from './table/columns'

function CategoriesSection({ page }: PageSectionProps) {
  return (
    <VocabularySection
      {...useGoalSettings(page.id)}
      description="What this page's goals can be filed under."
      noun="category"
      emptyHint="No categories. Goals can still be created — they just won’t group by area of life."
    />
  )
}

function FieldsSection({ page }: PageSectionProps) {
  return (
    <PropertiesSection
      {...useGoalSettings(page.id)}
      description="The fields a goal on this page can hold."
      columns={GOAL_COLUMNS}
    />
  )
}

function DefaultsSection({ page }: PageSectionProps) {
  const { settings, update } = useGoalSettings(page.id)
  const { defaults, tags } = settings
  const write = (patch: Partial<GoalSettings['defaults']>) => update({ defaults: { ...defaults, ...patch } })
  return (
    <Section description="What a goal inherits when you create one here.">
      <Row label="Default status">
        <PillChoice
          aria-label="Default status"
          options={STATUSES}
          value={defaults.status}
          onChange={(status) => write({ status })}
        />
      </Row>
      <Row label="Default categories">
        <div className="flex w-64 max-w-full justify-end">
          <ChoiceField
            multi
            overflow
            aria-label="Default categories"
            options={tags}
            resolve={(id) => tagMeta(tags, id)}
            value={defaults.tags}
            onChange={(chosen) => write({ tags: chosen })}
            placeholder="No default categories"
            empty="Add a category first."
            onClear={defaults.tags.length > 0 ? () => write({ tags: [] }) : undefined}
          />
        </div>
      </Row>
      <Row label="Default diagram">
        <PillChoice
          aria-label="Default diagram"
          options={DIAGRAM_STYLES}
          value={defaults.diagram}
          onChange={(diagram) => write({ diagram })}
        />
      </Row>
    </Section>
  )
}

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

function BehaviourSection({ page }: PageSectionProps) {
  return (
    <Section description="How this page acts as you work in it.">
      <SwitchRows {...useGoalSettings(page.id)} rows={BEHAVIOURS} />
    </Section>
  )
}

const VIEWS = [
  { id: 'diagram', label: 'Diagram', color: 'sky' },
  { id: 'table', label: 'Table', color: 'violet' },
] as const

function ViewsSection({ page }: PageSectionProps) {
  const { settings, update } = useGoalSettings(page.id)
  return (
    <Section description="Two ways to read the same goals.">
      <Row label="Default view">
        <PillChoice
          aria-label="Default view"
          options={VIEWS}
          value={settings.view}
          onChange={(view) => update({ view })}
        />
      </Row>
    </Section>
  )
}

function StartAgainSection({ page }: PageSectionProps) {
  return (
    <ResetSection
      {...useGoalSettings(page.id)}
      description="This discards your categories, your columns and your behaviour settings for this page."
    />
  )
}

export const GOALS_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'categories', label: 'Categories', icon: Tag, Component: CategoriesSection },
  { id: 'properties', label: 'Properties', icon: SlidersHorizontal, Component: FieldsSection },
  { id: 'defaults', label: 'New goals', icon: Plus, Component: DefaultsSection },
  { id: 'behaviour', label: 'Behaviour', icon: ListChecks, Component: BehaviourSection },
  { id: 'views', label: 'Views', icon: Layers, Component: ViewsSection },
  { id: 'reset', label: 'Reset', icon: RotateCcw, Component: StartAgainSection },
]
