/*
 * Lets the user choose the theme, the motion and the layout. The controls keep no state: they show
 * the current values from two hooks and write each change straight back, so there is nothing to
 * save or cancel. Mode and accent belong to the theme, everything else to the app settings.
 */
import { ChoiceRow, Row, Section, SwitchRow } from '@/components/ui/settings/settingsForm'
import { DENSITIES, MOTION_MODES } from '@/lib/settings/appSettings'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { cx } from '@/lib/cx'
import { useTheme, type ThemeMode } from '@/lib/settings/theme'

/**
 * The ids are typed as `ThemeMode`, so a mode that the theme does not know fails to compile. The
 * array order is the order of the options.
 */
const THEMES: readonly { id: ThemeMode; label: string }[] = [
  { id: 'light', label: 'Light' },
  { id: 'dark', label: 'Dark' },
  { id: 'system', label: 'System' },
]

export function AppearanceSection() {
  // Each control passes `update` just the one setting that it changes, such as `{ density }`, and
  // leaves the others out.
  const { settings, update } = useAppSettings()
  // The accent is not read here, since `AccentChoice` gets it from the same hook.
  const { mode, setMode } = useTheme()
  return (
    <>
      <Section title="Theme">
        <ChoiceRow label="Mode" options={THEMES} value={mode} onChange={setMode} />
        <Row label="Accent">
          <AccentChoice />
        </Row>
      </Section>
      <Section title="Motion" description="Animation, and the scrolling that goes with it.">
        <ChoiceRow
          wide
          label="Animation"
          options={MOTION_MODES}
          value={settings.motion}
          onChange={(motion) => update({ motion })}
        />
        <SwitchRow
          label="Smooth scrolling"
          checked={settings.smoothScroll}
          onChange={(smoothScroll) => update({ smoothScroll })}
        />
      </Section>
      <Section title="Layout">
        <ChoiceRow
          label="Row density"
          options={DENSITIES}
          value={settings.density}
          onChange={(density) => update({ density })}
        />
        <SwitchRow
          label="Page banners"
          hint="Off gives every page a plain header. The banner you picked is kept, not cleared."
          checked={settings.showBanners}
          onChange={(showBanners) => update({ showBanners })}
        />
        <SwitchRow
          label="Quick Capture in the titlebar"
          hint="The sidebar still reaches capture with this off — nothing becomes unreachable."
          checked={settings.showCaptureButton}
          onChange={(showCaptureButton) => update({ showCaptureButton })}
        />
      </Section>
    </>
  )
}

/**
 * Offers one button for each accent that the theme provides. The buttons show only a colour, so
 * the label is given as a tooltip and as the name for screen readers, and `aria-pressed` tells
 * these which one is chosen. The swatch colour is set inline because it comes from data, not from
 * a class. A click on the chosen accent just sets it again, so one cannot end up with none.
 */
function AccentChoice() {
  const { accent, accents, setAccent } = useTheme()
  return (
    <div role="group" aria-label="Accent" className="flex flex-wrap gap-3">
      {accents.map(({ id, label, swatch }) => (
        <button
          key={id}
          type="button"
          title={label}
          aria-label={label}
          aria-pressed={id === accent}
          onClick={() => setAccent(id)}
          className={cx(
            'swatch size-5.5 rounded-pill focus-ring transition-transform',
            id === accent && 'scale-108 ring-2 ring-foreground ring-offset-2 ring-offset-card',
            id === accent && 'outline-offset-5 in-[[role=dialog]]:dark:ring-offset-popover',
          )}
          style={{ background: swatch }}
        />
      ))}
    </div>
  )
}
