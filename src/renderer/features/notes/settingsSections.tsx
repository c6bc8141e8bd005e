/*
 * Builds the list of sections in the settings of a notes page. The grid and editor sections read
 * the settings through the hook with the id of their page, and each control passes just the field
 * it changes to `update`. The sections for categories and for the reset come from shared builders,
 * which get the same hook. The section about blocks only informs and stores nothing.
 */
import { Blocks, LayoutGrid, PenLine, Tag } from 'lucide-react'
import { resetSection, vocabularySection } from '@/components/page/settings/commonSections'
import { SwitchRows } from '@/components/page/settings/settingsParts'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settings/settingsSection'
import { Slider } from '@/components/ui/fields/Slider'
import { ChoiceRow, Row, Section } from '@/components/ui/settings/settingsForm'
import { BLOCK_TYPES } from './blockTypes'
import {
  CARD_SIZES,
  cardSize,
  EDITOR_WIDTHS,
  useNoteSettings,
  ZOOM_MAX,
  ZOOM_MIN,
  ZOOM_STEP,
} from './settings'
import { TypedKeys } from '@/components/ui/TypedKeys'

/**
 * Rounds because a factor is not exact in floating point: 1.1 * 100 gives 110.00000000000001.
 */
const percent = (fraction: number) => Math.round(fraction * 100)

/**
 * The stored card size is looked up first, so an unknown id shows "Comfortable" as chosen. The
 * stored value itself changes only when the user picks a size.
 */
function GridSection({ page }: PageSectionProps) {
  const { settings, update } = useNoteSettings(page.id)
  return (
    <Section description="How much of each note the wall of cards shows.">
      <ChoiceRow
        label="Card size"
        options={CARD_SIZES}
        value={cardSize(settings.cardSize).id}
        onChange={(size) => update({ cardSize: size })}
      />
      <SwitchRows
        settings={settings}
        update={update}
        rows={[
          { id: 'showCovers', label: 'Show covers' },
          { id: 'pinFirst', label: 'Pinned notes first' },
        ]}
      />
    </Section>
  )
}

/**
 * The slider works in whole percent, from 80 to 140 in steps of 10, while the settings keep a
 * factor: 110 is stored as 1.1. Any stored width other than "narrow" is shown as full width.
 */
function EditorSection({ page }: PageSectionProps) {
  const { settings, update } = useNoteSettings(page.id)
  // The slider and the number beside it share this value, so they cannot differ.
  const zoom = percent(settings.editorZoom)
  return (
    <div className="flex flex-col gap-4">
      <Section title="The editor" description="How a note reads when it is open.">
        <ChoiceRow
          label="Column width"
          hint="Wide suits notes that are mostly tables and diagrams."
          options={EDITOR_WIDTHS}
          value={settings.editorWidth === 'narrow' ? 'narrow' : 'wide'}
          onChange={(editorWidth) => update({ editorWidth })}
        />
        <Row label="Text size" hint={`Between ${percent(ZOOM_MIN)}% and ${percent(ZOOM_MAX)}%.`}>
          <Slider
            aria-label="Text size"
            min={percent(ZOOM_MIN)}
            max={percent(ZOOM_MAX)}
            step={percent(ZOOM_STEP)}
            value={zoom}
            onChange={(value) => update({ editorZoom: value / 100 })}
            className="w-40 text-primary"
          />
          <output className="w-12 text-right text-small tabular-nums">{`${zoom}%`}</output>
        </Row>
      </Section>
      <Section title="Deleting">
        <SwitchRows
          settings={settings}
          update={update}
          rows={[{ id: 'confirmDelete', label: 'Confirm before deleting a note' }]}
        />
      </Section>
    </div>
  )
}

/**
 * The rows come straight from BLOCK_TYPES, so a type added there appears here too. A type without
 * `typed` gets a row without keys.
 */
function BlocksSection() {
  return (
    <Section
      title="What a note can hold"
      description="Every block the + button offers, and the shortcut that types it directly."
    >
      {BLOCK_TYPES.map(({ id, label, hint, typed }) => (
        <Row key={id} label={label} hint={hint}>
          {typed && <TypedKeys>{typed}</TypedKeys>}
        </Row>
      ))}
    </Section>
  )
}

/**
 * The hook is passed on without being called: this list is built when the module loads, and a hook
 * can run only while a component renders.
 */
export const NOTES_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  vocabularySection(
    useNoteSettings,
    {
      description: "What this page's notes can be filed under.",
      noun: 'category',
      emptyHint: 'No categories. Notes can still be written — the grid just won’t group them.',
    },
    { id: 'categories', label: 'Categories', icon: Tag },
  ),
  { id: 'grid', label: 'The grid', icon: LayoutGrid, Component: GridSection },
  { id: 'editor', label: 'The editor', icon: PenLine, Component: EditorSection },
  { id: 'blocks', label: 'Blocks', icon: Blocks, Component: BlocksSection },
  resetSection(
    useNoteSettings,
    'This puts every setting on this page back to its default — the categories, the grid and the editor’s preferences. Your notes are not touched.',
  ),
]
