/*
 * Edits how often a habit is due, with a choice of kind and, below it, the control that this kind
 * needs. Nothing is stored here: each change passes a complete schedule to the parent, which hands
 * back the updated habit.
 */
import { PanelField } from '@/components/page/panel/panelFields'
import { PillChoice } from '@/components/page/settings/settingsParts'
import {
  clampWhole,
  describeSchedule,
  SCHEDULE_KINDS,
  scheduleOf,
  type Habit,
  type HabitSchedule,
} from '../model'
import { Stepper } from './Stepper'
import { WeekdayPicker } from './WeekdayPicker'

interface ScheduleFieldProps {
  habit: Habit
  weekStartsOn: number
  /**
   * Only the stepper passes an undo group; picking a kind or a weekday is reported without one.
   */
  onChange: (schedule: HabitSchedule, undoGroup?: object) => void
}

/**
 * Describes the stored schedule, so the text follows a change once the habit has been updated.
 */
function explain(habit: Habit): string {
  const { kind, timesPerWeek } = scheduleOf(habit)
  if (kind === 'daily') return 'Due every day. Any day you miss ends the streak.'
  if (kind === 'weekdays')
    return `Due on ${describeSchedule(habit)}. Other days are not counted either way — a blank Sunday is not a missed day.`
  // Reached by the weekly kind, the one left after the two checks above.
  return `Any ${timesPerWeek === 1 ? '1 day' : `${timesPerWeek} days`} in the week count. The streak counts WEEKS, so no single day can break it.`
}

/**
 * Typed times per week are kept from 1 to 7: "0" becomes 1 and "12" becomes 7. Text without a
 * digit becomes empty instead of 1, so the box can be cleared while typing.
 */
export function ScheduleField({ habit, weekStartsOn, onChange }: ScheduleFieldProps) {
  // Each handler spreads this object and replaces one field, which is why the settings of the
  // other kinds survive.
  const schedule = scheduleOf(habit)
  const { kind, days, timesPerWeek } = schedule
  return (
    <PanelField label="Schedule">
      <div className="grid justify-items-start gap-2.5 pt-1">
        <PillChoice
          aria-label="Schedule"
          options={SCHEDULE_KINDS}
          value={kind}
          // Keeps the days and the times per week, in case the user switches back.
          onChange={(next) => onChange({ ...schedule, kind: next })}
        />
        {kind === 'weekdays' && (
          <WeekdayPicker
            days={days}
            weekStartsOn={weekStartsOn}
            onChange={(next) => onChange({ ...schedule, days: next })}
          />
        )}
        {kind === 'weekly' && (
          <div className="flex items-center gap-2 text-small text-soft-foreground">
            <Stepper
              aria-label="times a week"
              value={timesPerWeek}
              max={7}
              sanitise={(text) =>
                text.replace(/\D/g, '') && String(clampWhole(parseInt(text, 10) || 1, 1, 7))
              }
              onChange={(next, undoGroup) => onChange({ ...schedule, timesPerWeek: next }, undoGroup)}
            />
            times a week
          </div>
        )}
        <p className="text-label text-muted-foreground">{explain(habit)}</p>
      </div>
    </PanelField>
  )
}
