/*
 * Edits the moments at which a task reminds its user. The stored strings are normalized on the way
 * in and again on the way out, so rows and saved values follow the same order and format. Each row
 * changes or removes one moment, and the button adds one that `nextTaskReminder` derives from the
 * due date and the moments already there. If settings silence reminders, the list stays editable
 * and a note links to the settings.
 */
import { Bell, BellOff, Plus, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { PanelField } from '@/components/page/panel/panelFields'
import { DateField } from '@/components/ui/fields/DateField'
import { TimeField } from '@/components/ui/fields/TimeField'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { cx } from '@/lib/cx'
import { useSettingsDialog } from '@/workspace/settingsDialogs'
import {
  nextTaskReminder,
  normalizeTaskReminders,
  reminderAt,
  reminderDay,
  reminderMinute,
  reminderValue,
  type Task,
} from '../model'

interface TaskRemindersFieldProps {
  reminders: readonly string[]
  task: Pick<Task, 'dueDate'>
  onChange: (reminders: string[]) => void
}

/** Returns the current time, updated every minute. */
function useNow(): number {
  // `Date.now` is passed as a function, so React calls it for the first render and not on each
  // one.
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    // The minutes count from mounting, not from the clock, so a reminder may be marked up to about
    // a minute after its time. Clearing the timer on unmount stops it from running on.
    const timer = setInterval(() => setNow(Date.now()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return now
}

export function TaskRemindersField({ reminders, task, onChange }: TaskRemindersFieldProps) {
  const { notifications, taskReminders } = useAppSettings().settings
  const { openSettings } = useSettingsDialog()
  const now = useNow()
  // Holds the reason as text, or false if reminders can arrive. The general switch is checked
  // first, so with both off the note names that one.
  const silenced = !notifications ? 'Notifications are off.' : !taskReminders && 'Task reminders are off.'
  // Normalizing removes duplicates, which lets a moment serve as the key of its row and as its
  // identity in `replace` and in the remove button.
  const moments = normalizeTaskReminders(reminders)
  // Moving one reminder onto another merges them: if the 10:00 of a day is set to 09:00 and 09:00
  // exists, one row is left. A changed moment may also move to another place in the list.
  const write = (list: readonly string[]) => onChange(normalizeTaskReminders(list))
  // Day and time are edited separately, so each field passes the other half of the old moment
  // along. A cleared time counts as minute 0.
  const replace = (old: string, day: string, minute: number) =>
    write(moments.map((moment) => (moment === old ? reminderValue(day, minute) : moment)))

  return (
    <PanelField label="Reminders" icon={silenced ? BellOff : Bell}>
      {moments.map((moment) => {
        // A moment equal to the current time already counts as past. Its row is dimmed but can
        // still be changed or removed.
        const delivered = reminderAt(moment) <= now
        return (
          <div
            key={moment}
            title={delivered ? 'This one has already been delivered.' : undefined}
            className={cx('mb-1 flex items-center gap-1.5', delivered && 'opacity-60')}
          >
            <DateField
              aria-label="Reminder day"
              className="min-w-0 flex-1"
              value={reminderDay(moment)}
              onChange={(day) => replace(moment, day, reminderMinute(moment))}
            />
            <TimeField
              aria-label="Reminder time"
              className="w-21.5 shrink-0"
              value={reminderMinute(moment)}
              onChange={(minute) => replace(moment, reminderDay(moment), minute ?? 0)}
            />
            <button
              type="button"
              aria-label="Remove this reminder"
              title="Remove this reminder"
              onClick={() => write(moments.filter((each) => each !== moment))}
              className="grid size-8 shrink-0 place-items-center rounded-control text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground"
            >
              <X className="size-3.5" />
            </button>
          </div>
        )
      })}
      <button
        type="button"
        onClick={() => write([...moments, nextTaskReminder(task, moments)])}
        className="-ml-1.5 flex h-6 items-center gap-2 rounded-menu px-1.5 text-small text-soft-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground"
      >
        <Plus className="size-4" />
        {moments.length > 0 ? 'Add' : 'Add a reminder'}
      </button>
      {moments.length > 0 && silenced && (
        <p className="mt-1 text-label text-muted-foreground">
          {silenced}{' '}
          <button
            type="button"
            onClick={() => openSettings('notifications')}
            className="rounded-check text-primary-strong underline-offset-4 focus-ring hover:underline"
          >
            Turn them on
          </button>
          .
        </p>
      )}
    </PanelField>
  )
}
