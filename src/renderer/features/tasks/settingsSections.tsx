/*
 * Builds the sections of the settings dialog for a task page. Each one receives `useTaskSettings`
 * or calls it with the page's id, so they all edit the same settings object. The shared builders
 * cover tags, properties, switches and the reset; the components here add what is particular to
 * tasks.
 */
import { Plus, Tag } from 'lucide-react'
import {
  behaviourSection,
  propertiesSection,
  resetSection,
  vocabularySection,
} from '@/components/page/settings/commonSections'
import { VocabularyChoice, NumberField, PillRow } from '@/components/page/settings/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settings/settingsSection'
import { Row, Section } from '@/components/ui/settings/settingsForm'
import { STATUSES } from '@/lib/statuses'
import { PRIORITIES } from './model'
import { useTaskSettings, type TaskSettings } from './settings'
import { TASK_COLUMNS } from './table/columns'

/**
 * The tags on offer come from the page's own settings, so just those defined for this page can
 * become defaults.
 */
function DefaultsSection({ page }: PageSectionProps) {
  const { settings, update } = useTaskSettings(page.id)
  const { defaults, tags } = settings
  const write = (patch: Partial<TaskSettings['defaults']>) => update({ defaults: { ...defaults, ...patch } })
  return (
    <Section description="What a task inherits when you create one from this page.">
      <PillRow
        label="Default priority"
        options={PRIORITIES}
        value={defaults.priority}
        onChange={(priority) => write({ priority })}
      />
      <PillRow
        label="Default status"
        options={STATUSES}
        value={defaults.status}
        onChange={(status) => write({ status })}
      />
      <VocabularyChoice
        label="Default tags"
        options={tags}
        value={defaults.tags}
        onChange={(chosen) => write({ tags: chosen })}
        placeholder="No default tags"
        empty="Add a tag first."
      />
    </Section>
  )
}

/**
 * Each id is the name of a boolean in `TaskSettings`, so both must be renamed together. `as const`
 * keeps the ids as literal types instead of plain strings.
 */
const BEHAVIOURS = [
  {
    id: 'sinkCompleted',
    label: 'Move completed tasks to the bottom',
    hint: 'A finished task keeps its due date, so without this it stays scattered through the live list.',
  },
  {
    id: 'completeSubtasksWithTask',
    label: 'Completing a task completes its subtasks',
    hint: 'Off by default: ticking one box and silently rewriting seven others is hard to undo.',
  },
  {
    id: 'confirmDelete',
    label: 'Ask before deleting a task',
    hint: 'Delete is undoable, which is not the same as expected. Off if you clear rows often enough that a dialog every time is the annoyance.',
  },
  {
    id: 'highlightOverdue',
    label: 'Highlight overdue due dates',
    hint: 'On a page of long-lived someday tasks, half the column turns red and the colour stops meaning anything.',
  },
] as const

/**
 * Stands apart from `BEHAVIOURS` because its value is a number and not a switch. A change leaves
 * the tasks alone, since they store minutes: going from 8 to 6 hours, an estimate of 480 minutes
 * remains 480 but is then converted with 6 hours to a day.
 */
function DayOfEffortRow({ page }: PageSectionProps) {
  const { settings, update } = useTaskSettings(page.id)
  return (
    <Row
      label="Hours in one day of effort"
      hint="What “1d” means when you type it into an estimate. 8 is a working day, not a calendar day."
    >
      <NumberField
        aria-label="Hours in one day of effort"
        value={settings.hoursPerDay}
        max={24}
        onChange={(hoursPerDay) => update({ hoursPerDay })}
      />
    </Row>
  )
}

/**
 * The id `tags` is also used by the task panel, which opens the settings at that section from its
 * tag field; renaming it here alone would break that link.
 */
export const TASKS_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  vocabularySection(
    useTaskSettings,
    {
      description: "What this page's tasks can be tagged with.",
      noun: 'tag',
      emptyHint: 'No tags. Tasks can still be created — they just won’t be sortable by area.',
    },
    { id: 'tags', label: 'Tags', icon: Tag },
  ),
  propertiesSection(useTaskSettings, TASK_COLUMNS, 'The fields a task on this page can hold.'),
  { id: 'defaults', label: 'New tasks', icon: Plus, Component: DefaultsSection },
  behaviourSection(useTaskSettings, BEHAVIOURS, DayOfEffortRow),
  resetSection(
    useTaskSettings,
    'This discards your tag list, your properties and your column choices for this page.',
  ),
]
