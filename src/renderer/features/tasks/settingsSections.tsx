import { ListChecks, Plus, RotateCcw, SlidersHorizontal, Tag } from 'lucide-react'
import { useState } from 'react'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settingsSection'
import { propertyColumns, PROPERTY_TYPES } from '@/components/table/columns/properties'
import { VOCABULARY_COLORS } from '@/components/table/columns/tableSettings'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { Input } from '@/components/ui/fields/Input'
import { Pill, type VocabularyItem } from '@/components/ui/Pill'
import { PropertyEditor } from '@/components/ui/settings/PropertyEditor'
import { ResetSettingsButton, Row, Section } from '@/components/ui/settings/settingsForm'
import { Switch } from '@/components/ui/fields/Switch'
import { VocabularyEditor } from '@/components/ui/settings/VocabularyEditor'
import { cx } from '@/lib/cx'
import { propertyId } from '@/lib/slug'
import { STATUSES } from '@/lib/statuses'
import { PRIORITIES } from './model'
import { tagId, tagMeta, useTaskSettings, type TaskSettings } from './settings'
import { TASK_COLUMNS } from './table/columns'

function TagsSection({ page }: PageSectionProps) {
  const { settings, update } = useTaskSettings(page.id)
  return (
    <Section description="What this page's tasks can be tagged with.">
      <VocabularyEditor
        items={settings.tags}
        onChange={(tags) => update({ tags })}
        colors={VOCABULARY_COLORS}
        makeId={tagId}
        noun="tag"
        emptyHint="No tags. Tasks can still be created — they just won’t be sortable by area."
      />
    </Section>
  )
}

function PropertiesSection({ page }: PageSectionProps) {
  const { settings, update } = useTaskSettings(page.id)
  return (
    <Section description="The fields a task on this page can hold.">
      <PropertyEditor
        settings={settings}
        update={update}
        columns={[...TASK_COLUMNS, ...propertyColumns(settings.properties)]}
        types={PROPERTY_TYPES}
        makeId={propertyId}
      />
    </Section>
  )
}

interface PillChoiceProps<Id extends string> {
  options: readonly (VocabularyItem & { id: Id })[]
  value: Id
  onChange: (id: Id) => void
  'aria-label': string
}

function PillChoice<Id extends string>({ options, value, onChange, ...props }: PillChoiceProps<Id>) {
  return (
    <div role="group" {...props} className="flex flex-wrap justify-end gap-2">
      {options.map(({ id, label, color }) => (
        <button
          key={id}
          type="button"
          aria-pressed={id === value}
          onClick={() => onChange(id)}
          className={cx(
            'rounded-pill focus-ring transition-opacity',
            id === value
              ? 'ring-2 ring-foreground/60 ring-offset-2 ring-offset-card'
              : 'opacity-75 hover:opacity-100',
          )}
        >
          <Pill color={color} className="block">
            {label}
          </Pill>
        </button>
      ))}
    </div>
  )
}

function DefaultsSection({ page }: PageSectionProps) {
  const { settings, update } = useTaskSettings(page.id)
  const { defaults, tags } = settings
  const write = (patch: Partial<TaskSettings['defaults']>) => update({ defaults: { ...defaults, ...patch } })
  return (
    <Section description="What a task inherits when you create one from this page.">
      <Row label="Default priority">
        <PillChoice
          aria-label="Default priority"
          options={PRIORITIES}
          value={defaults.priority}
          onChange={(priority) => write({ priority })}
        />
      </Row>
      <Row label="Default status">
        <PillChoice
          aria-label="Default status"
          options={STATUSES}
          value={defaults.status}
          onChange={(status) => write({ status })}
        />
      </Row>
      <Row label="Default tags">
        <div className="flex w-64 max-w-full justify-end">
          <ChoiceField
            multi
            overflow
            aria-label="Default tags"
            options={tags}
            resolve={(id) => tagMeta(tags, id)}
            value={defaults.tags}
            onChange={(chosen) => write({ tags: chosen })}
            placeholder="No default tags"
            empty="Add a tag first."
            onClear={defaults.tags.length > 0 ? () => write({ tags: [] }) : undefined}
          />
        </div>
      </Row>
    </Section>
  )
}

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

function BehaviourSection({ page }: PageSectionProps) {
  const { settings, update } = useTaskSettings(page.id)
  return (
    <Section description="How this page acts as you work in it.">
      {BEHAVIOURS.map(({ id, label, hint }) => (
        <Row key={id} label={label} hint={hint}>
          <Switch aria-label={label} checked={settings[id]} onCheckedChange={(on) => update({ [id]: on })} />
        </Row>
      ))}
      <Row
        label="Hours in one day of effort"
        hint="What “1d” means when you type it into an estimate. 8 is a working day, not a calendar day."
      >
        <HoursField hours={settings.hoursPerDay} onChange={(hoursPerDay) => update({ hoursPerDay })} />
      </Row>
    </Section>
  )
}

/** Whole hours from 1 to 24; while the field is empty the last ones hold. */
function HoursField({ hours, onChange }: { hours: number; onChange: (hours: number) => void }) {
  const [empty, setEmpty] = useState(false)
  return (
    <Input
      aria-label="Hours in one day of effort"
      inputMode="numeric"
      value={empty ? '' : String(hours)}
      onChange={(event) => {
        const digits = event.target.value.replace(/\D/g, '')
        setEmpty(!digits)
        if (digits) onChange(Math.min(Math.max(Number(digits), 1), 24))
      }}
      onBlur={() => setEmpty(false)}
      className="h-8 w-16 rounded-control text-center text-small tabular-nums"
    />
  )
}

function ResetSection({ page }: PageSectionProps) {
  const { reset } = useTaskSettings(page.id)
  return (
    <Section>
      <ResetSettingsButton
        onReset={reset}
        description="This discards your tag list, your properties and your column choices for this page."
      />
    </Section>
  )
}

export const TASKS_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'tags', label: 'Tags', icon: Tag, Component: TagsSection },
  { id: 'properties', label: 'Properties', icon: SlidersHorizontal, Component: PropertiesSection },
  { id: 'defaults', label: 'New tasks', icon: Plus, Component: DefaultsSection },
  { id: 'behaviour', label: 'Behaviour', icon: ListChecks, Component: BehaviourSection },
  { id: 'reset', label: 'Reset', icon: RotateCcw, Component: ResetSection },
]
