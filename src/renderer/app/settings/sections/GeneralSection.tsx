/*
 * Holds the general preferences: what opens at startup, how dates and times are written, and
 * whether the tips appear again. The first two parts read from `useAppSettings` and send each
 * change to `update` as a partial object with only the changed setting. The tips are reset per
 * account instead, so that part needs the signed-in user. The time zone list is built by the two
 * helpers at the end.
 */
import { capabilities } from '@platform'
import { useState } from 'react'
import { resetTips } from '@/app/tips/seenTips'
import { Button } from '@/components/ui/Button'
import { SelectField } from '@/components/ui/fields/SelectField'
import { Choice, ChoiceRow, Row, Section, SwitchRow } from '@/components/ui/settings/settingsForm'
import { useMe } from '@/lib/server/account'
import { DATE_FORMATS, systemTimeZone, WEEK_STARTS } from '@/lib/settings/appSettings'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { startOptions } from './startOptions'

/**
 * The ids are booleans since they are stored directly as `hour12`, with no conversion.
 */
const CLOCKS = [
  { id: true, label: '12-hour' },
  { id: false, label: '24-hour' },
]

/** The option that follows the time zone of the computer. */
const AUTOMATIC = ''

export function GeneralSection() {
  return (
    <>
      <Startup />
      <DatesAndTimes />
      <Tips />
    </>
  )
}

/**
 * The current choice is passed to `startOptions` along with the spaces, because an outdated choice
 * is listed only while it is selected. The login switch appears only where the platform reports
 * that capability.
 */
function Startup() {
  const { settings, update } = useAppSettings()
  const { spaces } = useSpaces()
  return (
    <Section title="Startup" description="What Nuvra does when it opens.">
      <Row label="Open on">
        <SelectField
          aria-label="Open on"
          options={startOptions(spaces, settings.startupView)}
          value={settings.startupView}
          onChange={(startupView) => update({ startupView })}
          className="w-64"
        />
      </Row>
      <SwitchRow
        label="Reopen my tabs"
        hint="Off starts with one tab on the page above. On brings the strip back as it was — unless every tab was Home, which is not a session worth restoring, so the page above wins."
        checked={settings.restoreTabs}
        onChange={(restoreTabs) => update({ restoreTabs })}
      />
      {capabilities.loginItem && (
        <SwitchRow
          label="Start Nuvra when the computer starts"
          hint="Opens minimised, so logging in does not throw a window at you."
          checked={settings.launchAtLogin}
          onChange={(launchAtLogin) => update({ launchAtLogin })}
        />
      )}
    </Section>
  )
}

function DatesAndTimes() {
  const { settings, update } = useAppSettings()
  // The function itself is passed, not its result, so React builds the long list once when the
  // section mounts and not on every render.
  const [zones] = useState(zoneOptions)
  // A stored id that matches no format falls back to the second one. The row label and the
  // selected choice both use this result, so they agree.
  const format = DATE_FORMATS.find(({ id }) => id === settings.dateFormat) ?? DATE_FORMATS[1]
  return (
    <Section
      title="Dates and times"
      description="Used everywhere — every table, every calendar, every reminder."
    >
      <ChoiceRow
        label="Week starts on"
        options={WEEK_STARTS}
        value={settings.weekStartsOn}
        onChange={(weekStartsOn) => update({ weekStartsOn })}
      />
      <ChoiceRow
        label="Clock"
        options={CLOCKS}
        value={settings.hour12}
        onChange={(hour12) => update({ hour12 })}
      />
      <Row label={`Date format: ${format.sample}`}>
        <Choice<string>
          aria-label="Date format"
          options={DATE_FORMATS}
          value={format.id}
          onChange={(dateFormat) => update({ dateFormat })}
        />
      </Row>
      <Row label={settings.timeZone === null ? `Time zone: ${systemTimeZone()}.` : 'Time zone'}>
        <SelectField
          aria-label="Time zone"
          options={zones}
          value={settings.timeZone ?? AUTOMATIC}
          onChange={(zone) => update({ timeZone: zone === AUTOMATIC ? null : zone })}
          searchable
          className="w-64"
        />
      </Row>
    </Section>
  )
}

/**
 * The reset is stored by account id, so the button stays disabled until the account has loaded.
 */
function Tips() {
  const { data: me } = useMe()
  // Lives only as long as the section. When the user leaves and returns, the button can be pressed
  // again.
  const [done, setDone] = useState(false)
  return (
    <Section title="Tips" description="Short hints the first time you open each page.">
      <Row label="See every tip again, starting with the welcome">
        <Button
          variant="secondary"
          size="sm"
          disabled={!me || done}
          onClick={() => {
            if (me) resetTips(me.id)
            setDone(true)
          }}
        >
          {done ? 'Done' : 'Show tips again'}
        </Button>
      </Row>
    </Section>
  )
}

/**
 * The automatic entry comes first and shows the computer's zone as its note. `AUTOMATIC` exists
 * only in this list: the select turns it into null when it saves, and null back into it when it
 * reads.
 */
function zoneOptions() {
  return [
    { id: AUTOMATIC, label: 'Automatic', note: systemTimeZone() },
    ...zoneList().map((zone) => ({ id: zone, label: zone, heading: 'Fixed' })),
  ]
}

function zoneList(): string[] {
  try {
    // Engines without this function throw here, and the catch block then supplies a short list.
    return Intl.supportedValuesOf('timeZone')
  } catch {
    // The set removes the duplicate on a computer that runs on UTC, where the list has one entry
    // and not two with the same id.
    return [...new Set([systemTimeZone(), 'UTC'])]
  }
}
