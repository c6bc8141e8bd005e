/*
 * Draws four cards of settings controls, in a two-column grid, that work on live values. The mode
 * and accent go through `useTheme`, while animation, row density and the clock go through
 * `useAppSettings`, so a choice there reaches whatever else reads those two hooks. The zone, the
 * hour, the tags and the columns are kept in component state instead and start afresh after a
 * remount. Each editor is controlled: it gets its current value from here and reports a change
 * through a callback, and the new state comes back to it as a prop.
 */
import { useState } from 'react'
import {
  PropertyEditor,
  type ColumnPatch,
  type ColumnSettings,
} from '@/components/ui/settings/PropertyEditor'
import { SelectField } from '@/components/ui/fields/SelectField'
import {
  ChoiceRow,
  HourSelect,
  ResetSettingsButton,
  Row,
  Section,
} from '@/components/ui/settings/settingsForm'
import { Switch } from '@/components/ui/fields/Switch'
import { VocabularyEditor } from '@/components/ui/settings/VocabularyEditor'
import { DENSITIES, MOTION_MODES } from '@/lib/settings/appSettings'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { PILL_COLORS } from '@/lib/colors'
import { propertyId, vocabularyId } from '@/lib/slug'
import { ACCENTS, MODES, useTheme } from '@/lib/settings/theme'

/**
 * The label is the id with its first letter in upper case, so an id "abc" would be shown as "Abc".
 * A new entry in `MODES` therefore appears here without a separate label.
 */
const THEMES = MODES.map((id) => ({ id, label: id.charAt(0).toUpperCase() + id.slice(1) }))

/**
 * Berlin and Bern get the heading "Fixed", and the other three get none. The two with a heading
 * stand next to each other in the list. Lisbon alone has the note "GMT".
 */
const ZONES = ['Berlin', 'Bern', 'Lisbon', 'Madrid', 'Paris'].map((label) => ({
  id: label,
  label,
  heading: label.startsWith('B') ? 'Fixed' : undefined,
  note: label === 'Lisbon' ? 'GMT' : 'GMT+1',
}))

const TYPES = [
  { id: 'text', label: 'Text' },
  { id: 'number', label: 'Number' },
]

/** The controls of the settings dialogs. Those in the first card also change this page. */
export function SettingsParts() {
  const { mode, accent, setMode, setAccent } = useTheme()
  const { settings, update } = useAppSettings()
  // Null means that no zone is chosen. It is both the first value and what the reset button puts
  // back.
  const [zone, setZone] = useState<string | null>(null)
  // The start value has to lie within the limits given to `HourSelect` below: 540 is between 480
  // and 1020.
  const [hour, setHour] = useState(540)
  return (
    <div className="grid grid-cols-2 gap-4">
      <Section title="Theme" description="Changes this page, and the application with it.">
        <ChoiceRow label="Mode" options={THEMES} value={mode} onChange={setMode} />
        <Row label="Accent">
          <SelectField aria-label="Accent" options={ACCENTS} value={accent} onChange={setAccent} />
        </Row>
        <ChoiceRow
          label="Animation"
          options={MOTION_MODES}
          value={settings.motion as 'auto'}
          onChange={(motion) => update({ motion })}
        />
        <ChoiceRow
          label="Row density"
          options={DENSITIES}
          value={settings.density as 'compact'}
          onChange={(density) => update({ density })}
        />
      </Section>
      <Section title="Fields">
        <Row label="Clock" hint="Changes all times on this page at once.">
          <Switch
            aria-label="12-hour clock"
            checked={settings.hour12}
            onCheckedChange={(hour12) => update({ hour12 })}
          />
        </Row>
        <Row label="Zone">
          <SelectField aria-label="Zone" searchable options={ZONES} value={zone} onChange={setZone} />
        </Row>
        <Row label="Hour">
          <HourSelect aria-label="Hour" value={hour} min={480} max={1020} onChange={setHour} />
        </Row>
        <div className="py-2">
          <ResetSettingsButton
            onReset={() => setZone(null)}
            description="This discards your tag list, your properties and your column choices for this page."
          />
        </div>
      </Section>
      <Section title="Tags">
        <Tags />
      </Section>
      <Section title="Columns">
        <Columns />
      </Section>
    </div>
  )
}

function Tags() {
  const [tags, setTags] = useState([
    { id: 'writing', label: 'Writing', color: 'pink' },
    { id: 'client', label: 'Client', color: 'blue' },
    { id: 'studio', label: 'Studio', color: 'violet' },
  ])
  return (
    <VocabularyEditor
      items={tags}
      onChange={setTags}
      colors={PILL_COLORS.map(({ id }) => id)}
      makeId={(label, items) => vocabularyId(label, items, 'tag')}
      noun="tag"
      emptyHint="No tags yet."
    />
  )
}

function Columns() {
  // A patch is merged one level deep. A patch with `columnLabels` replaces that whole object and
  // leaves `properties` alone, so it must contain the labels that are to stay.
  const [settings, setSettings] = useState<ColumnSettings>({
    properties: [{ id: 'isbn', label: 'ISBN', type: 'text' }],
    columnLabels: { dueDate: 'Deadline' },
  })
  // Derived from the state on every render, so a property that is added or renamed shows up at
  // once. The property `isbn` becomes the column `prop:isbn` with `propId` `isbn`; the prefix
  // keeps a property with the id `name` apart from the fixed column `name`.
  const columns = [
    { id: 'name', label: 'Name' },
    { id: 'status', label: 'Status' },
    { id: 'dueDate', label: 'Due date' },
    ...settings.properties.map(({ id, label, type }) => ({ id: `prop:${id}`, label, propId: id, type })),
  ]
  return (
    <PropertyEditor
      settings={settings}
      update={(patch: ColumnPatch) => setSettings((now) => ({ ...now, ...patch }))}
      columns={columns}
      types={TYPES}
      makeId={propertyId}
    />
  )
}
