import { Choice, Row, Section } from '@/components/ui/settings/settingsForm'
import { Switch } from '@/components/ui/fields/Switch'
import { DENSITIES, MOTION_MODES } from '@/lib/settings/appSettings'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { cx } from '@/lib/cx'
import { useTheme, type ThemeMode } from '@/lib/settings/theme'

const THEMES: readonly { id: ThemeMode; label: string }[] = [
  { id: 'light', label: 'Light' },
  { id: 'dark', label: 'Dark' },
  { id: 'system', label: 'System' },
]

export function AppearanceSection() {
  const { settings, update } = useAppSettings()
  const { mode, setMode } = useTheme()
  return (
    <>
      <Section title="Theme">
        <Row label="Mode">
          <Choice aria-label="Mode" options={THEMES} value={mode} onChange={setMode} />
        </Row>
        <Row label="Accent">
          <AccentChoice />
        </Row>
      </Section>
      <Section title="Motion" description="Animation, and the scrolling that goes with it.">
        <Row label="Animation">
          <Choice<string>
            aria-label="Animation"
            options={MOTION_MODES}
            value={settings.motion}
            onChange={(motion) => update({ motion })}
          />
        </Row>
        <Row label="Smooth scrolling">
          <Switch
            aria-label="Smooth scrolling"
            checked={settings.smoothScroll}
            onCheckedChange={(smoothScroll) => update({ smoothScroll })}
          />
        </Row>
      </Section>
      <Section title="Layout">
        <Row label="Row density">
          <Choice<string>
            aria-label="Row density"
            options={DENSITIES}
            value={settings.density}
            onChange={(density) => update({ density })}
          />
        </Row>
        <Row
          label="Page banners"
          hint="Off gives every page a plain header. The banner you picked is kept, not cleared."
        >
          <Switch
            aria-label="Page banners"
            checked={settings.showBanners}
            onCheckedChange={(showBanners) => update({ showBanners })}
          />
        </Row>
        <Row
          label="Quick Capture in the titlebar"
          hint="The sidebar still reach capture with this off — nothing becomes unreachable."
        >
          <Switch
            aria-label="Quick Capture in the titlebar"
            checked={settings.showCaptureButton}
            onCheckedChange={(showCaptureButton) => update({ showCaptureButton })}
          />
        </Row>
      </Section>
    </>
  )
}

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
            'size-5.5 rounded-pill focus-ring swatch transition-transform',
            id === accent && 'scale-108 ring-2 ring-foreground ring-offset-2 ring-offset-card',
            id === accent && 'outline-offset-5 in-[[role=dialog]]:dark:ring-offset-popover',
          )}
          style={{ background: swatch }}
        />
      ))}
    </div>
  )
}
