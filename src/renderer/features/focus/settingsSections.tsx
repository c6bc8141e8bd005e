/*
 * Defines the sections in which the user changes the settings of one focus page. Each section
 * calls the settings hook with the page's id, shows the values it returns and writes a change at
 * once through `update`, so there is no separate step for saving. The sections pass nothing to
 * each other and meet only in the settings of that page. The list at the end sets their order and
 * leaves out what the platform cannot do.
 */
import { capabilities } from '@platform'
import { FolderOpen, ImageIcon, ListTodo, Music, Timer } from 'lucide-react'
import { resetSection } from '@/components/page/settings/commonSections'
import type { PageSectionProps, PageSettingsSection } from '@/components/page/settings/settingsSection'
import { Button } from '@/components/ui/Button'
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { Slider } from '@/components/ui/fields/Slider'
import { Row, Section, SwitchRow } from '@/components/ui/settings/settingsForm'
import { cx } from '@/lib/cx'
import { BackgroundChoice } from './BackgroundChoice'
import { FilesSection } from './FilesSection'
import { formatMinutes, LIMITS, type PlanField } from './model'
import { planMinutes } from './phases'
import { PlanNumber } from './parts'
import { defaultPlan, SOUND_SOURCES, useFocusSettings } from './settings'
import { placedName } from '@/workspace/placedPages'
import { useTaskPages } from './useTaskPages'

/**
 * The rows appear in this order. `field` is the React key as well as the name of the setting that
 * a change is written to, so it must not occur twice. An entry without a unit, here only the
 * cycles, shows its allowed range after its label, taken from `LIMITS`.
 */
const NUMBERS: readonly { field: PlanField; label: string; unit?: string; hint: string }[] = [
  { field: 'focusMinutes', label: 'Focus', unit: 'minutes', hint: 'How long one block of work runs.' },
  {
    field: 'breakMinutes',
    label: 'Break',
    unit: 'minutes',
    hint: 'Set to 0 for a straight block with no breaks in it.',
  },
  {
    field: 'cycles',
    label: 'Cycles',
    hint: 'How many focus blocks. There is no break after the last one — the session ends when the work does.',
  },
]

/**
 * Edits the three numbers of the plan and shows how long a session with them takes. The total is
 * worked out from `defaultPlan`, the same function that makes the plan of a new session. It
 * therefore uses clamped numbers and the timer mode, and it follows an edit as soon as the
 * settings change. Each field writes only its own setting, so the other two are left alone.
 */
function SessionsSection({ page }: PageSectionProps) {
  const { settings, update } = useFocusSettings(page.id)
  return (
    <Section description="What a session starts as. Changing these never touches a session already running, or one already recorded.">
      {NUMBERS.map(({ field, label, unit, hint }) => (
        <Row
          key={field}
          // The range is in the label, since a phone has no room for it beside the field.
          label={
            <>
              {label}
              {!unit && (
                <span className="ml-2 text-label text-muted-foreground">
                  {`${LIMITS[field].min}–${LIMITS[field].max}`}
                </span>
              )}
            </>
          }
          hint={hint}
        >
          <PlanNumber
            field={field}
            label={label}
            unit={unit}
            value={settings[field]}
            onChange={(value) => update({ [field]: value })}
          />
        </Row>
      ))}
      <p className="border-t border-border pt-3 text-small text-soft-foreground">
        {'A session at these defaults runs '}
        <strong className="font-semibold text-foreground">
          {formatMinutes(planMinutes(defaultPlan(settings)))}
        </strong>
        .
      </p>
    </Section>
  )
}

/**
 * Lets the user choose the page that the shortlist comes from. Clearing the field stores null,
 * which means the first page and not an empty shortlist, so the field then shows that first page.
 */
function TasksSection({ page }: PageSectionProps) {
  const { settings, update } = useFocusSettings(page.id)
  // `source` can differ from the stored id. If the pages are A and B and the stored id belongs to
  // a deleted page, `source` is A, and the field shows A while the old id stays stored until the
  // user chooses again. `source` is undefined only if there are no task pages. The field is hidden
  // then, and the hint says what to do.
  const { pages, source } = useTaskPages(settings.taskPageId)
  return (
    <Section description="Focus shows a shortlist of tasks flagged as needing focus, drawn from one Tasks page.">
      <Row
        label="Draw the shortlist from"
        hint={
          source
            ? 'One page at a time — tasks are loaded per page, so there is no combined list.'
            : 'There are no Tasks pages yet. Add one and flag a task as needing focus.'
        }
      >
        {source && (
          <div className="max-w-72">
            <ChoiceField
              aria-label="Draw the shortlist from"
              options={pages.map((each) => ({ id: each.id, label: placedName(each) }))}
              value={source.id}
              onChange={(taskPageId) => update({ taskPageId })}
              onClear={() => update({ taskPageId: null })}
            />
          </div>
        )}
      </Row>
    </Section>
  )
}

/**
 * Reads the settings only for the text of the button. `BackgroundChoice` wraps the button and gets
 * the id of the page, but no callback, so no change of the background passes through here. A
 * background of a type other than "image" is called a gradient.
 */
function AppearanceSection({ page }: PageSectionProps) {
  const { settings } = useFocusSettings(page.id)
  return (
    <Section description="What the full-window session looks like while it runs.">
      <Row
        label="Background"
        hint="The same ten gradients pages use, or an image of your own. Large images are downscaled."
      >
        <BackgroundChoice pageId={page.id} align="end">
          <Button variant="secondary" size="sm">
            {settings.background.type === 'image' ? 'Custom image' : 'Gradient'}
          </Button>
        </BackgroundChoice>
      </Row>
    </Section>
  )
}

/**
 * The alert and the volume are offered on every platform. The choice of an audio source needs the
 * audio library, and without it the hint of the volume mentions only the cue.
 */
function SoundSection({ page }: PageSectionProps) {
  const { settings, update } = useFocusSettings(page.id)
  // The volume is stored from 0 to 1, but the slider works in percent. A stored 0.6 shows as 60,
  // and moving the slider to 35 stores 0.35. The rounding is needed because 0.29 * 100 gives
  // 28.999999999999996, which should show as 29.
  const { chime, volume, sound } = settings
  return (
    <Section description="What you hear while a session runs.">
      <SwitchRow
        label="Phase alert"
        hint="A short two-note cue when focus ends and when a break does. On by default: the point of a session is that you are not watching this window."
        checked={chime}
        onChange={(on) => update({ chime: on })}
      />
      <Row
        label="Volume"
        hint={capabilities.audioLibrary ? 'Applies to the cue and to your own files.' : 'Applies to the cue.'}
      >
        <Slider
          aria-label="Volume"
          max={100}
          value={Math.round(volume * 100)}
          onChange={(percent) => update({ volume: percent / 100 })}
          className="w-40 text-primary"
        />
      </Row>
      {capabilities.audioLibrary && (
        <div role="group" aria-label="Audio source" className="border-t border-border pt-3">
          <p className="mb-2">Audio source</p>
          <div className="grid gap-2 sm:grid-cols-2">
            {SOUND_SOURCES.map(({ id, label, hint }) => (
              <button
                key={id}
                type="button"
                aria-pressed={id === sound}
                onClick={() => update({ sound: id })}
                className={cx(
                  'rounded-box border px-3.5 py-2.5 text-left focus-ring transition-colors',
                  id === sound ? 'border-active-edge bg-active-fill' : 'border-border-strong hover:bg-fill-2',
                )}
              >
                <span className={cx('block font-medium', id === sound && 'text-primary-strong')}>
                  {label}
                </span>
                <span className="block text-label text-muted-foreground">{hint}</span>
              </button>
            ))}
          </div>
        </div>
      )}
    </Section>
  )
}

/**
 * Built once, when the module loads, so the capabilities must be known by then. The section for
 * files depends on the same capability as the audio source in the sound section. Keep the two
 * together, or the user could choose "My files" with no place to add them. The reset section gets
 * the hook itself and not its result, since a hook can only be called while a component renders.
 */
export const FOCUS_SETTINGS_SECTIONS: readonly PageSettingsSection[] = [
  { id: 'sessions', label: 'New sessions', icon: Timer, Component: SessionsSection },
  { id: 'tasks', label: 'Tasks', icon: ListTodo, Component: TasksSection },
  { id: 'appearance', label: 'Session screen', icon: ImageIcon, Component: AppearanceSection },
  { id: 'sound', label: 'Sound', icon: Music, Component: SoundSection },
  // Only the desktop app can open the user's own files.
  ...(capabilities.audioLibrary
    ? [{ id: 'files', label: 'My files', icon: FolderOpen, Component: FilesSection }]
    : []),
  resetSection(
    useFocusSettings,
    'This restores your session defaults, task source, appearance and sound settings to their defaults.',
  ),
]
