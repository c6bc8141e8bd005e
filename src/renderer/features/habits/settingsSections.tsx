import { Layers, ListChecks, Plus, RotateCcw, SlidersHorizontal, Tag } from 'lucide-react'
import {
  NumberField,
  PillChoice,
  PropertiesSection,
  ResetSection,
  SwitchRows,
  VocabularySection,
} from '@/components/page/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settingsSection'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { WeekdayPicker } from './details/WeekdayPicker'
import { emptyHabit, SCHEDULE_KINDS, scheduleOf, targetOf, type HabitSchedule } from './model'
import { HISTORY_RANGES, tagMeta, useHabitSettings, type HabitsSettings, type HabitsView } from './settings'
import { HABIT_COLUMNS } from './table/columns'

function CategoriesSection({ page }: PageSectionProps) {
  return (
    <VocabularySection
      {...useHabitSettings(page.id)}
      description="What this page's habits can be filed under."
      noun="category"
      emptyHint="No categories. Habits can still be created — they just won’t group by area of life."
    />
  )
}

function FieldsSection({ page }: PageSectionProps) {
  return (
    <PropertiesSection
      {...useHabitSettings(page.id)}
      description="The fields a habit on this page can hold."
      columns={HABIT_COLUMNS}
    />
  )
}

function DefaultsSection({ page }: PageSectionProps) {
  const { settings, update } = useHabitSettings(page.id)
  const { weekStartsOn } = useAppSettings().settings
  const { defaults, tags } = settings
  const write = (patch: Partial<HabitsSettings['defaults']>) =>
    update({ defaults: { ...defaults, ...patch } })
  const schedule = scheduleOf(emptyHabit(defaults))
  const plan = (patch: Partial<HabitSchedule>) => write({ schedule: { ...schedule, ...patch } })
  return (
    <Section description="What a habit inherits when you create one here.">
      <Row label="Default schedule">
        <PillChoice
          aria-label="Default schedule"
          options={SCHEDULE_KINDS}
          value={schedule.kind}
          onChange={(kind) => plan({ kind })}
        />
      </Row>
      {schedule.kind === 'weekdays' && (
        <Row label="Default days">
          <WeekdayPicker
            days={schedule.days}
            weekStartsOn={weekStartsOn}
            onChange={(days) => plan({ days })}
          />
        </Row>
      )}
      {schedule.kind === 'weekly' && (
        <Row label="Default times a week">
          <NumberField
            aria-label="Default times a week"
            value={schedule.timesPerWeek}
            min={1}
            max={7}
            onChange={(timesPerWeek) => plan({ timesPerWeek })}
          />
        </Row>
      )}
      <Row label="Default target a day">
        <NumberField
          aria-label="Default target a day"
          value={targetOf(defaults)}
          min={1}
          max={99}
          onChange={(target) => write({ target })}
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
    </Section>
  )
}

const VIEWS: readonly { id: HabitsView; label: string; color: string }[] = [
  { id: 'tracker', label: 'Tracker', color: 'green' },
  { id: 'table', label: 'Table', color: 'violet' },
  { id: 'stats', label: 'Statistics', color: 'sky' },
]

function ViewsSection({ page }: PageSectionProps) {
  const { settings, update } = useHabitSettings(page.id)
  return (
    <Section description="Three readings of the same habits.">
      <Row label="Default view">
        <PillChoice
          aria-label="Default view"
          options={VIEWS}
          value={settings.view}
          onChange={(view) => update({ view })}
        />
      </Row>
      <Row label="Days the tracker shows">
        <PillChoice
          aria-label="Days the tracker shows"
          options={HISTORY_RANGES}
          value={settings.historyDays}
          onChange={(historyDays) => update({ historyDays })}
        />
      </Row>
    </Section>
  )
}

const BEHAVIOURS = [
  {
    id: 'confirmDelete',
    label: 'Confirm before deleting',
    hint: 'Deletes the whole log too — archiving is the reversible way out.',
  },
] as const

function BehaviourSection({ page }: PageSectionProps) {
  return (
    <Section description="How this page acts as you work in it.">
      <SwitchRows {...useHabitSettings(page.id)} rows={BEHAVIOURS} />
    </Section>
  )
}

function StartAgainSection({ page }: PageSectionProps) {
  return (
    <ResetSection
      {...useHabitSettings(page.id)}
      description="This discards your categories, properties, columns and behaviour settings for this page. Your habits and their logs are not touched."
    />
  )
}

export const HABITS_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'categories', label: 'Categories', icon: Tag, Component: CategoriesSection },
  { id: 'properties', label: 'Properties', icon: SlidersHorizontal, Component: FieldsSection },
  { id: 'defaults', label: 'New habits', icon: Plus, Component: DefaultsSection },
  { id: 'views', label: 'Views', icon: Layers, Component: ViewsSection },
  { id: 'behaviour', label: 'Behaviour', icon: ListChecks, Component: BehaviourSection },
  { id: 'reset', label: 'Reset', icon: RotateCcw, Component: StartAgainSection },
]
