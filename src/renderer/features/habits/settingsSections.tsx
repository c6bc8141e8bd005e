/*
 * Builds the list of sections for the settings of a habits page. Two components here supply the
 * parts that belong to habits: the defaults for new habits and the default period of the tracker;
 * the shared section builders take the rest. The builders receive the hook useHabitSettings itself
 * rather than its result, since the list is made when the module loads, outside any component.
 * Changes made in the two components go through `update` from that hook, under the id of the page.
 */
import { Plus, Tag } from 'lucide-react'
import {
  behaviourSection,
  propertiesSection,
  resetSection,
  viewsSection,
  vocabularySection,
} from '@/components/page/settings/commonSections'
import { VocabularyChoice, NumberField, PillRow } from '@/components/page/settings/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settings/settingsSection'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { WeekdayPicker } from './details/WeekdayPicker'
import { emptyHabit, SCHEDULE_KINDS, scheduleOf, targetOf, type HabitSchedule } from './model'
import { HISTORY_RANGES, useHabitSettings, type HabitsSettings, type HabitsView } from './settings'
import { HABIT_COLUMNS } from './table/columns'

function DefaultsSection({ page }: PageSectionProps) {
  const { settings, update } = useHabitSettings(page.id)
  const { weekStartsOn } = useAppSettings().settings
  const { defaults, tags } = settings
  // Patches go one level deep, so `defaults` is rebuilt in full here: a new target must carry the
  // schedule and the categories along.
  const write = (patch: Partial<HabitsSettings['defaults']>) =>
    update({ defaults: { ...defaults, ...patch } })
  // Reads the schedule by way of an empty habit made from the defaults, so the form shows what
  // scheduleOf makes of them.
  const schedule = scheduleOf(emptyHabit(defaults))
  // Starts from the schedule as read above, so a change of kind leaves the other fields in place.
  // Going from weekdays to weekly and back keeps the chosen days, as long as scheduleOf returns
  // them.
  const plan = (patch: Partial<HabitSchedule>) => write({ schedule: { ...schedule, ...patch } })
  return (
    <Section description="What a habit inherits when you create one here.">
      <PillRow
        label="Default schedule"
        options={SCHEDULE_KINDS}
        value={schedule.kind}
        onChange={(kind) => plan({ kind })}
      />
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
            max={7}
            onChange={(timesPerWeek) => plan({ timesPerWeek })}
          />
        </Row>
      )}
      <Row label="Default target a day">
        <NumberField
          aria-label="Default target a day"
          value={targetOf(defaults)}
          max={99}
          onChange={(target) => write({ target })}
        />
      </Row>
      <VocabularyChoice
        label="Default categories"
        options={tags}
        value={defaults.tags}
        onChange={(chosen) => write({ tags: chosen })}
        placeholder="No default categories"
        empty="Add a category first."
      />
    </Section>
  )
}

const VIEWS: readonly { id: HabitsView; label: string; color: string }[] = [
  { id: 'tracker', label: 'Tracker', color: 'green' },
  { id: 'table', label: 'Table', color: 'violet' },
  { id: 'stats', label: 'Statistics', color: 'sky' },
]

/**
 * Offers the same list that the loading of the settings checks against. A stored period that
 * equals none of its ids is replaced by 7, so a new period must be added to HISTORY_RANGES to
 * survive a reload.
 */
function HistoryRow({ page }: PageSectionProps) {
  const { settings, update } = useHabitSettings(page.id)
  return (
    <PillRow
      label="Days the tracker shows"
      options={HISTORY_RANGES}
      value={settings.historyDays}
      onChange={(historyDays) => update({ historyDays })}
    />
  )
}

/**
 * `as const` keeps the id as the literal 'confirmDelete', which is also the name of the field in
 * HabitsSettings, instead of widening it to a string.
 */
const BEHAVIOURS = [
  {
    id: 'confirmDelete',
    label: 'Confirm before deleting',
    hint: 'Deletes the whole log too — archiving is the reversible way out.',
  },
] as const

export const HABITS_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  vocabularySection(
    useHabitSettings,
    {
      description: "What this page's habits can be filed under.",
      noun: 'category',
      emptyHint: 'No categories. Habits can still be created — they just won’t group by area of life.',
    },
    { id: 'categories', label: 'Categories', icon: Tag },
  ),
  propertiesSection(useHabitSettings, HABIT_COLUMNS, 'The fields a habit on this page can hold.'),
  { id: 'defaults', label: 'New habits', icon: Plus, Component: DefaultsSection },
  viewsSection(useHabitSettings, VIEWS, 'Three readings of the same habits.', HistoryRow),
  behaviourSection(useHabitSettings, BEHAVIOURS),
  resetSection(
    useHabitSettings,
    'This discards your categories, properties, columns and behaviour settings for this page. Your habits and their logs are not touched.',
  ),
]
