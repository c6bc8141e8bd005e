/*
 * Lets the user decide which reminders arrive, with what sound, and what happens to them once the
 * app is closed. Each control writes one setting through `update`, and the controls depend on each
 * other only through those settings. The last section depends on the platform: with background
 * reminders it offers a switch, and without them it only explains the limit.
 */
import { capabilities } from '@platform'
import { Play, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/components/ui/Button'
import { Choice, HourSelect, Row, Section, SwitchRow } from '@/components/ui/settings/settingsForm'
import { Switch } from '@/components/ui/fields/Switch'
import { NOTIFICATION_SOUNDS } from '@/lib/settings/appSettings'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { playNotificationSound } from '@/lib/notices/notify'

/**
 * The habit reminder has a row of its own because it needs two controls, an hour and a switch, and
 * the hour appears only while the habit switch is on. The play button is left out when the sound
 * is 'none', as there would be nothing to hear.
 */
export function NotificationsSection() {
  const { settings, update } = useAppSettings()
  // The main switch disables the reminder switches but does not change their settings. Someone who
  // had events on and tasks off finds the same choice after turning notifications off and on
  // again.
  const off = !settings.notifications
  return (
    <>
      <Section title="Notifications">
        <SwitchRow
          label="Notify me"
          checked={settings.notifications}
          onChange={(notifications) => update({ notifications })}
        />
      </Section>
      <Section title="What tells me">
        <SwitchRow
          label="Calendar events"
          hint="Uses the reminder set on the event itself — 10 minutes before, by default."
          disabled={off}
          checked={settings.eventReminders}
          onChange={(eventReminders) => update({ eventReminders })}
        />
        <SwitchRow
          label="Tasks"
          hint="Uses the day and time set on the task itself. A task has no reminder until you add one."
          disabled={off}
          checked={settings.taskReminders}
          onChange={(taskReminders) => update({ taskReminders })}
        />
        <Row label="Habits" hint="One reminder a day for habits not yet ticked off.">
          <div className="flex items-center gap-3">
            {settings.habitReminders && (
              <HourSelect
                aria-label="Time of the habit reminder"
                value={settings.habitReminderAt}
                onChange={(habitReminderAt) => update({ habitReminderAt })}
              />
            )}
            <Switch
              aria-label="Habits"
              disabled={off}
              checked={settings.habitReminders}
              onCheckedChange={(habitReminders) => update({ habitReminders })}
            />
          </div>
        </Row>
      </Section>
      <Section title="Sound">
        <Row label="Reminder sound">
          <div className="flex items-center gap-1.5">
            {settings.notificationSound !== 'none' && (
              <Button
                variant="ghost"
                size="icon"
                className="size-8"
                aria-label="Play the reminder sound"
                title="Play the reminder sound"
                onClick={() => playNotificationSound()}
              >
                <Play />
              </Button>
            )}
            <Choice<string>
              aria-label="Reminder sound"
              options={NOTIFICATION_SOUNDS}
              value={settings.notificationSound}
              onChange={(notificationSound) => update({ notificationSound })}
            />
          </div>
        </Row>
      </Section>
      {capabilities.backgroundReminders ? <WhenClosed /> : <WhenTabClosed />}
    </>
  )
}

/**
 * Shown where the platform can keep the app alive without a window. The switch follows the main
 * notifications setting, since staying in the background for reminders has no use while none are
 * sent.
 */
function WhenClosed() {
  const { settings, update } = useAppSettings()
  // The warning depends on the background setting alone. It appears once the user has turned that
  // on, when it would be easy to believe that reminders arrive whatever happens.
  return (
    <Section
      title="When Nuvra is closed"
      description="Closing the window normally ends the app, and nothing can fire after that."
    >
      <SwitchRow
        label="Keep running in the background"
        hint="Closing the window hides it instead of quitting, so reminders still arrive. Nuvra stays in the system tray; quit it from there. On a desktop without a tray it stays minimised, and you quit it from the account menu."
        disabled={!settings.notifications}
        checked={settings.backgroundReminders}
        onChange={(backgroundReminders) => update({ backgroundReminders })}
      />
      {settings.backgroundReminders && (
        <Warning>
          Reminders still stop if you quit Nuvra or restart the machine. Nothing here schedules anything
          outside the app.
        </Warning>
      )}
    </Section>
  )
}

/**
 * There is no setting to offer here, because a page cannot run its timers after its tab is closed.
 * The warning is therefore shown at all times and not after a choice.
 */
function WhenTabClosed() {
  return (
    <Section
      title="When this tab is closed"
      description="Reminders are timers inside this page, so they only run while Nuvra is open in a tab."
    >
      <Warning>
        Close the tab and nothing fires — not late, not on the next visit. A reminder whose moment passed
        while Nuvra was closed is shown when you come back, within twelve hours of when it was due. The
        desktop app keeps its own clock and is not limited this way.
      </Warning>
    </Section>
  )
}

/**
 * Both variants of the last section use this, so their warnings look alike. The text sits in its
 * own span to make it a single flex item beside the icon; otherwise mixed content would be split
 * into several items.
 */
function Warning({ children }: { children: ReactNode }) {
  return (
    <p className="mt-1 flex max-w-prose items-start gap-2 text-small text-warning-text">
      <TriangleAlert className="mt-0.5 size-3.5 shrink-0" />
      <span>{children}</span>
    </p>
  )
}
