/*
 * Builds settings sections from a settings hook and some fixed configuration. Each factory returns
 * a descriptor whose `Component` calls the hook with the id of the page it is rendered for, so one
 * descriptor serves many pages and holds no page data itself. Edits go back through the `update`
 * or `reset` that the hook returned. Call the factories once, outside of rendering: each call
 * creates a new component type, and React would remount the section and drop its local state if
 * the type changed between renders.
 */
import { Layers, ListChecks, RotateCcw, SlidersHorizontal } from 'lucide-react'
import type { ComponentType } from 'react'
import { propertyColumns, PROPERTY_TYPES, type PropertyType } from '@/components/table/columns/properties'
import { VOCABULARY_COLORS, type TableSettings } from '@/components/table/columns/tableSettings'
import { isHideable, type TableColumn } from '@/components/table/columns/columns'
import type { VocabularyItem } from '@/components/ui/Pill'
import { PropertyEditor, type ColumnPatch } from '@/components/ui/settings/PropertyEditor'
import { ResetSettingsButton, Section } from '@/components/ui/settings/settingsForm'
import { VocabularyEditor } from '@/components/ui/settings/VocabularyEditor'
import { deletedValuesAfter } from '@/lib/settings/deletedValues'
import { propertyId, vocabularyId } from '@/lib/slug'
import { PillRow, SwitchRows, type SettingsStore, type SwitchEntry } from './settingsParts'
import type { PageSectionProps, PageSettingsSection } from './settingsSection'

/** The settings sections that most page types share. Each takes the hook that returns the settings of a page. */

type UseSettings<Store> = (pageId: string) => Store

/**
 * `description` goes to the surrounding section. The other fields are spread into
 * `VocabularyEditor`, so a field added here reaches the editor as a prop.
 */
interface Vocabulary {
  description: string
  /** The word for one value: "tag", "category". */
  noun: string
  emptyHint: string
}

/** The section for a page's tags, categories or genres. */
export function vocabularySection(
  useSettings: UseSettings<SettingsStore<{ tags: VocabularyItem[]; former: VocabularyItem[] }>>,
  { description, ...editor }: Vocabulary,
  section: Pick<PageSettingsSection, 'id' | 'label' | 'icon'>,
): PageSettingsSection {
  function Vocabulary({ page }: PageSectionProps) {
    const { settings, update } = useSettings(page.id)
    // `tags` and `former` go out in one patch, since `former` is worked out by comparing the old
    // list with the new one. Updating `tags` alone would lose the record of a value that was just
    // deleted.
    return (
      <Section description={description}>
        <VocabularyEditor
          {...editor}
          items={settings.tags}
          onChange={(tags) =>
            update({ tags, former: deletedValuesAfter(settings.tags, tags, settings.former) })
          }
          colors={VOCABULARY_COLORS}
          makeId={(label, items) => vocabularyId(label, items, 'tag')}
        />
      </Section>
    )
  }
  return { ...section, Component: Vocabulary }
}

/** The section for the columns of a page's table, including the user's own properties. */
export function propertiesSection<Settings extends TableSettings>(
  useSettings: UseSettings<{ settings: Settings; update: (patch: ColumnPatch) => void }>,
  columns: readonly TableColumn[],
  description: string,
  typesOf: (settings: Settings) => readonly PropertyType[] = () => PROPERTY_TYPES,
): PageSettingsSection {
  // Worked out once per section, from the built-in columns only. The user's own properties are
  // appended later, at render, and so never count as required.
  const required = columns.filter((column) => !isHideable(column)).map(({ id }) => id)
  function Properties({ page }: PageSectionProps) {
    const { settings, update } = useSettings(page.id)
    // Read from the current settings on each render, and handed to both `propertyColumns` and the
    // editor so that the two work with the same list of types. Without `typesOf`, this is the full
    // `PROPERTY_TYPES`.
    const types = typesOf(settings)
    return (
      <Section description={description}>
        <PropertyEditor
          settings={settings}
          update={update}
          columns={[...columns, ...propertyColumns(settings.properties, types)]}
          types={types}
          makeId={propertyId}
          required={required}
        />
      </Section>
    )
  }
  return { id: 'properties', label: 'Properties', icon: SlidersHorizontal, Component: Properties }
}

/** The section for how a page behaves: one switch per setting, then `More`. */
export function behaviourSection<Key extends string>(
  useSettings: UseSettings<SettingsStore<{ [Flag in Key]: boolean }>>,
  rows: readonly SwitchEntry<Key>[],
  More?: ComponentType<PageSectionProps>,
): PageSettingsSection {
  // The spread passes `settings` and `update` straight to the switches. `More` gets only the page
  // and space, so it has to call a settings hook itself if it needs one.
  const Behaviour = (props: PageSectionProps) => (
    <Section description="How this page acts as you work in it.">
      <SwitchRows {...useSettings(props.page.id)} rows={rows} />
      {More && <More {...props} />}
    </Section>
  )
  return { id: 'behaviour', label: 'Behaviour', icon: ListChecks, Component: Behaviour }
}

/** The section for the default view, followed by `More`. */
export function viewsSection<View extends string>(
  useSettings: UseSettings<SettingsStore<{ view: View }>>,
  views: readonly { id: View; label: string; color: string }[],
  description: string,
  More?: ComponentType<PageSectionProps>,
): PageSettingsSection {
  // Picking a pill patches `view` alone; the other settings of the page are not part of the patch.
  function Views(props: PageSectionProps) {
    const { settings, update } = useSettings(props.page.id)
    return (
      <Section description={description}>
        <PillRow
          label="Default view"
          options={views}
          value={settings.view}
          onChange={(view) => update({ view })}
        />
        {More && <More {...props} />}
      </Section>
    )
  }
  return { id: 'views', label: 'Views', icon: Layers, Component: Views }
}

/** `description` says what a reset discards. */
export function resetSection(
  useSettings: UseSettings<{ reset: () => void }>,
  description: string,
): PageSettingsSection {
  // Takes only `reset` from the hook, so any settings hook that returns one fits, whatever the
  // shape of its settings.
  const Reset = ({ page }: PageSectionProps) => (
    <Section>
      <ResetSettingsButton onReset={useSettings(page.id).reset} description={description} />
    </Section>
  )
  return { id: 'reset', label: 'Reset', icon: RotateCcw, Component: Reset }
}
